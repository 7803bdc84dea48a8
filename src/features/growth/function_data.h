#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// Which functions of the game the local player has unlocked.
class FunctionData : public engine::Object {
public:
    void UnregisterNetMsg() { NOT_BUILT(); }
    void RegisterNetMsg() { NOT_BUILT(); }
};
