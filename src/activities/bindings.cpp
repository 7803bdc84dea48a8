#include "activities/fuben_msg_mgr.h"
#include "engine/class.h"

void RegisterActivities(engine::Registry& registry) {
    registry.Begin<FubenMsgMgr>("FubenMsgMgr").StaticField("bLoadFirstUI", &FubenMsgMgr::bLoadFirstUI);
}
