#pragma once
#include "engine/objects/single.h"
#include "engine/services/log.h"

// The limits between which the player moves the camera.
class FreeCameraMgr : public engine::Single<FreeCameraMgr> {
public:
    void Init() { NOT_BUILT(); }
};
