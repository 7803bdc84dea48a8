#pragma once
#include <cstdint>

#include "engine/log.h"
#include "engine/single.h"

// The local player's data, by feature.
class PlayerData : public engine::Single<PlayerData> {
public:
    std::int64_t RoleID = 0;  // 0 until the server has told

    void RegisterNetMsg() { NOT_BUILT(); }
};
