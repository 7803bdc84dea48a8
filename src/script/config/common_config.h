#pragma once
#include <map>
#include <set>
#include <vector>

#include "script/config/row_getter.h"

using RowMap = std::map<int, LuaTable>;

// Rows of tables that many features use.
class VRN_CommonDataConfig {
    ScriptFn<std::string(int)> m_CacheEmojiFunc{"ConfigData.ChatConfig.GetEmojiIcon"};
    std::optional<std::vector<int>> m_FuncOpenOrder;
    std::optional<RowMap> m_FuncOpen;
    std::optional<RowMap> m_CacheAnimationConfig;
    std::set<int> m_DefaultOpen;

public:
    RowGetter GetSystemNoticeConfig{"ConfigData.CommonConfig.GetSysNoticeCfg"};
    RowGetter GetNoticeConfig{"ConfigData.ChatConfig.GetNoticeCfg"};   // notices in the chat
    RowGetter GetShadowConfig{"ConfigData.HorseConfig.GetShadowCfg"};  // shadows under mounts
    RowGetter GetRechargeConfig{"ConfigData.RechargeConfig.GetDiamondCfg"};
    RowGetter GetModelConfig{"ConfigData.RoleConfig.GetModel"};
    RowGetter GetHorseConfig{"ConfigData.HorseConfig.GetHorseCfg"};
    RowGetter GetCampConfig{"ConfigData.CommonConfig.GetCampCfg"};
    RowGetter GetTeamTargetConfig{"ConfigData.CommonConfig.GetTeamTargetCfg"};
    RowGetter GetActivityConfig{"ConfigData.ActivityConfig.GetActivityCfg"};
    std::string GetActivityName(int id) { return GetActivityConfig(id).GetOr<std::string>("name"); }
    std::string GetEmoji(int id) { return m_CacheEmojiFunc.Or("", id); }  // returns the name of the emoji's icon
    int GetCampRelation(int faction1, int faction2);                      // 0 neutral, 1 friend, 2 enemy

    // Features of the game that are unlocked one after the other. Null until the scripts define them.
    const RowMap* FuncOpen();
    const std::vector<int>* FuncOpenOrder();
    LuaTable GetLevelOpen(int id);
    bool IsDefaultOpen(int id) const { return m_DefaultOpen.contains(id); }  // call `FuncOpen` before it

    const RowMap* Animations();  // rows of cutscenes; null until the scripts define them
    LuaTable GetAnimationConfig(int id);
};

// Rows of quests. Each kind of quest has its own table.
class VRN_TaskDataConfig {
public:
    EagerRowGetter GetMainConfig{"ConfigData.TaskConfig.GetMainTask"};
    EagerRowGetter GetDailyConfig{"ConfigData.TaskConfig.GetDailyTask"};
    EagerRowGetter GetAgainstConfig{"ConfigData.TaskConfig.GetAgainstTask"};
    EagerRowGetter GetGuildConfig{"ConfigData.TaskConfig.GetGuildTask"};
    EagerRowGetter GetBranchConfig{"ConfigData.TaskConfig.GetBranchTask"};
    EagerRowGetter GetTongjiConfig{"ConfigData.TongJiConfig.GetTongjiTask"};  // bounty quests
    EagerRowGetter GetTransformConfig{"ConfigData.TaskConfig.GetTransformTask"};
};

class VRN_GuildDataConfig {
    RowGetter m_CacheTitleFunc{"ConfigData.GuildConfig.GetGuildPos"};

public:
    std::string GetTitleName(int pos) { return m_CacheTitleFunc(pos).GetOr<std::string>("posname"); }
};
