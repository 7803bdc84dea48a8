#include "handlers/role_mgr.h"

#include <algorithm>

#include "actor/player_data.h"
#include "assets/package_cache.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "handlers/net_logic_game.h"
#include "messages/account.h"
#include "messages/message_ids.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "net/manager.h"
#include "net/server_list.h"
#include "platform/tracking.h"
#include "script/config/config_data_mgr.h"

namespace {

std::string NameOf(const std::array<std::uint8_t, 32>& name) {
    return PlayerData::GetPlayerName(UiUtil::GetNetString(name));
}

}  // namespace

void RoleMgr::Init() {
    events_.On(GE_LOGIN_MSG, this, &RoleMgr::OnLogin);
    events_.On(GE_SC_ROLE_INFO, this, &RoleMgr::OnRoleInfo);
    events_.On(GE_SC_CREATE_ROLE, this, &RoleMgr::OnCreateRole);
    events_.On(GE_SC_ENTER_GAME, this, &RoleMgr::OnEnterGame);
    for (GameEvent ge : {GE_PLAYER_INFO, GE_CLEANUP_USER_DATA}) events_.On(ge, this, &RoleMgr::StorePlayer);
    for (GameEvent ge : {GE_LOADSCENE_FINISH, GE_CLEANUP_USER_DATA}) events_.On(ge, this, &RoleMgr::EndWayToMap);
}

void RoleMgr::RegisterNetMsg() { CoreEntry::netMgr()->bind(this, &RoleMgr::OnCookieUpdate); }

void RoleMgr::OnCookieUpdate(const MsgData_sCookieUpdate& cookie) {
    ExpiredTime = cookie.ExpiredTime;
    Cookie = cookie.Cookie;
}

void RoleMgr::OnLogin(const MsgData_sLogin& login) {
    constexpr int kOk = 0, kRegistered = -1;
    RoleInfoList.clear();
    LogMgr::Log("GE_LOGIN_MSG: ResultCode : {0}  guid:{1} mAccountGuid:{2} serverid:{3}", login.ResultCode,
                login.GUID, login.AccountGUID, login.ServerID);
    IsLogin = login.ResultCode == kOk || login.ResultCode == kRegistered;
    if (!IsLogin) return OnRefusal();
    if (AccountGuid != login.AccountGUID) RoleID = 0, RoleName.clear();  // they belonged to another account
    AccountId = UiUtil::GetNetString(login.Account);
    AccountIDBytes = login.Account;
    ServerTime = login.ServerTime;
    ForBiddenTime = login.ForbbidenTime;
    GUID = login.GUID;
    ServerId = static_cast<int>(login.ServerID);
    Exts = UiUtil::GetNetString(login.Exts);
    AccountGuid = login.AccountGUID;
    if (!UiUtil::CSTimeOffset) engine::OnResetSingles([] { UiUtil::CSTimeOffset = 0; });
    UiUtil::CSTimeOffset = 0;
    UiUtil::CSTimeOffset = std::max<std::int64_t>(ServerTime, 0) - UiUtil::GetNowTimeStamp();
    engine::Guard("tracking the login", [&] {  // an error in the tracking doesn't prevent the login
        if (login.ResultCode == kRegistered) VRN_Tracking::Instance()->Register(AccountId);
        VRN_Tracking::Instance()->login(AccountId);
    });
}

// ---- roles

void RoleMgr::OnRoleInfo(const MsgData_sRoleInfo& roles) {
    RoleInfoList = roles.Roles;
    SelectIndex = roles.SelectIndex;
    LogMgr::Log("GE_SC_ROLE_INFO: count : {0}", RoleNum());
}

void RoleMgr::OnCreateRole(const MsgData_sCreateRole& created) {
    LogMgr::Log("GE_SC_CREATE_ROLE: Result : {0}", created.Result);
    if (created.Result != 0) return OnRefusal();
    auto role = std::make_shared<MsgData_sLoginRole>();
    role->ID = created.ID;
    role->Job = created.Job;
    role->Name = created.Name;
    role->Level = 1;
    role->CreateTime = created.createtime;
    RoleInfoList.push_back(std::move(role));
    SelectIndex = RoleNum() - 1;
    RoleID = created.ID;
    RoleName = NameOf(created.Name);
}

