#pragma once
#include "engine/log.h"
#include "engine/math.h"
#include "engine/single.h"

// The current map's walk grid.
class VRN_SceneDataMgr : public engine::Single<VRN_SceneDataMgr> {
public:
    bool IsBlocked(engine::Vec3) {
        NOT_BUILT();
        return false;
    }
    // How far one can walk along the line; its start while no grid is loaded.
    engine::Vec3 LineSegementDection(engine::Vec3 startPos, engine::Vec3 /*endPos*/, bool /*useSlide*/, bool& isSlide) {
        NOT_BUILT();
        isSlide = false;
        return startPos;
    }
};
