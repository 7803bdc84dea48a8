#include "activities/dungeons/boss_fuben_data_mgr.h"
#include "activities/dungeons/exp_fuben_data_mgr.h"
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/level_fuben_data_mgr.h"
#include "activities/dungeons/res_level_data.h"
#include "activities/dungeons/secret_dupl_data_mgr.h"
#include "activities/dungeons/treasure_fuben_data_mgr.h"
#include "activities/quests/daily_msg_mgr.h"
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "engine/objects/class.h"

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
