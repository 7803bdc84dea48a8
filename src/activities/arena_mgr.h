/*
 * Declares a singleton through which callers send the arena's two requests.
 */
#pragma once
#include "engine/log.h"
#include "engine/single.h"

// The arena.
class ArenaMgr : public engine::Single<ArenaMgr> {
public:
    void ResigtNetMsg() { NOT_BUILT(); }
    void SendReqArenaInfo();
    void SendReqArenaList(int type);
};
