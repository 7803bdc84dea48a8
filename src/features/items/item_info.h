#pragma once
#include <cstdint>

#include "engine/objects/value.h"

// One item of the player.
struct ItemInfo : engine::Shared {
    std::int64_t UID = 0;
};
