#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/shared.h"
#include "engine/services/math.h"

// Records of the points and zones of a map. Angles are Euler angles in degrees.

struct VRN_SpawnPlayer : engine::Shared {
    VRN_SpawnPlayer() = default;
    VRN_SpawnPlayer(engine::Vec3 pos, engine::Vec3 angle) : pos(pos), angle(angle) {}
    engine::Vec3 pos{};
    engine::Vec3 angle{};
};
using SpawnPlaces = std::array<std::shared_ptr<VRN_SpawnPlayer>, 3>;

struct VRN_SpawnMonster : engine::Shared {
    int mapID = 0;
    int resID = 0;
    engine::Vec3 pos{};
    engine::Vec3 angle{};
    int waveSequence = 0;
    bool bIsPatrol = false;
    std::vector<engine::Vec3> patrolPathList;
    std::string strAssertPath;
    bool enable = false;
    std::string strEnterAction;
};

struct OneZoneData : engine::Shared {
    int zoneID = 0;
    int doorID = 0;
    // The corners with the lowest and the highest x and z. The zone includes its borders and any height.
    engine::Vec3 startPos{};
    engine::Vec3 endPos{};
};

struct MapZoneDesc : engine::Shared {
    int mapID = 0;
    std::vector<std::shared_ptr<OneZoneData>> zoneList;  // where zones overlap, the first one counts
};

struct WaveTriggerDesc : engine::Shared {
    int mapID = 0;
    int zoneID = 0;
    int waveSeq = 0;
    float turbulenceTime = 0;
    int trigType = 0;
    int loopType = 0;
    int loopMonsterID = 0;
    float loopMonsterIntervalTime = 0;
    float loopTimeRange = 0;
    float arg1 = 0, arg2 = 0, arg3 = 0, arg4 = 0, arg5 = 0, arg6 = 0;
};
