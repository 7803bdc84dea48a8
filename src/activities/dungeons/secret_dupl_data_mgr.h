#pragma once
#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The secret dungeon.
class SecretDuplDataMgr : public engine::Object {
public:
    static SecretDuplDataMgr* Instance();  // the one of PlayerData
    int counts = 0;                        // how often the player may still enter
    int EnterTeamID = 0;                   // the dungeon that the team was asked to start
    void ResisterMsg() { NOT_BUILT(); }
};
