#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The local player's magic keys.
class MagicKeyDataMgr : public engine::Object {
public:
    int Power = 0;
    void ResisterMsg() { NOT_BUILT(); }
};
