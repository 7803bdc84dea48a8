#include "script/config/actor_config.h"

namespace {

// A count is asked for once. Scripts that don't define it by then have none.
int AskOnce(int& count, const char* path) {
    if (count < 0) count = ScriptFn<int(int)>(path).Or(0, 0);
    return count;
}

}  // namespace

std::string VRN_ObjectDataConfig::GetWorldBossName(int id) {
    LuaTable boss = m_CacheWorlBossFunc(id);
    return boss ? GetMonsterConfig(boss.GetOr<int>("monster")).GetOr<std::string>("name") : "";
}

int VRN_ObjectDataConfig::GetRobotCount() {
    return AskOnce(m_CacheRobotCount, "ConfigData.PlayerInfoConfig.GetRobotCount");
}

int VRN_HeroDataConfig::GetHeroTalkCount() {
    return AskOnce(m_CacheHeroTalkCount, "ConfigData.HeroConfig.GetHeroTalkCount");
}
