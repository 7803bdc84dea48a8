#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The level dungeons.
class LevelFuBenDataMgr : public engine::Object {
public:
    void ResisterMsg() { NOT_BUILT(); }
};
