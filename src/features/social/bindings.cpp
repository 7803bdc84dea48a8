/*
 * Makes the team, friend, guild and mail models available to scripts. `RegisterSocial` is the
 * entry point: it registers the numbers, the plain records and the models, and then hands over to
 * the chat. The `Describe` methods list what scripts may use under which name. Simple requests are
 * bound straight to a message type, while others go through the model or a small adapter that
 * converts the script's arguments.
 */
#include "engine/objects/class.h"
#include "features/fields.h"
#include "features/social/friend_data.h"
#include "features/social/guild_data.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/numbers.h"
#include "features/social/team_data.h"
#include "handlers/ask.h"
#include "messages/dungeons.h"
#include "messages/teams.h"

void TeamData::Describe(engine::Class<TeamData>& c) {
    c.Name("TeamData").Constant("TEAM_MEMBER_MAX", TEAM_MEMBER_MAX);
    // The kind of binding sets the access: scripts can assign a `Field`, but can only read what is
    // `ReadOnly`.
    MEMBERS(c, StaticField, SecretTeamType);
    MEMBERS(c, Field, TargetID, PowerLimit, GloryLevelLimit, AutoAgree);
    MEMBERS(c, ReadOnly, TeamID, Members, NearbyTeam, NearbyRoles, TargetTeam, DungeonId, CaptionLine,
            RoleStatusList, JoinRequestInfos, AutoTeam, AutoTeamTimeStamp);
    MEMBERS(c, Property, CaptainRoleID);
    MEMBERS(c, Method, RegisterNetMsg, IsInTeam, GetTeamRole, IsSecretTeam, IsRobot, GetTeamStatus,
            GetJoinRequestInfo, RemoveJoinRequestInfo, GetInviteJoinInfo, GetNextInviteJoinInfo,
            RemoveFirstInviteJoinInfo, ClearInviteJoinInfo, GetInviteTime);

    // These requests are methods of the model. The ones below have no method there: `Asks` names
    // the message and the types of the script's arguments, in the order in which the message takes
    // them.
    MEMBERS(c, Method, SendInviteRequest, SendJoinApproveRequest, SendNearbyTeamRequest, SendNearbyRoleRequest,
            SendTargetTeamRequest, SendSetAutoTeamRequest, SendAutoTeamRequest);
    c.Method("SendTeamInfoRequest", &Asks<MsgData_cTeamInfo, i64>);
    // The short form fills in 0 as the second value, so a call with role 7 sends the same as
    // `SendCreateTeamRequest2` with 7 and 0.
    c.Method("SendCreateTeamRequest", [](TeamData&, i64 role) { Ask<MsgData_cTeamCreate>(role, 0); });
    c.Method("SendCreateTeamRequest2", &Asks<MsgData_cTeamCreate, i64, int>);
    c.Method("SendApplyRequest", &Asks<MsgData_cTeamApply, i64, bool>);
    c.Method("SendQuitRequest", &Asks<MsgData_cTeamQuit>);
    c.Method("SendTransferRequest", &Asks<MsgData_cTeamTransfer, i64>);
    c.Method("SendFireRequest", &Asks<MsgData_cTeamFire, i64>);
    c.Method("SendInviteApproveRequest", &Asks<MsgData_cTeamInviteApprove, i64, int, int>);
    c.Method("SendSettingRequest", &Asks<MsgData_cTeamSetting, int, int>);
    c.Method("SendReplyTeamDungeonRequest", &Asks<MsgData_cReplyTeamDungeon, int>);
    c.Method("SendEnterTeamDungeonRequest", &Asks<MsgData_cEnterDulpPrepare, int, int>);
    c.Method("SendSecreZhaomuRequest", &Asks<MsgData_cTeamSecreZhaoMu>);
}

namespace {

// Takes the role first, as the scripts do, and sets the fields by name, so the order in the record
// doesn't matter.
std::shared_ptr<MsgData_cFriendApproveVO> Approval(i64 role, int agree) {
    auto answer = std::make_shared<MsgData_cFriendApproveVO>();
    answer->Agree = agree;
    answer->RoleID = role;
    return answer;
}

// Scripts pass records, or tables such as {RoleID = 5, Agree = 1}.
std::shared_ptr<MsgData_cFriendApproveVO> ApprovalOf(const engine::Value& entry) {
    // A value that isn't a script table must already be a record. Tables are converted below,
    // field by field.
    if (!entry.If<std::shared_ptr<engine::ScriptTable>>())
        return entry.As<std::shared_ptr<MsgData_cFriendApproveVO>>();
    const auto row = entry.As<LuaTable>();
    return Approval(row.GetOr<i64>("RoleID"), row.GetOr<int>("Agree"));
}

}  // namespace

