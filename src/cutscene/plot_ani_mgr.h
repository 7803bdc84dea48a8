#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"

// Starts the cutscenes.
class PlotAniMgr : public engine::Single<PlotAniMgr> {
public:
    void RegisterGameEventListener() { NOT_BUILT(); }
};
