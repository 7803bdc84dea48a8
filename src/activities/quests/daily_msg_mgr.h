#pragma once
#include <map>
#include <memory>
#include <string>

#include "core/role_model.h"
#include "engine/objects/single.h"
#include "script/config/row_getter.h"

struct MsgData_sDailyActivyItem;
struct MsgData_sDailyActivyList;

// The ids of the activities that other models count.
struct DailyActivity {
    enum : int {
        Bounties = 14,
        WorldBoss = 15,
        Arena = 17,
        WaterDungeon = 39,
        Stages = 44,
        SecretDungeon = 88,
        Tower = 93,
        DailyQuests = 108,
        AgainstQuests = 119,
        ResourceStages = 131,
        Stamina = 215,
    };
};

// The activities that the player can do a limited number of times each day.
class DailyMsgMgr : public engine::Single<DailyMsgMgr, RoleModel> {
public:
    std::map<int, std::shared_ptr<MsgData_sDailyActivyItem>> list;           // all activities that the server sent
    std::map<int, std::shared_ptr<MsgData_sDailyActivyItem>> dailyTaskList;  // those in the quest tracker
    // Number of activities whose rows set "hide", by the "type" and the "iconTypeIdx" of the row.
    std::map<int, std::map<int, int>> listNum;

    void Init();
    void RegisterNetMsg();  // called after the choice of a role

    RowGetter GetDailyConfig{"ConfigData.DailyConfig.GetDailyCfg"};
    std::shared_ptr<MsgData_sDailyActivyItem> GetActivyData(int cfgId) const;
    LuaTable GetExpConfig(int level) const;
    // Returns how often the activity can still be done today; for `Stages` the entries already used, and for
    // `Stamina` the player's stamina.
    int GetLessDailyNum(int id);
    std::string GetLevelUpValue(float exp) const;  // as a share of the experience for the next level: "0.25"
    int GetActiveNum(int typeIdx, int iconTypeIdx) const;

    void OnDailyActivy(const std::shared_ptr<MsgData_sDailyActivyList>& activities);
    void OnCleanupUserData() { *this = DailyMsgMgr(); }
};
