#include "activities/dungeons/fuben_time_down.h"

#include "activities/dungeons/fuben_msg_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "world/actor_loader.h"

void FubenTimeDown::OnBegin() {
    delTime = 3;
    if (std::exchange(FubenMsgMgr::bLoadFirstUI, false)) CallEvery<&FubenTimeDown::LoadMonsterLate>(0, 1);
    CallEvery<&FubenTimeDown::RefreshTimeDataUpdate>(0, 1);
}

void FubenTimeDown::LoadMonsterLate() {
    if (delTime < 0) return CancelCalls<&FubenTimeDown::LoadMonsterLate>();
    const engine::Ref<FubenTimeDown> self = this;
    Fire(GE_CC_DungeonStartTimeDown, delTime);
    if (self) --delTime;
}

void FubenTimeDown::RefreshTimeDataUpdate() { Fire(GE_CC_HunLingXianYuTimeSecondUpdate, EventParameter::Get()); }

// Deactivated before the end of the countdown, or when there was none, it starts auto-fight.
void FubenTimeDown::OnDeactivate() {
    if (delTime > 0) CoreEntry::gAutoAIMgr()->StartByItself();
}

void FubenTimeDown::LoadModel(const MsgData_sSceneObjectEnterMonster& monster) {
    CoreEntry::gSceneLoader()->LoadMonster(monster);
}
