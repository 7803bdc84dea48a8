/*
 * Holds one 64-bit number, Power, which is 0 until it is set.
 */
#pragma once
#include <cstdint>

#include "engine/log.h"
#include "engine/ref.h"

// The local player's fashions.
class FashionData : public engine::Object {
public:
    std::int64_t Power = 0;
    void RegisterNetMsg() { NOT_BUILT(); }
};
