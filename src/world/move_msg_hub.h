#pragma once
#include "engine/log.h"
#include "engine/single.h"

// Brings the server's moves to the movers of the actors.
class VRN_MoveMsgHub : public engine::Single<VRN_MoveMsgHub> {
public:
    static inline bool bFly = false;  // a teleport request waits for its answer: no further one goes out

    void Init() {
        // Runs at each entry into the login scene: listeners are added once.
        NOT_BUILT();
    }
};
