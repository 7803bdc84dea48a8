#pragma once
#include <cstdint>

#include "engine/objects/ref.h"
#include "engine/services/log.h"

struct WaterDungeonInfo {
    int wave = 0;
    std::int8_t time = 0;
    int buyCount = 0;
    int sweepCount = 0;
};

// The water dungeon, which gives experience.
class ExpFuBenDataMgr : public engine::Object {
public:
    static ExpFuBenDataMgr* Instance();  // the one of PlayerData
    WaterDungeonInfo Info;               // as the server last told it
    void ResisterMsg() { NOT_BUILT(); }
};
