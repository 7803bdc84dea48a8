#pragma once
#include <cstdint>

#include "engine/log.h"
#include "engine/ref.h"

// The local player's guild.
class GuildData : public engine::Object {
public:
    bool IsInGuild(std::int64_t /*roleID*/) {
        NOT_BUILT();
        return false;
    }
    void RegisterNetMsg() { NOT_BUILT(); }
};
