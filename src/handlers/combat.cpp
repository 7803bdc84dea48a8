/*
 * Passes the server's skill messages on as game events and sends the player's skill requests.
 * Messages about casts are filtered by caster: the stages of a cast reach listeners only for
 * others, a single cooldown only for the local player. The list of cooldowns passes unfiltered.
 */
#include "combat/skill_cast_mgr.h"
#include "core/game_event.h"
#include "handlers/front.h"
#include "messages/magic_keys.h"
#include "messages/skills.h"

namespace {

// Gives false while there is no main player. Until one exists, FireForOthers therefore passes
// every cast on, and OnSkillMagicCooldown drops every cooldown.
bool IsMainPlayer(i64 caster) {
    const CPlayerObject* player = MainPlayer();
    return player && player->serverID == caster;
}

// Fires the event unless the local player is the caster: the client has already shown those casts.
template <class Record>
void FireForOthers(GameEvent ge, const std::shared_ptr<Record>& msg) {
    if (!IsMainPlayer(msg->CasterID)) Fire(ge, msg);
}

}  // namespace

// ---- from the server

void NetLogicGame::OnCastBegin(const std::shared_ptr<MsgData_sCastBegan>& msg) {
    FireForOthers(GE_SC_OTHER_CASTSKILL_BEGIN, msg);
}
void NetLogicGame::OnCastEnd(const std::shared_ptr<MsgData_sCastEnd>& msg) {
    FireForOthers(GE_SC_OTHER_CASTSKILL_END, msg);
}
void NetLogicGame::OnCastPrepBegan(const std::shared_ptr<MsgData_sCastPrepBegan>& msg) {
    FireForOthers(GE_SKILL_CASTPREPBEGAN, msg);
}
void NetLogicGame::OnCastPrepEnded(const std::shared_ptr<MsgData_sCastPrepEnd>& msg) {
    FireForOthers(GE_SKILL_CASTPREPENDED, msg);
}
void NetLogicGame::OnCastChangeBegan(const std::shared_ptr<MsgData_sCastChanBegan>& msg) {
    FireForOthers(GE_SKILL_CASTCHANGEBEGAN, msg);
}
void NetLogicGame::OnCastChangeEnd(const std::shared_ptr<MsgData_sCastChanEnd>& msg) {
    FireForOthers(GE_SKILL_CASTCHANGEEND, msg);
}

// Filters the opposite way to the cast handlers: cooldowns of other casters are neither logged nor
// fired.
void NetLogicGame::OnSkillMagicCooldown(const std::shared_ptr<MsgData_sCooldown>& msg) {
    if (!IsMainPlayer(msg->CasterID)) return;
    LogLine("OnSkillMagicCooldown  CasterID:{0} SkillID:{1} CD:{2} GroupCD:{3} GroupID:{4}", msg->CasterID,
            msg->SkillID, msg->CD, msg->GroupCD, msg->GroupID);
    Fire(GE_SKILL_MAGICCOLLDOWN, msg);
}

void NetLogicGame::OnSkillCDList(const std::shared_ptr<MsgData_sSkillCDList>& msg) {
    // Each skips null entries, so they don't appear in the log, but the event still carries the
    // whole message.
    Each(msg->items, [](int, const MsgData_sSkillCDListVO& item) {
        LogLine("OnSkillCDList skillID:{0} cdTimes:{1}", item.skillID, item.cdTime);
    });
    Fire(GE_SKILL_CDLIST, msg);
}

// ---- to the server

void NetLogicGame::SendReqCastSkill(i32 nSkillID, i64 nTargetID, f64 PosX, f64 PosY, f32 selfPosX, f32 selfPosY,
                                    f32 selfDir, const std::vector<i64>& targets) {
    MsgData_cCastMagic request;
    request.SkillID = nSkillID;
    request.TargetID = nTargetID;
    request.PosX = PosX;
    request.PosY = PosY;
    request.SelfPosX = selfPosX;
    request.SelfPosY = selfPosY;
    request.Dir = selfDir;
    // The count is sent as a signed byte.
    request.TargetCount = i8(std::min<std::size_t>(targets.size(), 127));
    // Uses the capped count, so that the list and TargetCount agree. With 200 targets, both stop
    // at 127 and the last 73 are dropped; a plain cast of 200 to a signed byte would give -56. The
    // order of the targets decides which of them are kept.
    request.TargetList.assign(targets.begin(), targets.begin() + request.TargetCount);
    // Updates the client's cooldown with the request instead of waiting for the server's answer.
    // Without a cast manager only this step is skipped, and the request still goes out.
    if (VRN_SkillCastMgr* casts = VRN_ModuleMgr::MM()->GSkillCastMgr.Get()) casts->UpdateClientCDTime(nSkillID);
    Send(request);
}

// Only the skill id is sent. The other three arguments are accepted but ignored.
void NetLogicGame::SendReqBreakSkill(i32 nSkillID, i64, f64, f64) {
    LogLine("SendReqBreakSkill SkillID:{0}", nSkillID);
    Ask<MsgData_cInterruptCast>(nSkillID);
}

void NetLogicGame::SendRequestMagicKeySkillLingWu(i64 magickId, i64 itemID, const std::vector<i32>& t) {
    LogLine("SendRequestMagicKeySkillLingWu magickId: {0} itemID:{1}  Count:{2}", magickId, itemID, t.size());
    MsgData_cRequestMagickeySkillLingwu request;
    request.magickId = magickId;
    request.itemID = itemID;
    // Each number in t becomes one entry of the request's list, with the number in indexNum.
    FillItems<&MsgData_cSuoList::indexNum>(request, t);
    Send(request);
}
