#pragma once
#include "engine/log.h"
#include "engine/single.h"

// Starts the cutscenes.
class PlotAniMgr : public engine::Single<PlotAniMgr> {
public:
    void RegisterGameEventListener() { NOT_BUILT(); }
};
