/*
 * Mirrors the player's guild from the server's messages: its record, members, applications,
 * resources and skills. OnInfo stores the record in GuildInfo and, if the player has a guild, asks
 * for the members, the aid and the prayers; later messages change that record or the lists and
 * fire events for the views. GuildInfo can be null, so handlers that change it check first. Guild
 * names also stand in the data of other players in view, which OnNameChange and ShowMembers keep
 * up to date. RegisterNetMsg has to run before messages can arrive.
 */
#include "features/social/guild_data.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "core/game_event.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "features/model.h"
#include "features/social/numbers.h"
#include "handlers/ask.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "world/actor_msg_mgr.h"

// The event carries the player's mHealth but no name, so callers change the stored name first. A
// missing player or one without mHealth is skipped, which lets callers pass MainPlayer()
// unchecked.
static void ShowGuildOver(const CActorObject* player) {
    if (player && player->mHealth)
        Fire(GE_CC_UpdateGuild, [&](EventParameter& p) { p.objParameter = player->mHealth; });
}

// A name change comes as a game event and is not among the messages bound in RegisterNetMsg.
GuildData::GuildData() { events_.On(GE_PLAYER_NAME_CHANGE, this, &GuildData::OnNameChange); }

void GuildData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &GuildData::ClearData);
    using G = GuildData;
    CoreEntry::netMgr()->bind(this, &G::OnList, &G::OnInfo, &G::OnMemberList, &G::OnEventList, &G::OnCreate,
                              &G::OnUpdate, &G::OnUpdateMaster, &G::OnUpdateNotice, &G::OnBeInvited,
                              &G::OnOtherInfo, &G::OnApplyList, &G::OnApply, &G::OnApplyNumber, &G::OnVerifyApply,
                              &G::OnQuit, &G::OnDismiss, &G::OnLevelUp, &G::OnLevelUpSkill, &G::OnChangePos,
                              &G::OnKickMember, &G::OnChangeLeader, &G::OnContribute, &G::OnLevelUpMySkill,
                              &G::OnUpdateMyInfo);
    BindActivities();
}

// ---- the guild itself

void GuildData::OnList(const MsgData_sGuildList& list) {
    Fire(GE_GUILD_LIST, [&](EventParameter& p) {
        p.longParameter = list.RecomendGuid;
        p.intParameter = list.Page;
        p.objParameter = list.GuildAllianceApplyList;
    });
}

void GuildData::OnInfo(const std::shared_ptr<MsgData_sQueryMyGuildInfo>& info) {
    GuildInfo = info;
    PlayerData::Instance()->SetCurrency(CurrencyType::CURRENCY_TYPE_GUILD_POINT, info->Contribution);
    GuildName = UiUtil::GetNetString(info->GuildName);
    ShowGuildOver(MainPlayer());
    Notice = UiUtil::GetNetString(info->GuildNotice);
    Fire(GE_GUILD_INFO, EventParameter::Get());
    // A number of 0 means the player has no guild, so there is nothing more to ask for. The event
    // has already fired, so listeners learn of that state too.
    if (info->GuidId == 0) return;
    Ask<MsgData_cQueryMyGuildMems>();
    Ask<MsgData_cReqAidInfo>();
    Ask<MsgData_cReqGetUnionPray>();
}

void GuildData::OnUpdate(const MsgData_sUpdateGuildInfo& update) {
    if (!GuildInfo) return;
    // Compared before CopySame overwrites the old count. If it goes from 20 to 21, the member list
    // is out of date and is asked for again; a change of other fields costs no request.
    const bool isSameNumber = GuildInfo->MemCnt == update.MemCnt;
    CopySame(update, *GuildInfo);
    // The two messages spell this field differently, so it is copied by hand.
    GuildInfo->GuidId = update.GuildId;
    Fire(GE_GUILD_UPDATE, EventParameter::Get());
    if (!isSameNumber) Ask<MsgData_cQueryMyGuildMems>();
}

