#pragma once
#include <cstdint>

#include "core/event_mgr.h"
#include "engine/objects/single.h"

struct MsgData_sEquipPosLevelUp;

// Server id and camp of the chosen role, for code that needs nothing else.
class RoleData : public engine::Single<RoleData> {
public:
    std::int64_t serverID = 0;
    int faction = 0;
    void RegisterNetMsg();  // called after the choice of a role, just before the game is entered
};

// Updates the player's equipment when the server reports a new level of an equipment slot.
class VRN_CommonNetMsgMgr : public engine::Single<VRN_CommonNetMsgMgr> {
public:
    void Init();

private:
    void OnEquipPosLevelUp(const MsgData_sEquipPosLevelUp& msg);
    Listeners events_;
};
