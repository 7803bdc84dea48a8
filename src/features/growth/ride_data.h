#pragma once
#include <cstdint>

#include "engine/objects/ref.h"
#include "engine/services/log.h"
#include "engine/services/math.h"

// The local player's mounts.
class RideData : public engine::Object {
public:
    std::int64_t Power = 0;
    int RideID = 0;     // the mount that is shown
    int RideState = 0;  // 1: the player sits on it
    // Is the way there long enough to mount for?
    bool CheckMountDistance(int /*map*/, engine::Vec3 /*position*/) {
        NOT_BUILT();
        return false;
    }
    void SendChangeRideStateRequest(int /*state*/) { NOT_BUILT(); }
    void RegisterNetMsg() { NOT_BUILT(); }
};
