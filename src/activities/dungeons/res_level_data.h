#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The resource dungeons.
class ResLevelData : public engine::Object {
public:
    void RegisterNetMsg() { NOT_BUILT(); }
};
