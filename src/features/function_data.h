#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// Which functions of the game the local player has unlocked.
class FunctionData : public engine::Object {
public:
    void UnregisterNetMsg() { NOT_BUILT(); }
    void RegisterNetMsg() { NOT_BUILT(); }
};
