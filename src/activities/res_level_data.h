/*
 * Gives the resource dungeons an engine object with one member function, RegisterNetMsg.
 */
#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The resource dungeons.
class ResLevelData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
