/*
 * Stores the server's messages about the treasure dungeon and walks the player to a monster of the
 * current map. The message handlers only fill fields, while `MoveToMonster` looks positions up in
 * the map's entity list and remembers them until the map changes.
 */
#include "activities/dungeons/treasure_fuben_data_mgr.h"

#include "activities/quests/task_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "messages/dungeons.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"

TreasureFuBenDataMgr::TreasureFuBenDataMgr() {
    using T = TreasureFuBenDataMgr;
    events_.On(GE_EnterTreasureDupl, this, &T::OnEnterTreasureDupl);
    events_.On(GE_TreasureTodayAddedTimer, this, &T::OnTreasureTodayAddedTimer);
    events_.On(GE_TreasureRemainTime, this, &T::OnTreasureRemainTime);
    events_.On(GE_TreasureUpdateBoss, this, &T::OnTreasureUpdateBoss);
}

void TreasureFuBenDataMgr::OnEnterTreasureDupl(const MsgData_sEnterTreasureDupl& answer) { EnterId = answer.id; }
void TreasureFuBenDataMgr::OnTreasureTodayAddedTimer(const MsgData_sTreasureTodayAddedTimer& added) {
    addedTimer = added.addedTimer;
}
void TreasureFuBenDataMgr::OnTreasureRemainTime(const MsgData_sTreasureRemainTime& remain) {
    remainTime = remain.remainTime;
}

void TreasureFuBenDataMgr::OnTreasureUpdateBoss(const MsgData_sTreasureUpdateBoss& update) {
    // Only the first entry counts. Without one, the boss keeps its earlier state and countdown.
    if (update.items.empty() || !update.items.front()) return;
    const MsgData_sTreasurebossList& boss = *update.items.front();
    BossInfo->bossState = boss.bossState;
    BossInfo->id = boss.id;
    // The setter also restarts `date`, from which `GetRemainTime` counts down.
    BossInfo->SetRemainTimer(boss.remainTimer);
}

void TreasureFuBenDataMgr::MoveToMonster(int monsterID) {
    const int map = MapMgr::Instance()->EnterMapId;
    // Positions hold for one map only, so the first call on another map drops them before the
    // lookup.
    if (std::exchange(positionsOf_, map) != map) monsterPostion.clear();
    if (!monsterPostion.contains(monsterID)) {
        const SceneEntitySetList* entities = MapEntities(map);
        if (!entities) return;
        // If several entities share the id, the last one in the list gives the position.
        for (const auto& group : *entities)
            if (group->type == ECT_MONSTER)
                for (const auto& monster : group->entityList)
                    if (monster->configID == monsterID) monsterPostion[monsterID] = monster->position;
        // A failed search stores nothing, so the next call searches again.
        if (!monsterPostion.contains(monsterID)) return LogMgr::Log("没有找到怪物id坐标: {0}", monsterID);
    }
    TaskMgr::Instance()->MoveToPos(monsterPostion[monsterID], 0);
}