void GuildData::OnUpdateMaster(const MsgData_sUpdateGuildMasterName& update) {
    if (GuildInfo) GuildInfo->GuildMasterName = update.GuildMasterName;
    Fire(GE_GUILD_UPDATE_MASTER, UiUtil::GetNetString(update.GuildMasterName));
    if (GuildInfo) Ask<MsgData_cQueryMyGuildMems>();
}

void GuildData::OnUpdateNotice(const MsgData_sUpdateGuildNotice& update) {
    Notice = UiUtil::GetNetString(update.GuildNotice);
    Fire(GE_GUILD_UPDATE_NOTICE, EventParameter::Get());
}

void GuildData::OnEventList(const MsgData_sQueryMyGuildEvent& list) {
    EventList = list.GuildEventList;
    Fire(GE_GUILD_EVENT_LIST, EventParameter::Get());
}

void GuildData::OnOtherInfo(const std::shared_ptr<MsgData_sQueryOtherGuildInfo>& info) {
    Fire(GE_GUILD_OTHER_INFO, [&](EventParameter& p) { p.objParameter = info; });
}

void GuildData::SendQueryGuildInfoRequest(i64 id) {
    // Both 0 and 1 ask for the player's own guild. Other ids ask for that guild, whose data
    // OnOtherInfo passes to listeners without touching GuildInfo.
    if (id == 0 || id == 1)
        Ask<MsgData_cQueryMyGuildInfo>(id);
    else
        Ask<MsgData_cQueryOtherGuildInfo>(id);
}

void GuildData::SendChangeNoticeRequest(const std::string& notice) {
    MsgData_cChangeGuildNotice request;
    // False when the text is too long. Sending it then would erase the guild's notice.
    if (NetLogicGame::str2Bytes(notice, request.Notice)) CoreEntry::netMgr()->send(request);
}

void GuildData::OnCreate(const MsgData_sCreateGuildRet& answer) {
    if (answer.Result == 0) SendQueryGuildInfoRequest(0);
    Fire(GE_GUILD_CREATE, int(answer.Result));
}

void GuildData::Leave() {
    ClearData();
    ShowGuildOver(MainPlayer());
}

void GuildData::OnQuit(const MsgData_sQuitGuild& answer) {
    if (answer.Result == 0) Leave();
    Fire(GE_GUILD_QUIT, answer.Result);
}

void GuildData::OnDismiss(const MsgData_sDismissGuild& answer) {
    if (answer.Result == 0) {
        // ShowMembers needs the guild's number, so it has to run before Leave clears the data.
        // With an empty list it finds no member and removes the guild from the other players in
        // view who still carry its number.
        MemberList.clear();
        ShowMembers();
        Leave();
    }
    Fire(GE_GUILD_DISMISS, answer.Result);
}

void GuildData::OnLevelUp(const MsgData_sLevelUpGuild& answer) {
    if (answer.Result == 0 && GuildInfo) SendQueryGuildInfoRequest(0);
    Fire(GE_GUILD_LEVEL_UP, answer.Result);
}

void GuildData::OnNameChange(const MsgData_sResPlayerNameChange& change) {
    enum { kGuild = 2, kMate = 3 };
    const std::string name = UiUtil::GetNetString(change.Name);
    if (change.Type == kGuild) {
        const i64 guild = change.GuildID;
        // The player's own guild is meant if the message names the player's server ID or the
        // guild's number. The test for a non-zero number matters: without it, 0 would equal 0 for
        // a player who has no guild.
        if (change.ServerID == RoleData::Instance()->serverID || (guild && guild == GuildID())) {
            GuildName = name;
            ShowGuildOver(MainPlayer());
        }
        if (guild == 0) return;
        // The name is held in two forms: the scene records take the network bytes, the actors the
        // converted text.
        CoreEntry::gSceneObjMgr()->EachPlayerRecord([&](MsgData_sSceneObjectEnterHuman& player) {
            if (player.GuildID == guild) player.GuildName = change.Name;
        });
        // A copy of the list, so listeners that add or remove players during the events can't
        // disturb the loop.
        const auto players = CoreEntry::gActorMgr()->GetAllPlayerActors();
        for (const auto& player : players) {
            if (!player || !player->m_BaseAttr || player->m_BaseAttr->GuildID != guild) continue;
            player->m_BaseAttr->GuildName = name;
            ShowGuildOver(player.Get());
        }
    } else if (change.Type == kMate) {
        const CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(change.ServerID);
        if (!actor || !actor->mHealth) return;
        Fire(GE_CC_UpdateMateName, [&](EventParameter& p) {
            p.objParameter = actor->mHealth;
            p.stringParameter = name;
        });
    }
}

