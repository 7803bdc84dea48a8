/*
 * Keeps the client's copy of the current bounty in step with the server and tells the rest of the
 * game when it changes. The Send_CS functions ask the server and leave `info` alone. The answers
 * come back as game events, whose handlers patch `info` and then call Tell, which fires the update
 * for listeners and mostly one for the quest tracker too. OnTongJiInfo replaces the whole record,
 * while the other handlers edit it in place. Init has to run first, since it subscribes the
 * handlers.
 */
#include "activities/quests/tong_ji_mgr.h"

#include <cmath>

#include "activities/quests/task_mgr.h"
#include "core/game_event.h"
#include "core/missing_content.h"
#include "core/ui_tips.h"
#include "handlers/ask.h"
#include "handlers/front.h"
#include "messages/bounty_quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"

namespace {

enum State : int { kNone = 0, kHunting = 1, kRewardWaits = 2 };

// Sends the player's progress with today's bounties to the analytics. Needs constant 19, the daily limit.
void ReportCounts(const MsgData_sTongJiInfo& info, auto... pieces) {
    // The total is the row's val2 plus the bought runs: a val2 of 5 with 2 bought gives 7. Without
    // the row no report is sent.
    const LuaTable limit = ConfigDataMgr::Instance()->Consts().GetLuaTable(19);
    if (!limit) return;
    Report("TongjiTask", pieces..., ";  TotalCount:", limit.GetOr<std::int64_t>("val2") + info.buyCount,
           ";   finishCount:", info.finishCount);
}

}  // namespace

TongJiMgr::TongJiMgr() : info(std::make_shared<MsgData_sTongJiInfo>()) {}

void TongJiMgr::Init() {
    Hear<MsgData_sTongJiInfo>(GE_SC_TongJiInfo, &TongJiMgr::OnTongJiInfo);
    Hear<MsgData_sTongJiLvlRefreshResult>(GE_SC_TongJiLvlRefreshResult, &TongJiMgr::OnTongJiLvlRefreshResult);
    Hear<MsgData_sFinishTongJi>(GE_SC_FinishTongJi, &TongJiMgr::OnFinishTongJi);
    Hear<MsgData_sGetTongJiReward>(GE_SC_GetTongJiReward, &TongJiMgr::OnGetTongJiReward);
    Hear<MsgData_sGiveupTongJiResult>(GE_SC_GiveupTongJiResult, &TongJiMgr::OnGiveupTongJiResult);
    Hear<MsgData_sRefreshTongJiList>(GE_SC_RefreshTongJiList, &TongJiMgr::OnRefreshTongJiList);
    Hear<MsgData_sGetTongJiBoxResult>(GE_SC_GetTongJiBoxResult, &TongJiMgr::OnGetTongJiBoxResult);
    Hear<MsgData_sTongJiRefreshState>(GE_SC_TongJiRefreshState, &TongJiMgr::OnTongJiRefreshState);
    // This handler takes no record, so it is registered directly. Hear would drop the event if it
    // came without one.
    events_.On(GE_SC_AcceptTongJiResult, this, &TongJiMgr::OnAcceptTongJiResult);
}

// Scripts may fire such an event without its record. It is ignored then.
template <class Record, class F>
void TongJiMgr::Hear(GameEvent event, F handler) {
    events_.On(event, [hear = EventMgr::Of(this, handler)](GameEvent ge, EventArg arg) {
        if (arg && arg->Msg<Record>()) hear(ge, arg);
    });
}

// ---- queries

int TongJiMgr::GetCurLeftTime() const { return SecondsLeft(leftTime, std::nearbyint(NowTime.SecondsSince())); }

bool TongJiMgr::IsHaveBoxId(int boxId) const { return std::ranges::find(boxIds, boxId) != boxIds.end(); }

// ---- requests

void TongJiMgr::Send_CS_TongJiRefresh(int type, int autoBuy) {
    LogMgr::ConsoleLog("请求通缉");
    Ask<MsgData_cTongJiLvlRefresh>(type, autoBuy);
}
void TongJiMgr::Send_CS_AcceptTongJi(int id) {
    Ask<MsgData_cAcceptTongJi>(id);
    // Sent along with the request, so the counts are those from before the server's answer.
    ReportCounts(*info, "Tongji_Accept : accountId:", ";  ID:", id);
}
void TongJiMgr::Send_CS_GetTongJiReward(int id, int type) { Ask<MsgData_cGetTongJiReward>(id, type); }
void TongJiMgr::Send_CS_GiveUpTongJi(int id) { Ask<MsgData_cGiveupTongJi>(id); }
void TongJiMgr::Send_CS_GetTongJiBox(int level) {
    // OnGetTongJiBoxResult reads the box id from here, so it is stored before the request goes
    // out.
    curGetBoxId = level;
    Ask<MsgData_cGetTongJiBox>(level);
}
void TongJiMgr::Send_CS_RefreshState() { Ask<MsgData_cTongJiRefreshState>(); }

