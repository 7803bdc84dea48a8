#pragma once
#include <cstdint>

#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The local player's guild.
class GuildData : public engine::Object {
public:
    static GuildData* Instance();  // the one of PlayerData
    std::int64_t GuildID = 0;
    bool IsInGuild(std::int64_t /*roleID*/) {
        NOT_BUILT();
        return false;
    }
    void RegisterNetMsg() { NOT_BUILT(); }
};
