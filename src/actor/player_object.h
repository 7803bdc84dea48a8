/*
 * Adds to `CEntity` a request for a state change that answers false.
 */
#pragma once
#include "actor/entity.h"
#include "engine/log.h"
#include "world/state_parameter.h"

// The local player's actor.
class CPlayerObject : public CEntity {
public:
    bool RequestChangeState(const StateParameter&) {
        NOT_BUILT();
        return false;
    }
};
