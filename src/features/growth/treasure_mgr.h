#pragma once
#include <cstdint>

#include "engine/objects/single.h"

// The local player's treasures.
class TreasureMgr : public engine::Single<TreasureMgr> {
public:
    std::int64_t Power = 0;
};
