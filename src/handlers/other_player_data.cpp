/*
 * Collects what the server tells about one other player, for the view of that player. A request
 * sets the player's id, the answers arrive in separate messages, and each is stored only if it
 * concerns that id. An event then tells listeners that a part is there, and they read it through
 * the getters. As the parts come independently, one can be present while another is still missing.
 */
#include "handlers/other_player_data.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "features/items/equip_pos_info.h"
#include "handlers/ask.h"
#include "messages/appearance.h"
#include "messages/equipment.h"
#include "messages/other_players.h"
#include "net/manager.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"

// The equipment positions come in through this event and not through a handler bound to the
// network, so they need a subscription of their own.
void OtherPlayerData::Init() { events_.On(GE_EQUIP_OTHER_POSINFO, this, &OtherPlayerData::OnOhterEquipPosInfo); }

void OtherPlayerData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &OtherPlayerData::OnCleanupUserData);
    NetMgr& net = *CoreEntry::netMgr();
    net.bind(this, &OtherPlayerData::OnInfoResult);
    net.bind(this, &OtherPlayerData::OnBasicInfo);
    net.bind(this, &OtherPlayerData::OnDetailInfo);
    net.bind(this, &OtherPlayerData::OnMountInfo);
    net.bind(this, &OtherPlayerData::OnBodyToolInfo);
}

void OtherPlayerData::SendInfoQueryRequest(std::int64_t id, int type) {
    Ask<MsgData_cOtherHumanInfo>(id, type);
    // Asking again about the same player keeps the old answers readable until new ones replace
    // them. For a different player they are dropped at once, so that parts of two players never
    // mix in `answers`.
    if (id == answers.roleID) return;
    answers = {};
    answers.roleID = id;
}

// ---- answers from the server

// False for a late answer about a player whom the local player isn't looking at any more.
bool OtherPlayerData::IsAskedFor(std::int64_t id) const { return answers.roleID == 0 || id == answers.roleID; }

void OtherPlayerData::OnInfoResult(const MsgData_sOtherHumanInfoRet& msg) {
    Fire(GE_OTHER_PLAYER_INFO, msg.Result);
}

void OtherPlayerData::OnBasicInfo(const std::shared_ptr<MsgData_sOtherHumanBSInfoRet>& msg) {
    if (!IsAskedFor(msg->RoleID)) return;
    answers.basic = msg;
    // The three highest bits of the VIP level are flags.
    const u32 level = static_cast<u32>(msg->VIPLevel);
    // Goes from the highest bit down: bit 31 sets `VIPState[0]`, bit 30 `VIPState[1]` and bit 29
    // `VIPState[2]`. The value 0xA0000005 gives true, false, true.
    for (int i = 0; i < 3; ++i) VIPState[i] = level >> (31 - i) & 1;
    // Clears the three flags and keeps the lower 29 bits, so 0xA0000005 becomes level 5. This
    // changes the shared message itself, so readers of `BasicInfo` see the plain level and must
    // take the flags from `VIPState`.
    msg->VIPLevel = static_cast<i32>(level & 0x1FFFFFFF);
    Fire(GE_OTHER_PLAYER_BASIC, EventParameter::Get());
}

void OtherPlayerData::OnDetailInfo(const std::shared_ptr<MsgData_sOtherHumanXXInfoRet>& msg) {
    if (!IsAskedFor(msg->RoleID)) return;
    answers.detail = msg;
    Fire(GE_OTHER_PLAYER_DETAIL, EventParameter::Get());
}

void OtherPlayerData::OnMountInfo(const std::shared_ptr<MsgData_sOtherMountInfoRet>& msg) {
    if (!IsAskedFor(msg->RoleID)) return;
    answers.mount = msg;
    Fire(GE_OTHER_PLAYER_MOUNT, EventParameter::Get());
}

void OtherPlayerData::OnBodyToolInfo(const std::shared_ptr<MsgData_sOtherBodyTool>& msg) {
    if (!IsAskedFor(msg->RoleID)) return;
    answers.bodyTool = msg;
    Fire(GE_OTHER_PLAYER_BODY_TOOL, EventParameter::Get());
}

void OtherPlayerData::OnOhterEquipPosInfo(const MsgData_sOtherEquipPos& msg) {
    if (!IsAskedFor(msg.roleID)) return;
    // The new list replaces the old one completely. This comes after the check, so a late answer
    // about someone else doesn't erase anything.
    mEquipPosInfoData.clear();
    // Empty entries are skipped. If a position occurs twice, the second entry updates the same
    // object.
    for (const auto& item : msg.items)
        if (item) GetOtherEquipPosInfo(item->pos)->UpdateEquipInfo(*item);
}

void OtherPlayerData::OnCleanupUserData() {
    // This also sets the id back to 0, and `IsAskedFor` then accepts an answer about any player
    // until the next request.
    answers = {};
    VIPState = {};
}

// ---- values from the answers

int OtherPlayerData::Prof() const { return answers.basic ? answers.basic->Prof : 0; }
// Depends on the mount's answer, so it can still be 0 when `Prof` is already known.
int OtherPlayerData::RideID() const { return answers.mount ? answers.mount->RideLevel : 0; }

int OtherPlayerData::GetEquipID(int pos) const {
    if (!answers.basic) return 0;
    for (const auto& item : answers.basic->ItemEquipList) {
        if (!item) continue;
        // The position isn't read from the item but from the configuration row for its `TID`.
        // Items without a row are passed over, and the first one with a matching position wins.
        const LuaTable row = ConfigDataMgr::Instance()->BagItem().GetEquipGroupConfig(item->TID);
        if (row && row.GetOr<int>("pos") == pos) return item->TID;
    }
    return 0;
}

int OtherPlayerData::GetDressModelID() const {
    const auto& basic = answers.basic;
    return basic ? CoreEntry::gSceneLoader()->GetClothesModelID(basic->FashionDress, basic->Dress, basic->Prof, 0)
                 : 0;
}
int OtherPlayerData::GetWeaponModelID() const {
    const auto& basic = answers.basic;
    return basic ? CoreEntry::gSceneLoader()->GetWeaponModelID(basic->FashionWeapon, basic->ShenBing,
                                                               basic->Weapon, basic->Prof)
                 : 0;
}
int OtherPlayerData::GetWingModelID() const {
    const auto& basic = answers.basic;
    return basic ? CoreEntry::gSceneLoader()->GetWingModelID(basic->FashionWing, basic->Wing, basic->Prof) : 0;
}

std::shared_ptr<EquipPosInfo> OtherPlayerData::GetOtherEquipPosInfo(int pos) {
    // For a new position `operator[]` inserts a null pointer. `place` is a reference to that
    // entry, so the next line stores the new object in the map itself, and later calls return the
    // same one.
    std::shared_ptr<EquipPosInfo>& place = mEquipPosInfoData[pos];
    if (!place) place = std::make_shared<EquipPosInfo>();
    return place;
}
