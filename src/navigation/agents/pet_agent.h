#pragma once
#include "navigation/agents/actor_agent.h"

// Stays near the local player and fights beside it.
class VRN_PetAgent : public ActorAgent {
    Status Move() override;
    bool Fights() const override;
};
