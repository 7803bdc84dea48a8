/*
 * Records the stages of the dominate route, their ratings and the entries used. A data message
 * brings the full list and the total; an update changes one stage, after which the total is
 * counted again. A challenge answer sets EnterId, and the end of the fight is credited to that
 * stage, so the two must arrive in this order.
 */
#include "activities/dungeons/level_fuben_data_mgr.h"

#include "core/game_event.h"
#include "features/model.h"
#include "messages/dungeons.h"
#include "messages/resource_dungeons.h"

LevelFuBenDataMgr::LevelFuBenDataMgr() {
    events_.On(GE_SC_DominateRouteData, this, &LevelFuBenDataMgr::OnDominateRouteData);
    events_.On(GE_SC_DominateRouteUpDate, this, &LevelFuBenDataMgr::OnDominateRouteUpDate);
    events_.On(GE_SC_BackDominateRouteChallenge, this, &LevelFuBenDataMgr::OnBackDominateRouteChallenge);
    events_.On(GE_SC_BackDominateRouteEnd, this, &LevelFuBenDataMgr::OnBackDominateRouteEnd);
}

void LevelFuBenDataMgr::ResisterMsg() { leftovers_.Watch(mStage); }

std::shared_ptr<Stagevo> LevelFuBenDataMgr::GetStagevo(int id) {
    // The lookup inserts a null pointer for a missing id, which is filled at once, so the result
    // isn't null.
    std::shared_ptr<Stagevo>& stage = mStage[id];
    if (!stage) {
        stage = std::make_shared<Stagevo>();
        stage->ID = id;
    }
    return stage;
}

void LevelFuBenDataMgr::UpdateStagevo(const MsgData_sStagevo& item) {
    auto stage = std::make_shared<Stagevo>();
    CopySame(item, *stage);
    mStage[item.ID] = std::move(stage);
}

void LevelFuBenDataMgr::OnDominateRouteData(const MsgData_sDominateRouteData& data) {
    leftovers_.Drop(mStage);
    enterNum = data.enterNum;
    for (const auto& item : data.items)
        if (item) UpdateStagevo(*item);
}

void LevelFuBenDataMgr::OnDominateRouteUpDate(const MsgData_sDominateRouteUpDate& update) {
    Stagevo& stage = *GetStagevo(update.id);
    stage.Num = update.num;
    stage.State = update.state;
    stage.TimeNum = update.time;
    stage.RewardType = update.rewardType;
    // The update carries the stage's new count, not a difference, so the total is summed afresh:
    // with stages at 2 and 1, an update of the first to 3 gives 4.
    enterNum = 0;
    for (const auto& [id, each] : mStage)
        if (each) AddTo(enterNum, each->Num);
}

void LevelFuBenDataMgr::OnBackDominateRouteChallenge(const MsgData_sBackDominateRouteChallenge& answer) {
    EnterId = answer.id;
}

// A stored 3 survives a level of 0, but a later win at level 2 replaces it.
void LevelFuBenDataMgr::OnBackDominateRouteEnd(const MsgData_sBackDominateRouteEnd& end) {
    // A lost fight has no rating, and must not lock the next stage again.
    if (int& rating = GetStagevo(EnterId)->Evaluate; end.level >= 1 || rating < 1) rating = end.level;
}
