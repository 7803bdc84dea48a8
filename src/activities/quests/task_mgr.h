#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"
#include "engine/services/math.h"

// The player's quests, and the automatic run to their targets.
class TaskMgr : public engine::Single<TaskMgr> {
public:
    bool bRunAndTasking = false;  // an automatic run is under way
    int RunTaskType = 0;          // what the run is for; 0: none
    // The furthest of the quests that the NPC has for the player; 0: none, 2: one is finished.
    int CheckNpcWithTaskState(int /*npcId*/) {
        NOT_BUILT();
        return 0;
    }
    int goMapId = 0;  // where it leads
    engine::Vec3 goPos{0};
    int GetCurTargetMonsterId() const {
        NOT_BUILT();
        return 0;
    }
    static int GetCurTaskMainID() {  // 0: none
        NOT_BUILT();
        return 0;
    }
    static void PlayCollectAnimation() { NOT_BUILT(); }
};
