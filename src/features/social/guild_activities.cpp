// Aid, prayers, alliance and impeachment of the guild.
#include "actor/player_data.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_util.h"
#include "features/model.h"
#include "features/social/guild_data.h"
#include "handlers/ask.h"

// RegisterNetMsg calls this to bind the handlers below; a new handler has to be added here to get
// its message. Those that take a shared_ptr keep the message itself, while the others copy what
// they need from it.
void GuildData::BindActivities() {
    using G = GuildData;
    CoreEntry::netMgr()->bind(this, &G::OnAidInfo, &G::OnAidBap, &G::OnAidLevelUp, &G::OnPrayInfo, &G::OnPray,
                              &G::OnCreateAlliance, &G::OnDismissAlliance, &G::OnAllianceApplyList,
                              &G::OnAllianceInfo, &G::OnAllianceVerifyApply, &G::OnMilitary, &G::OnTanheQuery,
                              &G::OnTanhe);
}

// ---- the aid: attributes that can be rolled again

void GuildData::OnAidInfo(const std::shared_ptr<MsgData_sBackAidInfo>& info) {
    AidInfo = info;
    Fire(GE_GUILD_AID_INFO, EventParameter::Get());
}

void GuildData::OnAidBap(const std::shared_ptr<MsgData_sBackAidBapInfo>& offer) {
    TempAidAttr = offer;
    Fire(GE_GUILD_AID_BAP, [&](EventParameter& p) { p.objParameter = offer; });
}

// The offer is dropped as soon as the operation is sent, whatever the operation was. Code that
// still needs the offered attributes must read them before this call.
void GuildData::SendAidOPRequest(int op) {
    Ask<MsgData_cReqClearBapAidInfo>(op);
    TempAidAttr = nullptr;
}

void GuildData::OnAidLevelUp(const MsgData_sBackAidUpLevelInfo& answer) {
    // Raises the stored level by one instead of asking for the aid again. Without AidInfo there is
    // nothing to raise, and the event still fires.
    if (answer.Result == 0 && AidInfo) AddTo(AidInfo->AidLevel, 1);
    Fire(GE_GUILD_AID_LEVEL_UP, answer.Result);
}

// ---- prayers

void GuildData::OnPrayInfo(const MsgData_sGetUnionPray& info) {
    PrayState = {info.Pray1, info.Pray2, info.Pray3};
    PrayInfos = info.PrayList;
    Fire(GE_GUILD_PRAY_INFO, EventParameter::Get());
}

void GuildData::OnPray(const MsgData_sUnionPray& answer) {
    // Prayers count from 1 and the states from 0: prayer 2 sets PrayState[1]. The range is checked
    // because another number would write outside the states.
    if (answer.Result == 0 && answer.PrayID >= 1 && answer.PrayID <= int(PrayState.size())) {
        PrayState[answer.PrayID - 1] = 1;
        auto prayer = std::make_shared<MsgData_sPrayVo>();
        // The player's own prayer joins the list here without a new query. Its name goes back to
        // network bytes, the form that the entries use.
        NetLogicGame::str2Bytes(PlayerData::Instance()->BaseAttr.Name, prayer->Name);
        prayer->PrayID = answer.PrayID;
        prayer->Time = UiUtil::GetNowTimeStamp();
        PrayInfos.push_back(std::move(prayer));
    }
    Fire(GE_GUILD_PRAY, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.PrayID;
    });
}

// ---- the alliance with another guild

void GuildData::OnCreateAlliance(const MsgData_sCreateAlliance& answer) {
    if (answer.Result == 0 && GuildInfo) GuildInfo->AllianceGuildId = answer.GuildId;
    Fire(GE_GUILD_CREATE_ALLIANCE, answer.Result);
}

void GuildData::OnDismissAlliance(const MsgData_sDismissGuildAlliance& dismissal) {
    // A guild number of 0 stands for no alliance.
    if (GuildInfo) GuildInfo->AllianceGuildId = 0;
    LogMgr::Log("解散同盟 id:{0}", dismissal.GuildId);
    Fire(GE_GUILD_DISMISS_ALLIANCE, EventParameter::Get());
}

void GuildData::OnAllianceInfo(const std::shared_ptr<MsgData_sQueryAllianceGuildInfo>& info) {
    AllianceInfo = info;
    Fire(GE_GUILD_ALLIANCE_INFO, EventParameter::Get());
}

void GuildData::OnAllianceApplyList(const MsgData_sQueryGuildAllianceApplys& list) {
    AllianceApplysList = list.GuildAllianceApplysList;
    Fire(GE_GUILD_ALLIANCE_APPLY_LIST, EventParameter::Get());
}

void GuildData::RemoveAllianceApplyInfo(i64 guild) {
    RemoveBy(AllianceApplysList, &MsgData_sRespGuildAllianceApplysVo::Id, guild);
}

void GuildData::OnAllianceVerifyApply(const MsgData_sGuildAllianceVerify& answer) {
    // Each application named in the answer leaves the local list, so the list needs no new query.
    for (const auto& apply : answer.GuildAllianceApplyList) RemoveAllianceApplyInfo(apply->GuildId);
    Fire(GE_GUILD_ALLIANCE_VERIFY_APPLY,
         [&](EventParameter& p) { p.objParameter = answer.GuildAllianceApplyList; });
}

// An id of 0 stands for the player's own guild and is replaced by its number.
void GuildData::SendGuildAllianceRequest(i64 id) { Ask<MsgData_cCreateAlliance>(id == 0 ? GuildID() : id); }

void GuildData::SendQueryAllianceApplysRequest() {
    Ask<MsgData_cQueryGuildAllianceApplys>();
    // The old applications go at once; OnAllianceApplyList fills the list again from the server's
    // message.
    AllianceApplysList.clear();
}

void GuildData::SendAllianceApplysVerifyRequest(int op, const std::vector<i64>& guilds) {
    MsgData_cGuildAllianceVerify request;
    request.Verify = op;
    SendItems<&MsgData_cReqGuildAllianceApplyVo::GuildId>(request, guilds);
}

// ---- the guild's power, and the impeachment of its master

void GuildData::OnMilitary(const MsgData_sGuildMilitary& military) {
    if (GuildInfo) GuildInfo->Power = military.m_i8power;
    // The event carries the power too, so listeners get it even when GuildInfo is null.
    Fire(GE_GUILD_Military, [&](EventParameter& p) { p.objParameter = military.m_i8power; });
}

void GuildData::OnTanheQuery(const MsgData_sGuildQueryTanhe& answer) { Fire(GE_GUILD_TANHE_QUERY, answer.Result); }

void GuildData::OnTanhe(const MsgData_sGuildTanhe& answer) {
    Fire(GE_GUILD_TANHE, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.Priority;
    });
}
