#pragma once
#include "engine/log.h"
#include "engine/single.h"

// Brings the server's moves to the movers of the actors.
class VRN_MoveMsgHub : public engine::Single<VRN_MoveMsgHub> {
public:
    void Init() {
        // Runs at each entry into the login scene: listeners are added once.
        NOT_BUILT();
    }
};
