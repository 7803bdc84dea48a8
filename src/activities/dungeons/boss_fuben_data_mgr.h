#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "activities/moment.h"
#include "features/fields.h"
#include "features/leftovers.h"

struct MsgData_sBackEnterResultPersonalBoss;
struct MsgData_sPersonalBossList;
struct MsgData_sPersonalBossVO;

// A personal boss, as the server described it at `date`.
struct PersonalBossVO : engine::Shared {
    FIELDS((id, i32), (num, i32), (isfirst, i32), (remainTime, i32), (passFlag, i32), (leftNum, i32))
    Moment date = Moment::Now();
    int GetRemainTime() const { return SecondsLeft(remainTime, date.SecondsSince()); }
};

struct BossDropItem : engine::Shared {
    FIELDS((ItemID, i32), (Count, i32))
};

// The dungeons of the personal bosses.
class BossFuBenDataMgr : public RoleModel {
public:
    BossFuBenDataMgr();
    static BossFuBenDataMgr* Instance();  // the instance of PlayerData
    void ResisterMsg();

    std::map<int, std::shared_ptr<PersonalBossVO>> mStage;
    int EnterId = 0;  // the boss that the player fights; 0: none, and drops aren't counted
    std::vector<std::shared_ptr<BossDropItem>> DropItem;  // drops of this fight

    std::shared_ptr<PersonalBossVO> GetStagevo(int id) const;  // `leftNum` is -1 for an unknown boss
    void UpdateStagevo(const MsgData_sPersonalBossVO& item);
    void OnDropItem(EventArg event);       // scripts subscribe it to an event
    std::string DropItemToString() const;  // "1001,2#1002,5"

    void OnPersonalBossList(const MsgData_sPersonalBossList& list);
    void OnBackEnterResultPersonalBoss(const MsgData_sBackEnterResultPersonalBoss& answer);
    void OnBackQuitPersonalBoss() { EnterId = 0; }

private:
    Leftovers leftovers_;
};
