#include "engine/objects/class.h"
#include "features/growth/function_data.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/nei_gongin_data_mgr.h"
#include "features/growth/numbers.h"
#include "features/growth/perfusion_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/shield_mgr.h"
#include "features/growth/title_mgr.h"
#include "features/growth/tranform_mgr.h"
#include "features/growth/treasure_mgr.h"

void RegisterGrowth(engine::Registry& registry) {
#define NUMBERS "features/growth/numbers.def"
#include "core/describe_numbers.inc"
    registry.Begin<AttrDanEnumType>("AttrDanEnumType").Data().constants = registry.Find("AttrDanType")->constants;
    registry.Begin<TranformMgr>("TranformMgr").Base<engine::Component>().Method("PreLoad", &TranformMgr::PreLoad);
    registry.Begin<FunctionData>("FunctionData");
    registry.Begin<MagicKeyDataMgr>("MagicKeyDataMgr");
    registry.Begin<NeiGonginDataMgr>("NeiGonginDataMgr");
    registry.Begin<RideData>("RideData");
    registry.Begin<PerfusionMgr>("PerfusionMgr").StaticProperty("Instance", &PerfusionMgr::Instance);
    registry.Begin<ShenBingMgr>("ShenBingMgr").StaticProperty("Instance", &ShenBingMgr::Instance);
    registry.Begin<ShieldMgr>("ShieldMgr").StaticProperty("Instance", &ShieldMgr::Instance);
    registry.Begin<TitleMgr>("TitleMgr").StaticProperty("Instance", &TitleMgr::Instance);
    registry.Begin<TreasureMgr>("TreasureMgr").StaticProperty("Instance", &TreasureMgr::Instance);
}
