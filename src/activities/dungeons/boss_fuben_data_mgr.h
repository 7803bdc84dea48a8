#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The dungeons of the personal bosses.
class BossFuBenDataMgr : public engine::Object {
public:
    void ResisterMsg() { NOT_BUILT(); }
};
