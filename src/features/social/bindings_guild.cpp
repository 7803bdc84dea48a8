/*
 * Registers the fields and methods of the guild model under string names, so that code which knows
 * only the names can use them. Requests with logic of their own are methods of GuildData. The
 * plain ones are instances of the Asks template, which needs just the message type and the types
 * of the arguments. A request of the second kind therefore has no method in the model, and its
 * whole definition is its line here.
 */
#include "engine/objects/class.h"
#include "features/fields.h"
#include "features/social/guild_data.h"
#include "handlers/ask.h"
#include "messages/skills.h"

void GuildData::Describe(engine::Class<GuildData>& c) {
    c.Name("GuildData");
    MEMBERS(c, ReadOnly, GuildInfo, GuildName, Notice, MemberList, EventList, ApplysList, UpdateMemberTime,
            AidInfo, TempAidAttr, PrayState, PrayInfos, AllianceApplysList, AllianceInfo);
    MEMBERS(c, Property, GuildID, MasterInfo, MasterID, MasterName);
    MEMBERS(c, Method, RegisterNetMsg, GetGuildAllMembersCount, GetGuildMemberOnlines, IsInGuild, GetMemberInfo,
            SetMemberPos, RemoveApplyInfo, RemoveAllianceApplyInfo, GetResNumber, GetGuildSkill, ClearData,
            OnTanheQuery, OnTanhe);
    MEMBERS(c, Static, CompareMember);

    MEMBERS(c, Method, SendQueryGuildInfoRequest, SendChangeNoticeRequest, SendVerifyApplyRequest,
            SendSetAutoVerifyRequest, SendQueryApplyListRequest, SendAidOPRequest, SendGuildAllianceRequest,
            SendQueryAllianceApplysRequest, SendAllianceApplysVerifyRequest);
    // A second name for a method already registered above. Both names lead to the same function,
    // so a changed signature reaches the callers of both.
    c.Method("SendVerifyApplyRequestForLua", &GuildData::SendVerifyApplyRequest);
    // The method takes a list of role ids, and this wrapper builds a list of one: op 1 and role 42
    // become SendVerifyApplyRequest(1, {42}).
    c.Method("SendVerifyOneApplyRequest",
             [](GuildData& guild, int op, i64 role) { guild.SendVerifyApplyRequest(op, {role}); });
    // The types after the message type are the arguments of the call, in this order: here two ints
    // and a bool.
    c.Method("SendGuildListRequest", &Asks<MsgData_cQueryGuildList, int, int, bool>);
    c.Method("SendQueryGuildMemberRequest", &Asks<MsgData_cQueryMyGuildMems>);
    c.Method("SendQueryGuildEventRequest", &Asks<MsgData_cQueryMyGuildEvent>);
    c.Method("SendCreateGuildRequest", &Asks<MsgData_cCreateGuild, std::string, std::string>);
    c.Method("SendQuitGuildRequest", &Asks<MsgData_cQuitGuild>);
    c.Method("SendDismissGuildRequest", &Asks<MsgData_cDismissGuild>);
    c.Method("SendLevelUpGuildRequest", &Asks<MsgData_cLvUpGuild>);
    c.Method("SendLevelUpGuildSkillRequest", &Asks<MsgData_cLvUpGuildSkill, int>);
    c.Method("SendChangePosRequest", &Asks<MsgData_cChangeGuildPos, i64, int>);
    c.Method("SendKickMemeberRequest", &Asks<MsgData_cKickGuildMem, i64>);
    c.Method("SendApplyGuildRequest", &Asks<MsgData_cApplyGuild, i64, int>);
    c.Method("SendInviteRequest", &Asks<MsgData_cInviteToGuild, i64>);
    c.Method("SendInviteResultRequest", &Asks<MsgData_cInviteToGuildResult, i64, int>);
    c.Method("SendChangeLeaderRequest", &Asks<MsgData_cChangeLeader, i64>);
    c.Method("SendContributeRequest", &Asks<MsgData_cGuildContribute, int, int>);
    c.Method("SendLevelUpMySkillRequest", &Asks<MsgData_cLevelUpMyGuildSkill, int>);
    c.Method("SendSearchRequest", &Asks<MsgData_cSearchGuild, int, int, std::string>);
    c.Method("SendAidInfoRequest", &Asks<MsgData_cReqAidInfo>);
    c.Method("SendAidBapRequest", &Asks<MsgData_cReqUnionBapAid>);
    c.Method("SendAidLevelUpRequest", &Asks<MsgData_cReqAidUpLevel>);
    c.Method("SendPrayInfoRequest", &Asks<MsgData_cReqGetUnionPray>);
    c.Method("SendPrayOPRequest", &Asks<MsgData_cReqUnionPray, int>);
    c.Method("SendQueryTanhe", &Asks<MsgData_cGuildQueryTanhe>);
    c.Method("SendTanhe", &Asks<MsgData_cGuildTanhe>);
}
