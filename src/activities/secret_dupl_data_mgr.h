#pragma once
#include "engine/single.h"

// The secret dungeon.
class SecretDuplDataMgr : public engine::Single<SecretDuplDataMgr> {
public:
    int counts = 0;       // how often the player may still enter
    int EnterTeamID = 0;  // the dungeon that the team was asked to start
};
