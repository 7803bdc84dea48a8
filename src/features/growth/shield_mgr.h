#pragma once
#include <cstdint>

#include "engine/objects/single.h"

// The local player's cloak.
class ShieldMgr : public engine::Single<ShieldMgr> {
public:
    std::int64_t Power = 0;
};
