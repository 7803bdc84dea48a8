#include "features/social/team_data.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "features/model.h"
#include "handlers/ask.h"
#include "script/config/config_data_mgr.h"

namespace {

enum AutoTeamType { kOn = 1, kOff = 2 };

float Now() { return float(engine::Clock::RealTime()); }

void TellOf(GameEvent event, const std::shared_ptr<MsgData_sTeamRole>& member) {
    Fire(event, [&](EventParameter& p) {
        p.longParameter = member->RoleID;
        p.objParameter = member;
    });
}

}  // namespace

void TeamData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &TeamData::Forget);
    using T = TeamData;
    CoreEntry::netMgr()->bind(this, &T::OnTeamInfo, &T::OnMemberExit, &T::OnJoinRequest, &T::OnInviteRequest,
                              &T::OnNearbyTeam, &T::OnNearbyRole, &T::OnMemberJoin, &T::OnMemberUpdate,
                              &T::OnMemberUpdateHPMP, &T::OnDungeonUpdate, &T::OnDungeonUpdatePrepare,
                              &T::OnTargetList, &T::OnAutoSetting, &T::OnAutoResult, &T::OnRobotJoin);
}

// ---- the members

bool TeamData::IsInTeam(i64 id) const { return TeamID != 0 && GetTeamRole(id); }

std::shared_ptr<MsgData_sTeamRole> TeamData::GetTeamRole(i64 id) const {
    return FindBy(Members, &MsgData_sTeamRole::RoleID, id);
}

i64 TeamData::CaptainRoleID() const {
    const auto captain = FindBy(Members, &MsgData_sTeamRole::TeamPos, 1);
    return captain ? captain->RoleID : 0;
}

bool TeamData::IsSecretTeam() const {
    if (TeamID == 0) return false;
    const LuaTable target = ConfigDataMgr::Instance()->Common().GetTeamTargetConfig(TargetID);
    return target && target.GetOr<int>("TagType") == SecretTeamType;
}

void TeamData::OnTeamInfo(const MsgData_sTeamInfo& info) {
    TeamID = info.TeamID;
    Members = info.RoleList;
    robots.clear();
    AutoTeamTimeStamp = Now();
    Fire(GE_TEAM_INFO, EventParameter::Get());
    const auto captain = FindBy(info.RoleList, &MsgData_sTeamRole::TeamPos, 1);
    const bool leads = captain && captain->RoleID == PlayerData::Instance()->RoleID;
    if (AutoTeam && !leads) SetAutoTeam(false);
}

void TeamData::OnMemberJoin(const MsgData_sTeamRoleJoin& join) {
    auto member = std::make_shared<MsgData_sTeamRole>();
    CopySame(join, *member);
    Members.push_back(member);
    TellOf(GE_TEAM_JOIN, member);
}

template <class Update>
void TeamData::UpdateMember(const Update& update, GameEvent event) {
    const auto member = GetTeamRole(update.RoleID);
    if (!member) return;
    CopySame(update, *member);
    TellOf(event, member);
}

void TeamData::OnMemberUpdate(const MsgData_sTeamRoleUpdate& update) { UpdateMember(update, GE_TEAM_ROLE_UPDATE); }
void TeamData::OnMemberUpdateHPMP(const MsgData_sTeamRoleUpdateInfo& update) {
    UpdateMember(update, GE_TEAM_ROLE_UPDATE_HPMP);
}

void TeamData::OnMemberExit(const MsgData_sTeamRoleExit& exit) {
    if (exit.RoleID != PlayerData::Instance()->RoleID) return RemoveMember(exit.RoleID);
    static_cast<TeamMembership&>(*this) = {};
    AutoTeamTimeStamp = Now();
    Fire(GE_TEAM_INFO, EventParameter::Get());
    SetAutoTeam(false);
}

void TeamData::RemoveMember(i64 id) {
    robots.erase(id);
    const auto member = RemoveBy(Members, &MsgData_sTeamRole::RoleID, id);
    Fire(GE_TEAM_EXIT, [&](EventParameter& p) {
        p.longParameter = id;
        if (member) p.stringParameter = UiUtil::GetNetString(member->RoleName);
    });
}

void TeamData::OnRobotJoin(const MsgData_sTeamRobotMemberJoin& join) {
    if (join.TeamId == 0 || join.TeamId != TeamID) return;
    if (join.RoleList.empty()) {
        for (const i64 id : std::set(robots)) RemoveMember(id);
        return;
    }
    for (const auto& robot : join.RoleList) {
        auto member = std::make_shared<MsgData_sTeamRole>();
        CopySame(*robot, *member);
        member->Online = 1;
        Members.push_back(member);
        robots.insert(robot->RoleID);
    }
    Fire(GE_TEAM_JOIN, EventParameter::Get());
}

// ---- requests to join, and invitations

std::shared_ptr<RequestJoinInfo> TeamData::GetJoinRequestInfo(i64 id) const {
    return FindBy(JoinRequestInfos, &RequestJoinInfo::RoleID, id);
}

void TeamData::RemoveJoinRequestInfo(i64 id) {
    if (RemoveBy(JoinRequestInfos, &RequestJoinInfo::RoleID, id))
        Fire(GE_TEAM_JOIN_REQUEST, EventParameter::Get());
}

