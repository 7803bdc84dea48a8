#include "activities/dungeons/fuben_time_down.h"

#include "activities/dungeons/fuben_msg_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "world/actor_msg_mgr.h"

void FubenTimeDown::OnBegin() {
    CountDown();
    CallEvery<&FubenTimeDown::RefreshTimeDataUpdate>(0, 1);
    events_.On(GE_FuBen_enter, this, &FubenTimeDown::OnNextFight);
    events_.On(GE_FRIST_UI_LOADED, this, &FubenTimeDown::OnMapReady);
}

void FubenTimeDown::CountDown() {
    delTime = 3;
    if (std::exchange(FubenMsgMgr::bLoadFirstUI, false)) CallEvery<&FubenTimeDown::LoadMonsterLate>(0, 1);
}

// The next dungeon uses the same scene. Its monsters may arrive before the countdown begins, but have to wait for
// it.
void FubenTimeDown::OnNextFight() {
    if (MapMgr::Instance()->IsLoading) bStart = false;
}

void FubenTimeDown::OnMapReady() {
    if (!FubenMsgMgr::bLoadFirstUI) return;
    CancelCalls<&FubenTimeDown::LoadMonsterLate>();
    CountDown();
}

void FubenTimeDown::LoadMonsterLate() {
    if (delTime < 0) return CancelCalls<&FubenTimeDown::LoadMonsterLate>();
    const engine::Ref<FubenTimeDown> self = this;
    Fire(GE_CC_DungeonStartTimeDown, delTime);
    if (self) --delTime;
}

void FubenTimeDown::RefreshTimeDataUpdate() { Fire(GE_CC_HunLingXianYuTimeSecondUpdate, EventParameter::Get()); }

// Hidden before the end of the countdown, or when there was none, it starts auto-fight. When the player leaves,
// the next map is already being loaded.
void FubenTimeDown::OnDeactivate() {
    if (delTime > 0 && !MapMgr::Instance()->IsLoading) CoreEntry::gAutoAIMgr()->StartByItself();
}

void FubenTimeDown::LoadModel(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster) {
    CoreEntry::gSceneObjMgr()->CreateMonster(monster);
}
