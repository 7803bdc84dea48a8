#include "actor/role_data.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "features/items/equip_data_mgr.h"
#include "hud/bars/hp_bar_manager.h"
#include "messages/equipment.h"

void RoleData::RegisterNetMsg() {
    HPBarManager::Instance()->RegisterGameEventListener();
    PlotAniMgr::Instance()->RegisterGameEventListener();
    EquipDataMgr::Instance()->ResisterMsg();
}

void VRN_CommonNetMsgMgr::Init() {
    events_.On(GE_EQUIP_POSLEVELUP, this, &VRN_CommonNetMsgMgr::OnEquipPosLevelUp);
}

void VRN_CommonNetMsgMgr::OnEquipPosLevelUp(const MsgData_sEquipPosLevelUp& msg) {
    constexpr int kRefused = 1;
    if (msg.result == kRefused) return;
    EquipDataMgr::Instance()->GetEquipPosInfo(msg.pos)->UpdateEquipInfo(msg);
    Fire(GE_EQUIP_POSLEVELUPUI, msg.pos);
}