void TeamData::OnJoinRequest(const MsgData_sTeamJoinRequest& request) {
    if (GetJoinRequestInfo(request.RoleID)) return;
    auto info = std::make_shared<RequestJoinInfo>();
    CopySame(request, *info);
    info->Name = UiUtil::GetNetString(request.RoleName);
    JoinRequestInfos.push_back(std::move(info));
    if (AutoAgree)
        SendJoinApproveRequest(request.RoleID, 1);
    else
        Fire(GE_TEAM_JOIN_REQUEST, EventParameter::Get());
}

void TeamData::SendJoinApproveRequest(i64 role, int op) {
    Ask<MsgData_cTeamJoinApprove>(role, op);
    RemoveJoinRequestInfo(role);
}

std::shared_ptr<InviteJoinInfo> TeamData::GetInviteJoinInfo(i64 team) const {
    return FindBy(invitations, &InviteJoinInfo::TeamID, team);
}

std::shared_ptr<InviteJoinInfo> TeamData::GetNextInviteJoinInfo() const {
    return invitations.empty() ? nullptr : invitations.front();
}

void TeamData::RemoveFirstInviteJoinInfo() {
    if (!invitations.empty()) invitations.erase(invitations.begin());
}

void TeamData::OnInviteRequest(const MsgData_sTeamInviteRequest& request) {
    if (GetInviteJoinInfo(request.TeamID)) return;
    auto info = std::make_shared<InviteJoinInfo>();
    CopySame(request, *info);
    info->LeaderName = UiUtil::GetNetString(request.LeaderName);
    invitations.push_back(std::move(info));
    Fire(GE_TEAM_INVITE_REQUEST, EventParameter::Get());
}

void TeamData::SendInviteRequest(i64 role, int type) {
    Ask<MsgData_cTeamInvite>(role, type);
    inviteTimes[role] = Now();
}

float TeamData::GetInviteTime(i64 id) const {
    const auto found = inviteTimes.find(id);
    return found == inviteTimes.end() ? 0 : found->second;
}

// ---- other teams and players

void TeamData::OnNearbyTeam(const MsgData_sTeamNearbyTeam& nearby) {
    NearbyTeam = nearby.TeamList;
    Fire(GE_TEAM_NEARBY_TEAM, EventParameter::Get());
}

void TeamData::OnNearbyRole(const MsgData_sTeamNearbyRole& nearby) {
    NearbyRoles = nearby.RoleList;
    std::erase_if(NearbyRoles, [](const auto& role) { return role->TeamState != 0; });
    Fire(GE_TEAM_NEARBY_ROLE, EventParameter::Get());
}

void TeamData::OnTargetList(const MsgData_sTargetTeamList& list) {
    TargetTeam = list.TeamList;
    Fire(GE_TEAM_TARGET_LIST, EventParameter::Get());
}

void TeamData::SendNearbyTeamRequest() {
    Ask<MsgData_cTeamNearbyTeam>();
    NearbyTeam.clear();
}
void TeamData::SendNearbyRoleRequest() {
    Ask<MsgData_cTeamNearbyRole>();
    NearbyRoles.clear();
}
void TeamData::SendTargetTeamRequest(int target) {
    Ask<MsgData_cTargetTeamList>(target);
    TargetTeam.clear();
}

// ---- automatic matching

void TeamData::SetAutoTeam(bool on) {
    AutoTeam = on;
    Fire(GE_TEAM_AUTO_SETTING, EventParameter::Get());
}

void TeamData::SendSetAutoTeamRequest() {
    AutoTeam = !AutoTeam;
    AutoTeamTimeStamp = Now();
    Ask<MsgData_cAutoTeam>(AutoTeam ? kOn : kOff);
}

void TeamData::SendAutoTeamRequest(int target) {
    if (AutoTeam)
        Ask<MsgData_cAutoTeam>(kOff);
    else
        Ask<MsgData_cSetAutoTeam>(target);
}

void TeamData::OnAutoSetting(const MsgData_sAutoTeamSetting& setting) {
    if ((setting.Setting != 0) == AutoTeam) return;
    AutoTeamTimeStamp = Now();
    SetAutoTeam(!AutoTeam);
}

void TeamData::OnAutoResult(const MsgData_sAutoTeamResult& result) {
    LogMgr::Log("AutoTeamResult:{0}", result.Result);
    AutoTeamTimeStamp = Now();
    SetAutoTeam(false);
}

// ---- team dungeons

std::shared_ptr<MsgData_sDungeonTeamStatus> TeamData::GetTeamStatus(i64 id) const {
    return FindBy(RoleStatusList, &MsgData_sDungeonTeamStatus::RoleID, id);
}

void TeamData::OnDungeonUpdate(const MsgData_sTeamDungeonUpdate& update) {
    DungeonId = update.DungeonId;
    CaptionLine = update.Line;
    RoleStatusList = update.RoleList;
    Fire(GE_TEAM_DUNGEON_UPDATE, EventParameter::Get());
}

void TeamData::OnDungeonUpdatePrepare(const MsgData_sUpdateTeamPreparte& update) {
    const auto status = GetTeamStatus(update.RoleID);
    if (!status) return;
    status->Status = update.RoomType;  // this message has the status in the field `RoomType`
    Fire(GE_TEAM_DUNGEON_UPDATE_PREPARE, update.RoleID);
}
