#pragma once
#include <cstdint>

#include "engine/objects/single.h"

// The local player's magic weapon.
class ShenBingMgr : public engine::Single<ShenBingMgr> {
public:
    std::int64_t Power = 0;

    // 0 when there is none.
    static int GetShenBingModelId(int id);
    static int GetShenBingSkinModelID(int id);
};
