#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The local player's friends and enemies.
class FriendData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
