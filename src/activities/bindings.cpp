#include "activities/boss_fuben_data_mgr.h"
#include "activities/daily_msg_mgr.h"
#include "activities/exp_fuben_data_mgr.h"
#include "activities/fuben_msg_mgr.h"
#include "activities/level_fuben_data_mgr.h"
#include "activities/npc_tools.h"
#include "activities/res_level_data.h"
#include "activities/secret_dupl_data_mgr.h"
#include "activities/task_mgr.h"
#include "activities/tong_ji_mgr.h"
#include "activities/treasure_fuben_data_mgr.h"
#include "engine/class.h"

void RegisterActivities(engine::Registry& registry) {
    registry.Begin<FubenMsgMgr>("FubenMsgMgr")
        .StaticProperty("Instance", &FubenMsgMgr::Instance)
        .StaticField("bLoadFirstUI", &FubenMsgMgr::bLoadFirstUI);
    registry.Begin<BossFuBenDataMgr>("BossFuBenDataMgr");
    registry.Begin<ExpFuBenDataMgr>("ExpFuBenDataMgr");
    registry.Begin<LevelFuBenDataMgr>("LevelFuBenDataMgr");
    registry.Begin<ResLevelData>("ResLevelData");
    registry.Begin<SecretDuplDataMgr>("SecretDuplDataMgr");
    registry.Begin<TreasureFuBenDataMgr>("TreasureFuBenDataMgr");
    registry.Begin<DailyMsgMgr>("DailyMsgMgr").StaticProperty("Instance", &DailyMsgMgr::Instance);
    registry.Begin<NPCTools>("NPCTools").StaticProperty("Instance", &NPCTools::Instance);
    registry.Begin<TaskMgr>("TaskMgr").StaticProperty("Instance", &TaskMgr::Instance);
    registry.Begin<TongJiMgr>("TongJiMgr").StaticProperty("Instance", &TongJiMgr::Instance);
}
