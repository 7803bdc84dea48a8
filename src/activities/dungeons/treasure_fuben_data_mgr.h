#pragma once
#include <map>
#include <memory>

#include "activities/moment.h"
#include "core/role_model.h"
#include "engine/services/math.h"

struct MsgData_sEnterTreasureDupl;
struct MsgData_sTreasureRemainTime;
struct MsgData_sTreasureTodayAddedTimer;
struct MsgData_sTreasureUpdateBoss;

// The boss of the treasure dungeon, and the time until it returns.
struct TreasurebossInfo : engine::Shared {
    int bossState = 0;
    int id = 0;
    Moment date = Moment::Now();  // when `remainTimer` was set

    int remainTimer() const { return mremainTimer; }
    void SetRemainTimer(int seconds) {
        mremainTimer = seconds;
        date = Moment::Now();
    }
    int GetRemainTime() const { return SecondsLeft(mremainTimer, date.SecondsSince()); }

private:
    int mremainTimer = 0;
};

// The treasure dungeon.
class TreasureFuBenDataMgr : public RoleModel {
public:
    TreasureFuBenDataMgr();
    static TreasureFuBenDataMgr* Instance();  // the instance of PlayerData
    void ResisterMsg() {}

    int EnterId = 0;     // the dungeon entered last
    int addedTimer = 0;  // time added today, as the server sent it
    int remainTime = 0;
    Moment date = Moment::Now();
    std::shared_ptr<TreasurebossInfo> BossInfo = std::make_shared<TreasurebossInfo>();  // never null
    std::map<int, engine::Vec3> monsterPostion;  // by monster id; only positions that were needed on this map

    int GetRemainTime() const { return std::max(remainTime, 0); }
    void MoveToMonster(int monsterID);  // the player walks to this monster

    void OnEnterTreasureDupl(const MsgData_sEnterTreasureDupl& answer);
    void OnTreasureTodayAddedTimer(const MsgData_sTreasureTodayAddedTimer& added);
    void OnTreasureRemainTime(const MsgData_sTreasureRemainTime& remain);
    void OnTreasureUpdateBoss(const MsgData_sTreasureUpdateBoss& update);

private:
    int positionsOf_ = 0;  // the map that `monsterPostion` belongs to
};
