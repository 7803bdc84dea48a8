/*
 * Holds the server's last data on the water dungeon and the progress of the current run, which
 * each entry resets.
 */
#include "activities/dungeons/exp_fuben_data_mgr.h"

#include "core/game_event.h"
#include "core/ui_util.h"
#include "features/model.h"
#include "messages/secret_dungeons.h"

ExpFuBenDataMgr::ExpFuBenDataMgr() {
    events_.On(GE_WaterDungeonEnterResult, this, &ExpFuBenDataMgr::OnWaterDungeonEnterResult);
    events_.On(GE_WaterDungeonInfo, this, &ExpFuBenDataMgr::OnWaterDungeonInfo);
    events_.On(GE_WaterDungeonProgress, this, &ExpFuBenDataMgr::OnWaterDungeonProgress);
}

void ExpFuBenDataMgr::OnWaterDungeonEnterResult() {
    Info->rightTime = UiUtil::GetNowTimeStamp();
    wave = grade = 1;
    monster = 0;
    exp = 0;
    // Keeps the experience known at entry, because a later info message overwrites Info->exp.
    lastExp = Info->exp;
}

void ExpFuBenDataMgr::OnWaterDungeonInfo(const MsgData_sWaterDungeonInfo& info) { CopySame(info, *Info); }

void ExpFuBenDataMgr::OnWaterDungeonProgress(const MsgData_sWaterDungeonProgress& progress) {
    wave = progress.wave;
    monster = progress.monster;
    exp = progress.exp;
    // A grade of 0 is stored as 1, the grade a run starts with.
    grade = progress.grade ? progress.grade : 1;
}
