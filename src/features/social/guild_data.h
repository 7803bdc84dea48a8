#pragma once
#include <array>
#include <string>
#include <vector>

#include "core/role_model.h"
#include "messages/guild_alliances.h"
#include "messages/guilds.h"

struct MsgData_sLevelUpMyGuildSkill;
struct MsgData_sLvUpGuildSkill;
struct MsgData_sResPlayerNameChange;

// Data that is cleared when the player leaves the guild.
struct GuildState {
    std::shared_ptr<MsgData_sQueryMyGuildInfo> GuildInfo;  // null until the server sends it
    std::string GuildName, Notice;
    std::vector<std::shared_ptr<MsgData_sRespGuildMemsVo>> MemberList;  // ordered by CompareMember
    std::vector<std::shared_ptr<MsgData_sRespGuildEventVo>> EventList;
    std::vector<std::shared_ptr<MsgData_sRespGuildApplysVo>> ApplysList;
    std::vector<std::shared_ptr<MsgData_sRespGuildAllianceApplysVo>> AllianceApplysList;
    std::shared_ptr<MsgData_sQueryAllianceGuildInfo> AllianceInfo;
    std::shared_ptr<MsgData_sBackAidBapInfo> TempAidAttr;  // new attributes of the aid, to accept or refuse
    std::array<int, 3> PrayState{};                        // for each kind of prayer; 1: done
};

// The local player's guild. The server checks posts and permissions, so the client sends every request. The answer
// to most actions fires an event with the result code, 0 for success.
class GuildData : public RoleModel, public GuildState {
public:
    GuildData();
    static GuildData* Instance();  // the instance of PlayerData

    float UpdateMemberTime = 0;  // when the member list last arrived, in real time
    std::shared_ptr<MsgData_sBackAidInfo> AidInfo;
    std::vector<std::shared_ptr<MsgData_sPrayVo>> PrayInfos;  // prayers of the members, the oldest first

    void RegisterNetMsg();
    void ClearData() { static_cast<GuildState&>(*this) = {}; }

    i64 GuildID() const { return GuildInfo ? GuildInfo->GuidId : 0; }  // 0 without a guild
    bool IsInGuild(i64 id) const { return GuildID() != 0 && GetMemberInfo(id); }
    std::shared_ptr<MsgData_sRespGuildMemsVo> GetMemberInfo(i64 id) const;
    std::shared_ptr<MsgData_sRespGuildMemsVo> MasterInfo() const;
    i64 MasterID() const;
    std::string MasterName() const;
    int GetGuildAllMembersCount() const { return int(MemberList.size()); }
    int GetGuildMemberOnlines() const;
    // Negative when `a` comes first: online members, then the higher post, then the lower level.
    static int CompareMember(const MsgData_sRespGuildMemsVo& a, const MsgData_sRespGuildMemsVo& b);
    void SetMemberPos(i64 id, i8 pos);
    void RemoveApplyInfo(i64 id);
    void RemoveAllianceApplyInfo(i64 guild);
    int GetResNumber(int id) const;
    int GetGuildSkill(int group) const;  // group: counted from 1

    // Requests that need code of their own. `Describe` lists the other requests.
    void SendQueryGuildInfoRequest(i64 id);  // 0 or 1: the player's own guild
    void SendChangeNoticeRequest(const std::string& notice);
    void SendVerifyApplyRequest(int op, const std::vector<i64>& roles);
    void SendSetAutoVerifyRequest(i8 on, int level);
    void SendQueryApplyListRequest();
    void SendAidOPRequest(int op);
    void SendGuildAllianceRequest(i64 id);  // 0: the player's own guild
    void SendQueryAllianceApplysRequest();
    void SendAllianceApplysVerifyRequest(int op, const std::vector<i64>& guilds);

    void OnTanheQuery(const MsgData_sGuildQueryTanhe& answer);
    void OnTanhe(const MsgData_sGuildTanhe& answer);

    static void Describe(engine::Class<GuildData>& c);

private:
    MsgData_sRespGuildSkillVo* Skill(int group) const;
    void Leave();
    void ShowMembers() const;  // shows the guild's name over its members in view, and over no one else

    void OnList(const MsgData_sGuildList& list);
    void OnInfo(const std::shared_ptr<MsgData_sQueryMyGuildInfo>& info);
    void OnMemberList(const MsgData_sQueryMyGuildMems& list);
    void OnEventList(const MsgData_sQueryMyGuildEvent& list);
    void OnCreate(const MsgData_sCreateGuildRet& answer);
    void OnUpdate(const MsgData_sUpdateGuildInfo& update);
    void OnUpdateMaster(const MsgData_sUpdateGuildMasterName& update);
    void OnUpdateNotice(const MsgData_sUpdateGuildNotice& update);
    void OnBeInvited(const MsgData_sNotifyBeInvitedGuild& invitation);
    void OnOtherInfo(const std::shared_ptr<MsgData_sQueryOtherGuildInfo>& info);
    void OnApplyList(const MsgData_sQueryMyGuildApplys& list);
    void OnApply(const MsgData_sApplyGuild& answer);
    void OnApplyNumber(const MsgData_sGuildReplyCountTip& tip);
    void OnVerifyApply(const MsgData_sVerifyGuildApply& answer);
    void OnQuit(const MsgData_sQuitGuild& answer);
    void OnDismiss(const MsgData_sDismissGuild& answer);
    void OnLevelUp(const MsgData_sLevelUpGuild& answer);
    void OnLevelUpSkill(const MsgData_sLvUpGuildSkill& answer);
    void OnChangePos(const MsgData_sChangeGuildPos& answer);
    void OnKickMember(const MsgData_sKickGuildMemeber& answer);
    void OnChangeLeader(const MsgData_sChangeLeader& answer);
    void OnContribute(const MsgData_sGuildContribute& answer);
    void OnLevelUpMySkill(const MsgData_sLevelUpMyGuildSkill& answer);
    void OnUpdateMyInfo(const MsgData_sUpdateMyGuildMemInfo& update);
    void OnNameChange(const MsgData_sResPlayerNameChange& change);

    // guild_activities.cpp: aid, prayers, the alliance
    void BindActivities();
    void OnAidInfo(const std::shared_ptr<MsgData_sBackAidInfo>& info);
    void OnAidBap(const std::shared_ptr<MsgData_sBackAidBapInfo>& offer);
    void OnAidLevelUp(const MsgData_sBackAidUpLevelInfo& answer);
    void OnPrayInfo(const MsgData_sGetUnionPray& info);
    void OnPray(const MsgData_sUnionPray& answer);
    void OnCreateAlliance(const MsgData_sCreateAlliance& answer);
    void OnDismissAlliance(const MsgData_sDismissGuildAlliance& dismissal);
    void OnAllianceApplyList(const MsgData_sQueryGuildAllianceApplys& list);
    void OnAllianceInfo(const std::shared_ptr<MsgData_sQueryAllianceGuildInfo>& info);
    void OnAllianceVerifyApply(const MsgData_sGuildAllianceVerify& answer);
    void OnMilitary(const MsgData_sGuildMilitary& military);
};
