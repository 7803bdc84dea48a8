#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The gems in the local player's equipment.
class StoneData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
