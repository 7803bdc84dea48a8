/*
 * Stores the cloak's information and level from the server, then announces them, and finds cloak
 * models in the configuration.
 */
#include "features/growth/shield_mgr.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "messages/appearance.h"
#include "script/config/config_data_mgr.h"

void ShieldMgr::Init() {
    events_.On(GE_SC_PiFengUpdateInfo, this, &ShieldMgr::OnPiFengInfo);
    events_.On(GE_SC_PiFengChangeModel, this, &ShieldMgr::OnPiFengChangeModel);
}

int ShieldMgr::GetShieldModelId(int shieldId) {
    return ConfigDataMgr::Instance()->BagItem().GetShieldConfig(shieldId).GetOr<int>("model");
}

void ShieldMgr::OnPiFengInfo(const std::shared_ptr<MsgData_sPiFengInfo>& cloak) {
    info = cloak;
    // Set before the event, so that listeners find curId and info in step.
    curId = cloak->level;
    Fire(GE_CC_PiFengInfo, cloak);
}

// Changes no state: info and curId keep their values until the next information message.
void ShieldMgr::OnPiFengChangeModel(const MsgData_sPiFengChangeModel& answer) {
    LogMgr::LogError(answer.result == 0 ? "更换成功 {0}" : "更换失败 {0}", answer.result);
}
