#pragma once
#include <map>
#include <set>
#include <vector>

#include "script/config/row_getter.h"

using RowMap = std::map<int, LuaTable>;

// Tables that many features read.
class VRN_CommonDataConfig {
    RowGetter m_CacheSystemNoticeFunc{"ConfigData.CommonConfig.GetSysNoticeCfg"};
    RowGetter m_CacheNoticeFunc{"ConfigData.ChatConfig.GetNoticeCfg"};
    ScriptFn<std::string(int)> m_CacheEmojiFunc{"ConfigData.ChatConfig.GetEmojiIcon"};
    RowGetter m_CacheShadowFunc{"ConfigData.HorseConfig.GetShadowCfg"};
    RowGetter m_CacheRechargeFunc{"ConfigData.RechargeConfig.GetDiamondCfg"};
    RowGetter m_CacheModelFunc{"ConfigData.RoleConfig.GetModel"};
    RowGetter m_CacheHorseFunc{"ConfigData.HorseConfig.GetHorseCfg"};
    RowGetter m_CacheCampFunc{"ConfigData.CommonConfig.GetCampCfg"};
    RowGetter m_CacheTeamTargetFunc{"ConfigData.CommonConfig.GetTeamTargetCfg"};
    RowGetter m_CacheActivityFunc{"ConfigData.ActivityConfig.GetActivityCfg"};
    std::optional<std::vector<int>> m_FuncOpenOrder;
    std::optional<RowMap> m_FuncOpen;
    std::optional<RowMap> m_CacheAnimationConfig;
    std::set<int> m_DefaultOpen;

public:
    LuaTable GetSystemNoticeConfig(int id) { return m_CacheSystemNoticeFunc(id); }
    LuaTable GetNoticeConfig(int id) { return m_CacheNoticeFunc(id); }  // in the chat
    LuaTable GetShadowConfig(int id) { return m_CacheShadowFunc(id); }  // under mounts
    LuaTable GetRechargeConfig(int id) { return m_CacheRechargeFunc(id); }
    LuaTable GetModelConfig(int id) { return m_CacheModelFunc(id); }
    LuaTable GetHorseConfig(int id) { return m_CacheHorseFunc(id); }
    LuaTable GetCampConfig(int id) { return m_CacheCampFunc(id); }
    LuaTable GetTeamTargetConfig(int id) { return m_CacheTeamTargetFunc(id); }
    LuaTable GetActivityConfig(int id) { return m_CacheActivityFunc(id); }
    std::string GetActivityName(int id) { return GetActivityConfig(id).GetOr<std::string>("name"); }
    std::string GetEmoji(int id) { return m_CacheEmojiFunc.Or("", id); }  // name of its icon
    int GetCampRelation(int faction1, int faction2);                      // 0 neutral, 1 friend, 2 enemy

    // Functions of the game that open one after the other; null until the scripts define them.
    const RowMap* FuncOpen();
    const std::vector<int>* FuncOpenOrder();
    LuaTable GetLevelOpen(int id);
    bool IsDefaultOpen(int id) const { return m_DefaultOpen.contains(id); }  // known once `FuncOpen` was read

    const RowMap* Animations();  // cutscenes; null until the scripts define them
    LuaTable GetAnimationConfig(int id);
};

// Quests of each kind.
class VRN_TaskDataConfig {
    EagerRowGetter m_CacheMainFunc{"ConfigData.TaskConfig.GetMainTask"};
    EagerRowGetter m_CacheDailyFunc{"ConfigData.TaskConfig.GetDailyTask"};
    EagerRowGetter m_CacheAgainstFunc{"ConfigData.TaskConfig.GetAgainstTask"};
    EagerRowGetter m_CacheGuildFunc{"ConfigData.TaskConfig.GetGuildTask"};
    EagerRowGetter m_CacheBranchFunc{"ConfigData.TaskConfig.GetBranchTask"};
    EagerRowGetter m_CacheTongjiFunc{"ConfigData.TongJiConfig.GetTongjiTask"};
    EagerRowGetter m_CacheTransformFunc{"ConfigData.TaskConfig.GetTransformTask"};

public:
    LuaTable GetMainConfig(int id) { return m_CacheMainFunc(id); }
    LuaTable GetDailyConfig(int id) { return m_CacheDailyFunc(id); }
    LuaTable GetAgainstConfig(int id) { return m_CacheAgainstFunc(id); }
    LuaTable GetGuildConfig(int id) { return m_CacheGuildFunc(id); }
    LuaTable GetBranchConfig(int id) { return m_CacheBranchFunc(id); }
    LuaTable GetTongjiConfig(int id) { return m_CacheTongjiFunc(id); }  // bounties
    LuaTable GetTransformConfig(int id) { return m_CacheTransformFunc(id); }
};

class VRN_GuildDataConfig {
    RowGetter m_CacheTitleFunc{"ConfigData.GuildConfig.GetGuildPos"};

public:
    std::string GetTitleName(int pos) { return m_CacheTitleFunc(pos).GetOr<std::string>("posname"); }
};
