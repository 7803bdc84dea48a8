#pragma once
#include <cstdint>

#include "engine/objects/single.h"

// The local player's titles and official rank.
class TitleMgr : public engine::Single<TitleMgr> {
public:
    std::int64_t Power = 0;
};
