/*
 * Opens the role list and login state of RoleMgr, and the data about other players in
 * OtherPlayerData, to scripts. Both classes are reached through their Instance property.
 */
#include "core/heard.h"
#include "engine/objects/class.h"
#include "features/fields.h"
#include "features/items/equip_pos_info.h"
#include "handlers/other_player_data.h"
#include "handlers/role_mgr.h"
#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/other_players.h"

void RoleMgr::Describe(engine::Class<RoleMgr>& c) {
    using R = RoleMgr;
    c.Name("RoleMgr").StaticProperty("Instance", &R::Instance);
    MEMBERS(c, Field, IsLogin, ServerName, SelectIndex, RoleID, IsReqEnter, EnterTime);
    // Scripts can read these values but not assign them, whereas the fields above are open to
    // both.
    MEMBERS(c, ReadOnly, ExpiredTime, Cookie, AccountIDBytes, AccountId, AccountGuid, GUID, ServerId, ServerTime,
            ForBiddenTime, Exts, RoleName, RoleInfoList);
    MEMBERS(c, Property, RoleNum, IsUpMode);
    // The three handlers carry the names of their events instead of their C++ names, so a script
    // calls GE_LOGIN_MSG to run OnLogin.
    c.Method("GE_LOGIN_MSG", &Heard<&R::OnLogin>)
        .Method("GE_SC_ROLE_INFO", &Heard<&R::OnRoleInfo>)
        .Method("GE_SC_CREATE_ROLE", &Heard<&R::OnCreateRole>);
    MEMBERS(c, Method, OnCookieUpdate, Init, RegisterNetMsg, GetRoleInfo, GetRoleInfoByGuid, GetCurrRoleCreateTime,
            RecordLevel, SendReqCreateRole, EnterGame, SendReqEnterGame);
}

void OtherPlayerData::Describe(engine::Class<OtherPlayerData>& c) {
    c.Name("OtherPlayerData").StaticProperty("Instance", &OtherPlayerData::Instance);
    MEMBERS(c, Field, VIPState);
    // A second name for the BasicInfo property below; both use the same accessor.
    c.Property("mBasicInfo", &OtherPlayerData::BasicInfo);
    MEMBERS(c, Property, RoleID, BasicInfo, DetailInfo, MountInfo, BodyToolInfo, Prof, RideID);
    MEMBERS(c, Method, RegisterNetMsg, SendInfoQueryRequest, GetEquipID, GetDressModelID, GetWeaponModelID,
            GetWingModelID, GetOtherEquipPosInfo);
}
