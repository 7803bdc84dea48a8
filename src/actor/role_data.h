#pragma once
#include <cstdint>

#include "core/event_mgr.h"
#include "engine/objects/single.h"

struct MsgData_sEquipPosLevelUp;

// The chosen role, for those who only need its number and camp.
class RoleData : public engine::Single<RoleData> {
public:
    std::int64_t serverID = 0;
    int faction = 0;
    void RegisterNetMsg();  // once the scripts have entered the game
};

// Takes the levels of the equipment's places into the equipment.
class VRN_CommonNetMsgMgr : public engine::Single<VRN_CommonNetMsgMgr> {
public:
    void ResisterMsg();

private:
    void OnEquipPosLevelUp(const MsgData_sEquipPosLevelUp& msg);
    Listeners events_;
};
