#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The treasure dungeons.
class TreasureFuBenDataMgr : public engine::Object {
public:
    void ResisterMsg() { NOT_BUILT(); }
};
