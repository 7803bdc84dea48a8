/*
 * Holds a power value for the mounts, zero until other code sets it.
 */
#pragma once
#include <cstdint>

#include "engine/log.h"
#include "engine/ref.h"

// The local player's mounts.
class RideData : public engine::Object {
public:
    std::int64_t Power = 0;
    void RegisterNetMsg() { NOT_BUILT(); }
};
