#pragma once
#include <map>
#include <memory>
#include <string>

#include "core/event_mgr.h"
#include "engine/objects/single.h"
#include "script/config/row_getter.h"

struct MsgData_sDailyActivyItem;
struct MsgData_sDailyActivyList;

// What of the activities belongs to the role.
struct DailyActivities {
    std::map<int, std::shared_ptr<MsgData_sDailyActivyItem>> list;           // all that the server told of
    std::map<int, std::shared_ptr<MsgData_sDailyActivyItem>> dailyTaskList;  // those that the quest tracker shows
    std::map<int, std::map<int, int>> listNum;  // how many there are, by their rows' "type" and "iconTypeIdx"
};

// What the player can do each day, so and so often.
class DailyMsgMgr : public engine::Single<DailyMsgMgr>, public DailyActivities {
public:
    void Init();

    RowGetter GetDailyConfig{"ConfigData.DailyConfig.GetDailyCfg"};
    std::shared_ptr<MsgData_sDailyActivyItem> GetActivyData(int cfgId) const;
    LuaTable GetExpConfig(int level) const;
    int GetLessDailyNum(int id);                   // how often it can still be done today
    std::string GetLevelUpValue(float exp) const;  // as a share of what the player's next level takes: "0.25"
    int GetActiveNum(int typeIdx, int iconTypeIdx) const;

    void OnDailyActivy(const std::shared_ptr<MsgData_sDailyActivyList>& activities);
    void OnCleanupUserData() { static_cast<DailyActivities&>(*this) = {}; }

private:
    Listeners events_;
};
