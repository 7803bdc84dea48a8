#pragma once
#include <memory>

#include "core/role_model.h"
#include "features/fields.h"

struct MsgData_sWaterDungeonInfo;
struct MsgData_sWaterDungeonProgress;

struct WaterDungeonInfo : engine::Shared {
    FIELDS((wave, i32), (exp, f64), (time, i8), (monster, i32), (buyCount, i32), (moreExp, f64), (moreReward, i8),
           (sweepCount, i32))
    std::int64_t rightTime = 0;  // when the player last entered, in server time
};

// The water dungeon, which gives experience.
class ExpFuBenDataMgr : public RoleModel {
public:
    ExpFuBenDataMgr();
    static ExpFuBenDataMgr* Instance();  // the instance of PlayerData
    void ResisterMsg() {}

    // The last data from the server. Never null.
    std::shared_ptr<WaterDungeonInfo> Info = std::make_shared<WaterDungeonInfo>();
    // The current run.
    int wave = 1, monster = 0, grade = 0;
    double exp = 0, lastExp = 0;
    int enterID = 0;  // only used by scripts

    void OnWaterDungeonEnterResult();
    void OnWaterDungeonInfo(const MsgData_sWaterDungeonInfo& info);
    void OnWaterDungeonProgress(const MsgData_sWaterDungeonProgress& progress);
};
