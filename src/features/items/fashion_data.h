#pragma once
#include <cstdint>

#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The local player's fashions.
class FashionData : public engine::Object {
public:
    std::int64_t Power = 0;
    void RegisterNetMsg() { NOT_BUILT(); }
};