// ---- its members

// The server doesn't report when other players join or leave a guild. Compares those in view with the member list.
void GuildData::ShowMembers() const {
    const i64 own = GuildID();
    if (own == 0) return;
    // Makes one player's guild agree with the member list and returns whether something changed.
    // With own guild 7, a player shown with 7 but not in the list gets 0 and an empty name, a
    // listed player shown with 0 gets 7 and the name, and an unlisted player of guild 9 is left
    // alone.
    const auto update = [&](i64 player, i64& guild, auto& shown, const auto& name) {
        const bool isMember = GetMemberInfo(player) != nullptr;
        if (isMember == (guild == own)) return false;
        guild = isMember ? own : 0;
        // The empty value takes the name's own type: zeroed bytes for the scene records, an empty
        // string for the actors.
        shown = isMember ? name : std::remove_cvref_t<decltype(name)>{};
        return true;
    };
    std::array<std::uint8_t, 32> name{};
    NetLogicGame::str2Bytes(GuildName, name);
    CoreEntry::gSceneObjMgr()->EachPlayerRecord([&](MsgData_sSceneObjectEnterHuman& player) {
        update(player.Guid, player.GuildID, player.GuildName, name);
    });
    const auto players = CoreEntry::gActorMgr()->GetAllPlayerActors();
    for (const auto& player : players) {
        // The main player is skipped here: OnInfo and Leave update its display.
        BaseAttr* attr = player && !player->IsMainPlayer() ? player->m_BaseAttr.get() : nullptr;
        if (attr && update(player->serverID, attr->GuildID, attr->GuildName, GuildName))
            ShowGuildOver(player.Get());
    }
}

std::shared_ptr<MsgData_sRespGuildMemsVo> GuildData::GetMemberInfo(i64 id) const {
    return FindBy(MemberList, &MsgData_sRespGuildMemsVo::Gid, id);
}

std::shared_ptr<MsgData_sRespGuildMemsVo> GuildData::MasterInfo() const {
    return FindBy(MemberList, &MsgData_sRespGuildMemsVo::Pos, GuildJobType::GUILD_POS_MASTER);
}

i64 GuildData::MasterID() const {
    const auto master = MasterInfo();
    return master ? master->Gid : 0;
}

std::string GuildData::MasterName() const {
    const auto master = MasterInfo();
    return master ? UiUtil::GetNetString(master->Name) : "";
}

int GuildData::GetGuildMemberOnlines() const {
    return int(
        std::ranges::count_if(MemberList, [](const auto& member) { return member && member->Online == 1; }));
}

// Online members come first, then the higher position, then the lower level. Positions 5 and 3
// give 3 - 5 = -2, so position 5 comes first.
int GuildData::CompareMember(const MsgData_sRespGuildMemsVo& a, const MsgData_sRespGuildMemsVo& b) {
    if (a.Online != b.Online) return a.Online == 1 ? -1 : 1;
    if (a.Pos != b.Pos) return b.Pos - a.Pos;
    return a.Level < b.Level ? -1 : a.Level > b.Level;
}

void GuildData::OnMemberList(const MsgData_sQueryMyGuildMems& list) {
    MemberList = list.GuildMemList;
    // `CompareMember` can't sort: for two offline members with different states it puts each behind the other.
    std::ranges::stable_sort(MemberList, {}, [](const auto& member) {
        // False sorts before true, so online members lead, and the negated position puts higher
        // ones first. An online member with position 3 and level 50 gives (false, -3, 50), which
        // comes before (false, -2, 10).
        return std::tuple(member->Online != 1, -member->Pos, member->Level);
    });
    UpdateMemberTime = float(engine::Clock::RealTime());
    ShowMembers();
    Fire(GE_GUILD_MEMBER_LIST, EventParameter::Get());
}

