#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The secret dungeon.
class SecretDuplDataMgr : public engine::Object {
public:
    static SecretDuplDataMgr* Instance();  // the one of PlayerData
    int counts = 0;                        // how often the player may still enter
    int EnterTeamID = 0;                   // the dungeon that the team was asked to start
    void ResisterMsg() { NOT_BUILT(); }
};
