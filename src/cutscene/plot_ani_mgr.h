#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"

// Starts the cutscenes.
class PlotAniMgr : public engine::Single<PlotAniMgr> {
public:
    void RegisterGameEventListener() { NOT_BUILT(); }
    // The scene in place of the talk in which a quest is handed in, once for each role.
    bool IsHaveTaskSubmitAnimation(int /*taskId*/) {
        NOT_BUILT();
        return false;
    }
    void ChechSubmitTaskPlayAni(int /*taskId*/) { NOT_BUILT(); }
};