void GuildData::SetMemberPos(i64 id, i8 pos) {
    if (const auto member = GetMemberInfo(id)) member->Pos = pos;
    // The player's own position is stored twice, in the member list and in GuildInfo, and both
    // must agree.
    if (GuildInfo && id == PlayerData::Instance()->RoleID) GuildInfo->Pos = pos;
}

void GuildData::OnChangePos(const MsgData_sChangeGuildPos& answer) {
    if (answer.Result == 0) SetMemberPos(answer.MemGid, answer.Pos);
    Fire(GE_GUILD_CHANGE_POS, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.Pos;
        p.longParameter = answer.MemGid;
    });
}

void GuildData::OnChangeLeader(const MsgData_sChangeLeader& answer) {
    if (answer.Result == 0) {
        // The answer's Pos is the former master's new position. Both entries change, so that
        // MasterInfo, which searches by position, finds the new master.
        SetMemberPos(answer.OldId, answer.Pos);
        SetMemberPos(answer.NewId, GuildJobType::GUILD_POS_MASTER);
    }
    Fire(GE_GUILD_CHANGE_LEADER, answer.Result);
}

void GuildData::OnKickMember(const MsgData_sKickGuildMemeber& answer) {
    // Keeps the removed entry alive for listeners of the event. It stays null if the request
    // failed or the player was the one kicked.
    std::shared_ptr<MsgData_sRespGuildMemsVo> kicked;
    if (answer.Result == 0) {
        if (answer.MemGid == PlayerData::Instance()->RoleID)
            Leave();
        else
            kicked = RemoveBy(MemberList, &MsgData_sRespGuildMemsVo::Gid, answer.MemGid);
        ShowMembers();
    }
    Fire(GE_GUILD_KICK_MEMBER, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.longParameter = answer.MemGid;
        p.objParameter = kicked;
    });
}

void GuildData::OnUpdateMyInfo(const MsgData_sUpdateMyGuildMemInfo& update) {
    if (const auto own = GetMemberInfo(PlayerData::Instance()->RoleID)) {
        own->Pos = update.Pos;
        own->Contribute = update.Con;
        own->AllContribute = update.TotalCon;
        own->Loyalty = update.Loyalty;
    }
    if (const auto info = GuildInfo) {  // keeps the record: a listener may clear the model
        info->Pos = update.Pos;
        // Stores the new value and compares it with the old one in one step: 100 to 150 fires the
        // currency event below, 150 to 150 doesn't.
        const bool changed = std::exchange(info->Contribution, update.Con) != update.Con;
        PlayerData::Instance()->SetCurrency(CurrencyType::CURRENCY_TYPE_GUILD_POINT, update.Con);
        if (changed) Fire(GE_PLAYER_CURRENCY, EventParameter::Get());
        info->TotalContribution = update.TotalCon;
        info->Loyalty = update.Loyalty;
    }
    Fire(GE_GUILD_UPDATE_MY_INFO, EventParameter::Get());
}

// ---- applications and invitations

void GuildData::RemoveApplyInfo(i64 id) { RemoveBy(ApplysList, &MsgData_sRespGuildApplysVo::Gid, id); }

void GuildData::OnApplyList(const MsgData_sQueryMyGuildApplys& list) {
    ApplysList = list.GuildApplysList;
    if (GuildInfo) GuildInfo->ApplyNum = int(ApplysList.size());
    Fire(GE_GUILD_APPLY_LIST, EventParameter::Get());
}

void GuildData::OnApplyNumber(const MsgData_sGuildReplyCountTip& tip) {
    if (GuildInfo) GuildInfo->ApplyNum = tip.ReplyNum;
    Fire(GE_GUILD_APPLY_NUMBER, tip.ReplyNum);
}

