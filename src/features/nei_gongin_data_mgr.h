#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The local player's inner power.
class NeiGonginDataMgr : public engine::Object {
public:
    static NeiGonginDataMgr* Instance();  // the one of PlayerData
    int Power = 0;
    void ResisterMsg() { NOT_BUILT(); }
};
