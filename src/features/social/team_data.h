#pragma once
#include <cstdint>

#include "engine/objects/ref.h"
#include "engine/services/log.h"

// The local player's team.
class TeamData : public engine::Object {
public:
    int TargetID = 0;  // what the team is for, and whom it admits
    int PowerLimit = 0;
    int GloryLevelLimit = 0;

    void RegisterNetMsg() { NOT_BUILT(); }
    bool IsInTeam(std::int64_t /*roleID*/) {
        NOT_BUILT();
        return false;
    }
    void SendTeamInfoRequest(std::int64_t id);  // 0: the player's own
    void SendEnterTeamDungeonRequest(int prepare, int type);
};