// ---- server messages

void TongJiMgr::Tell(int change) const {
    const auto record = info;  // keeps the record: a listener may replace `info`
    // A missing row is reported, but the listeners are still told.
    if (!ConfigDataMgr::Instance()->Task().GetTongjiConfig(record->id)) TellMissingRow("t_tongjitask", record->id);
    Fire(GE_CC_TongJiUpdate, [&](EventParameter& p) {
        p.msgParameter = record;
        p.intParameter = change;
        p.intParameter1 = record->id;
    });
    // Opening a box changes neither the bounty nor its state, so the quest tracker needs no
    // update.
    if (change == TongJiEnum::getBoxReward) return;
    constexpr std::int64_t kFreeADay = 5;
    Fire(GE_CC_OtherQuestIdChange, [&](EventParameter& p) {
        p.objParameter = std::make_shared<OtherTaskData>(OtherTaskType::TongJi, record->id, record->state);
        // 1 while runs are left today, otherwise 2. With 2 bought runs the limit is 7: a
        // finishCount of 6 gives 1, and 7 gives 2.
        p.intParameter = record->finishCount < record->buyCount + kFreeADay ? 1 : 2;
    });
}

void TongJiMgr::OnTongJiInfo(const std::shared_ptr<MsgData_sTongJiInfo>& record) {
    // The message's record is kept, not copied, so later handlers edit this same object.
    info = record;
    // NowTime and leftTime belong together: GetCurLeftTime counts the seconds since the one
    // against the other.
    NowTime = Moment::Now();
    leftTime = record->coolTime;
    boxIds.clear();
    // Rebuilds the ids from the record, skipping null entries and repeated ids.
    for (const auto& box : record->boxList)
        if (box && !IsHaveBoxId(box->boxId)) boxIds.push_back(box->boxId);
    Tell(TongJiEnum::info);
}

void TongJiMgr::OnTongJiLvlRefreshResult(const MsgData_sTongJiLvlRefreshResult& answer) {
    if (answer.result != 0) return;
    info->id = answer.id;
    info->Group = answer.Group;
    Tell(TongJiEnum::diffRefresh);
}

void TongJiMgr::OnAcceptTongJiResult() {
    // The event brings no result to check, so its arrival counts as acceptance.
    info->state = kHunting;
    Tell(TongJiEnum::accept);
}

void TongJiMgr::OnFinishTongJi(const MsgData_sFinishTongJi& done) {
    info->id = done.id;
    info->state = kRewardWaits;
    // Auto fight stops before Tell, so listeners already find it switched off.
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    Tell(TongJiEnum::noticeReward);
}

void TongJiMgr::OnGetTongJiReward(const MsgData_sGetTongJiReward& answer) {
    if (answer.result == 0) {
        info->state = kNone;
        Tell(TongJiEnum::getReward);
    }
    // Outside of the `if`, so a refused claim is reported too, with its result code.
    ReportCounts(*info, "Tongji_Finish : accountId:", ";  result:", answer.result, ";  ID:", answer.id);
}

void TongJiMgr::OnGiveupTongJiResult(const MsgData_sGiveupTongJiResult& answer) {
    if (answer.result != 0) return;
    // Just a running hunt is reset. A reward that is waiting (state 2) stays claimable after this
    // answer.
    if (info->state == kHunting) info->state = kNone;
    Tell(TongJiEnum::giveup);
}

void TongJiMgr::OnRefreshTongJiList(const MsgData_sRefreshTongJiList& list) {
    info->Group = list.Group;
    info->id = list.id;
    // Restarts the wait from now. Its length, leftTime, stays as it was.
    NowTime = Moment::Now();
    Tell(TongJiEnum::listRefresh);
}

void TongJiMgr::OnGetTongJiBoxResult(const MsgData_sGetTongJiBoxResult& answer) {
    if (answer.result != 0) return;
    auto box = std::make_shared<MsgData_sScoreBoxVO>();
    box->boxId = curGetBoxId;
    info->boxList.push_back(std::move(box));
    ++info->count;
    if (!IsHaveBoxId(curGetBoxId)) boxIds.push_back(curGetBoxId);
    Tell(TongJiEnum::getBoxReward);
}

void TongJiMgr::OnTongJiRefreshState(const MsgData_sTongJiRefreshState& answer) {
    if (answer.result != 0) return;
    // The wait is held twice, in the record and in leftTime, so both are cleared.
    info->coolTime = leftTime = 0;
    NowTime = Moment::Now();
    Tell(TongJiEnum::timeReset);
    UITips::ShowTips(LocalizeDocument::GetDoc(1801));
}
