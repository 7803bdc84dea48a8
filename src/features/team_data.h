#pragma once
#include "engine/log.h"

// The player's team.
class TeamData {
public:
    int TargetID = 0;  // what the team is for, and whom it admits
    int PowerLimit = 0;
    int GloryLevelLimit = 0;

    void SendEnterTeamDungeonRequest(int /*prepare*/, int /*type*/) { NOT_BUILT(); }
};