void FriendData::Describe(engine::Class<FriendData>& c) {
    c.Name("FriendData");
    MEMBERS(c, ReadOnly, FriendRewards, RecommendList, FindRole, HaveReward, AddApplyList);
    MEMBERS(c, Property, FriendList, EnemyList, BlackList, RecentList);
    // Bound as `Static`, so scripts call these on the class, without a friend list object.
    MEMBERS(c, Static, CheckRelation, RemoveRelation, GetOnlineNumber, CompareFirend);
    MEMBERS(c, Method, RegisterNetMsg, GetRelationList, GetRelation, IsOnline, IsFriend, IsEnemy, IsInBlackList,
            CheckRecommendList, GetAddApplyInfo, GetFirstAddApplyInfo, RemoveFirstAddApplyInfo, RemoveAddApplyInfo,
            RefreshApplyList);

    MEMBERS(c, Method, SendAskRecommendListRequest, SendAddRecommendRequest, SendApproveRequest);
    // A second script name for the same method as `SendAddRecommendRequest`.
    c.Method("SendAddRecommendRequestForLua", &FriendData::SendAddRecommendRequest);
    // The list may mix records and tables. The entries are converted in order and go out through
    // one call of `SendApproveRequest`, not one call per entry.
    c.Method("SendApproveRequestForLua", [](FriendData& friends, const std::vector<engine::Value>& entries) {
        std::vector<std::shared_ptr<MsgData_cFriendApproveVO>> answers;
        for (const engine::Value& entry : entries) answers.push_back(ApprovalOf(entry));
        friends.SendApproveRequest(answers);
    });
    c.Method("SendAddFriendRequest",
             [](FriendData& friends, i64 role) { friends.SendAddRecommendRequest({role}); });
    c.Method("SendApproveOnRequest", [](FriendData& friends, i64 role, int agree) {
        // Builds the record here, so a script can answer a single request with two plain numbers.
        friends.SendApproveRequest({Approval(role, agree)});
    });
    c.Method("SendFriendInfoRequest", &Asks<MsgData_cRelationChangeList>);
    c.Method("SendFindRequest", &Asks<MsgData_cFindFriend, std::string>);
    c.Method("SendAddBlackRequest", &Asks<MsgData_cAddBlackList, i64>);
    c.Method("SendRemoveRelationRequest", &Asks<MsgData_cRemoveRelation, i64, int>);
    c.Method("SendGetRewardRequest", &Asks<MsgData_cFriendRewardGet>);
}

void MailDataMgr::Describe(engine::Class<MailDataMgr>& c) {
    c.Name("MailDataMgr");
    // Scripts get the manager through this property of the class.
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Field, Mail);
    MEMBERS(c, Method, ResisterMsg, UpdateMailVo, GetMailVo, GetMail, MainRed, IsCanEnclosure, IsHaveUnRead,
            IsOneEnclosure, ReSet);
}

// Declared here because the definition is in the source file of the chat bindings. The signatures
// must match, or linking fails.
void RegisterChat(engine::Registry&);

void RegisterSocial(engine::Registry& registry) {
// The include reads the list named by `NUMBERS` and describes its entries to the registry, so a
// number added to the list needs no line here.
#define NUMBERS "features/social/numbers.def"
#include "core/describe_numbers.inc"
    // The dotted name puts the record under `TeamData` for scripts. Plain records get their name
    // here, while the models set theirs in `Describe`.
    registry.Begin<RequestJoinInfo>("TeamData.RequestJoinInfo").Record();
    registry.Begin<InviteJoinInfo>("TeamData.InviteJoinInfo").Record();
    registry.Add<TeamData>();
    registry.Add<GuildData>();
    registry.Begin<RoleSimpleInfo>("FriendData.RoleSimpleInfo").Record();
    registry.Add<FriendData>();
    registry.Begin<MailItemVo>("MailItemVo").Record();
    // The description is kept in a variable because methods are added to it after the fields of
    // the record.
    auto opened = registry.Begin<OpenMailResult>("OpenMailResult").Record();
    MEMBERS(opened, Method, GetContnet, GetItemCount);
    auto mail = registry.Begin<MailVo>("MailVo").Record();
    MEMBERS(mail, Method, GetTitle, GetSendTime);
    registry.Add<MailDataMgr>();
    RegisterChat(registry);
}
