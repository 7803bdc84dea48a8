#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The local player's friends and enemies.
class FriendData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
