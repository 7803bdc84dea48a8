#pragma once
#include <cstdint>

#include "engine/single.h"

// The local player's magic weapon.
class ShenBingMgr : public engine::Single<ShenBingMgr> {
public:
    std::int64_t Power = 0;
};
