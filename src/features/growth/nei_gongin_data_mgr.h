#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The local player's inner power.
class NeiGonginDataMgr : public engine::Object {
public:
    static NeiGonginDataMgr* Instance();  // the one of PlayerData
    int Power = 0;
    void ResisterMsg() { NOT_BUILT(); }
};