// The server sends the list only at the login. So the player's progress must be stored here, or the role selection
// would show the old level and equipment when the player returns to it.
void RoleMgr::StorePlayer() {
    const PlayerData& player = *PlayerData::Instance();
    const BaseAttr& now = player.BaseAttr;
    const auto role = GetRoleInfoByGuid(player.RoleID);
    if (!role || now.Level() <= 0) return;
    // While `next` is set, the server has the player on that map, and the client waits for its packages.
    const MapMgr& maps = *MapMgr::Instance();
    if (const int map = maps.next ? maps.next->MapID : maps.GetCurSceneID()) role->MapID = map;
    role->Level = now.Level();
    role->FightPoint = engine::TruncToInt(double(now.Power()));
    role->VipLevel = now.VIPLevel();
    role->Weapon = now.Weapon;
    role->MagicWeapon = player.ShenBingId;
    role->Dress = now.Dress;
    role->FashionWeapon = now.Shown(now.FashionWeapon);
    role->FashionDress = now.Shown(now.FashionDress);
    role->Wing = now.Wing;
    role->EquipStarMin = now.EquipStarMin;
    played_ = role;
}

int RoleMgr::RoleLevel() const {
    const auto role = GetRoleInfoByGuid(RoleID);
    if (role) return role->Level;
    return played_ && played_->ID == RoleID ? played_->Level : 0;
}

std::shared_ptr<MsgData_sLoginRole> RoleMgr::GetRoleInfo(int index) const {
    return index >= 0 && index < RoleNum() ? RoleInfoList[index] : nullptr;
}

std::shared_ptr<MsgData_sLoginRole> RoleMgr::GetRoleInfoByGuid(std::int64_t guid) const {
    for (const auto& role : RoleInfoList)
        if (role && role->ID == guid) return role;
    return nullptr;
}

std::int64_t RoleMgr::GetCurrRoleCreateTime() const {
    const auto role = GetRoleInfo(SelectIndex);
    return role ? role->CreateTime : UiUtil::GetNowTimeStamp();
}

bool RoleMgr::IsUpMode() const { return !ABMgr::IsTestMode(); }

void RoleMgr::SendReqCreateRole(const std::string& roleName, int job, int icon, const std::string& channel,
                                const std::string& exts) {
    LogMgr::Log("SendReqCreateRole: roleName : {0}", roleName);
    MsgData_cCreateRole request;
    NetLogicGame::str2Bytes(roleName, request.RoleName);
    request.Job = job;
    request.Icon = icon;
    NetLogicGame::str2Bytes(channel, request.Channel);
    NetLogicGame::str2Bytes(exts, request.Exts);
    request.AccountGUID = AccountGuid;
    onWayToMap_ = true;
    CoreEntry::netMgr()->send(request);
}

// ---- entering the game

void RoleMgr::OnEnterGame(EventArg event) {
    if (event->intParameter != 0) OnRefusal();
}

// The server may be full. Players without a role on it can change to the server that the next list recommends.
void RoleMgr::OnRefusal() {
    EndWayToMap();
    ServerList::Instance()->Distrust();
}

void RoleMgr::EnterGame() {
    IsReqEnter = true;
    EnterTime = static_cast<float>(engine::Clock::Now());
    const std::string exts = SceneReady() ? "0;" : "1;";
    SendReqEnterGame(AccountId, "", "", "", "", exts, ServerId, 0, 0, 0, RoleID);
}

bool RoleMgr::SceneReady() const {
    int map = 0;
    for (const auto& role : RoleInfoList)
        if (role && role->ID == RoleID) map = role->MapID;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetMapConfig(map);
    return !row || CommonTools::SceneIsReady(row.GetOr<std::string>("res"));
}

void RoleMgr::SendReqEnterGame(const std::string& accountID, const std::string& ip, const std::string& mac,
                               const std::string& openKey, const std::string& channel, const std::string& exts,
                               int serverID, int /*loginType*/, int activityID, int pid, std::int64_t rid) {
    LogMgr::Log("SendReqEnterGame: accountID : {0}", accountID);
    MsgData_cEnterGame request;
    NetLogicGame::str2Bytes(accountID, request.Account);
    NetLogicGame::str2Bytes(ip, request.IP);
    NetLogicGame::str2Bytes(mac, request.MAC);
    NetLogicGame::str2Bytes(openKey, request.OpenKey);
    NetLogicGame::str2Bytes(channel, request.Channel);
    NetLogicGame::str2Bytes(exts, request.Exts);
    request.ServerID = serverID;
    request.LoginType = VRN_NetMsgLoginDef::dev;
    request.ActivityID = activityID;
    request.PID = pid;
    request.SelectedRole = rid;
    request.AccountGUID = AccountGuid;
    if (const auto role = GetRoleInfoByGuid(rid)) RoleName = NameOf(role->Name);
    onWayToMap_ = true;
    CoreEntry::netMgr()->send(request);
}
