#pragma once
#include <string>

#include "engine/objects/single.h"
#include "engine/services/log.h"

// Tells the service that tracks installations who registers and logs in. Does nothing while it is off.
class VRN_Tracking : public engine::Single<VRN_Tracking> {
public:
    bool isTrack = false;
    void Register(const std::string& /*account*/) {
        if (isTrack) NOT_BUILT();
    }
    void Login(const std::string& /*account*/) {
        if (isTrack) NOT_BUILT();
    }
};
