#pragma once
#include "engine/log.h"
#include "engine/single.h"

// What the server told about another player.
class OtherPlayerData : public engine::Single<OtherPlayerData> {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
