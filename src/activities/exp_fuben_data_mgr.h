#pragma once
#include <cstdint>

#include "engine/single.h"

struct WaterDungeonInfo {
    int wave = 0;
    std::int8_t time = 0;
    int buyCount = 0;
    int sweepCount = 0;
};

// The water dungeon.
class ExpFuBenDataMgr : public engine::Single<ExpFuBenDataMgr> {
public:
    WaterDungeonInfo Info;  // as the server last told it
};
