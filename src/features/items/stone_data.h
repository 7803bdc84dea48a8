#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The gems in the local player's equipment.
class StoneData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