void GuildData::OnVerifyApply(const MsgData_sVerifyGuildApply& answer) {
    for (const auto& apply : answer.GuildApplyList) RemoveApplyInfo(apply->MemGid);
    // Counted after the handled applications are gone: 5 in the list and 2 handled leave 3.
    if (GuildInfo) GuildInfo->ApplyNum = int(ApplysList.size());
    Fire(GE_GUILD_VERIFY_APPLY, [&](EventParameter& p) {
        p.intParameter = answer.Verify;
        p.objParameter = answer.GuildApplyList;
    });
    // Verify 0 accepts. One application with result 0 is enough to mean a new member, so the
    // member list is then loaded again.
    const bool joined = answer.Verify == 0 && FindBy(answer.GuildApplyList, &MsgData_sRespGuildApplyVo::Result, 0);
    if (joined) Ask<MsgData_cQueryMyGuildMems>();
}

void GuildData::OnApply(const MsgData_sApplyGuild& answer) {
    Fire(GE_GUILD_APPLY, [&](EventParameter& p) {
        p.longParameter = answer.GuildId;
        p.intParameter = answer.Apply;
        p.intParameter1 = answer.ApplyFlag;
    });
}

void GuildData::OnBeInvited(const MsgData_sNotifyBeInvitedGuild& invitation) {
    Fire(GE_GUILD_BE_INVITED, [&](EventParameter& p) {
        p.longParameter = invitation.InviterId;
        // One string holds both names: Bob of the guild Wolves gives "Bob,Wolves".
        p.stringParameter = engine::Format("{0},{1}", UiUtil::GetNetString(invitation.Name),
                                           UiUtil::GetNetString(invitation.GuildName));
    });
}

void GuildData::SendVerifyApplyRequest(int op, const std::vector<i64>& roles) {
    MsgData_cVerifyGuildApply request;
    request.Verify = op;
    SendItems<&MsgData_cReqGuildApplyVo::MemGid>(request, roles);
}

void GuildData::SendSetAutoVerifyRequest(i8 on, int level) {
    Ask<MsgData_cSetAutoVerify>(on, level);
    // The new setting is taken over at once, without waiting for an answer.
    if (GuildInfo) GuildInfo->Autoagree = on;
}

void GuildData::SendQueryApplyListRequest() {
    Ask<MsgData_cQueryMyGuildApplys>();
    ApplysList.clear();
}

// ---- resources and skills

int GuildData::GetResNumber(int id) const {
    if (!GuildInfo) return 0;
    const auto resource = FindBy(GuildInfo->GuildResList, &MsgData_sRespGuildResVo::ItemId, id);
    return resource ? resource->Count : 0;
}

void GuildData::OnContribute(const MsgData_sGuildContribute& answer) {
    if (GuildInfo) CopySame(answer, *GuildInfo);
    Fire(GE_GUILD_CONTRIBUTE, EventParameter::Get());
}

// Groups count from 1: group 1 is the first entry of the list. Returns null without a guild record
// or for a group outside the list. GuildInfo owns the skill, so the pointer mustn't be kept beyond
// a call that may replace the record.
MsgData_sRespGuildSkillVo* GuildData::Skill(int group) const {
    if (!GuildInfo || group < 1 || group > int(GuildInfo->GuildSkillList.size())) return nullptr;
    return GuildInfo->GuildSkillList[group - 1].get();
}

int GuildData::GetGuildSkill(int group) const {
    const auto* skill = Skill(group);
    return skill ? skill->SkillId : 0;
}

void GuildData::OnLevelUpSkill(const MsgData_sLvUpGuildSkill& answer) {
    Fire(GE_GUILD_LEVEL_UP_SKILL, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.GroupId;
    });
}

void GuildData::OnLevelUpMySkill(const MsgData_sLevelUpMyGuildSkill& answer) {
    // A skill's next level has the next id, so 1003 becomes 1004. The answer's Id is the group,
    // not the skill.
    if (auto* skill = Skill(answer.Id); skill && answer.Result == 0) AddTo(skill->SkillId, 1);
    Fire(GE_GUILD_LEVEL_UP_MY_SKIL, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.Id;
    });
}
