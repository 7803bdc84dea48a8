#include "script/config/actor_config.h"

namespace {

// Calls the script function for a count once and keeps the result: 0 if the scripts don't define the function yet.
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
