#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The dungeons of the personal bosses.
class BossFuBenDataMgr : public engine::Object {
public:
    void ResisterMsg() { NOT_BUILT(); }
};
