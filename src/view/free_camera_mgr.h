#pragma once
#include "engine/log.h"
#include "engine/single.h"

// The limits between which the player moves the camera.
class FreeCameraMgr : public engine::Single<FreeCameraMgr> {
public:
    void Init() { NOT_BUILT(); }
};
