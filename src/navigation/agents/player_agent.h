#pragma once
#include "navigation/agents/actor_agent.h"

// Fights for player actors in the arena.
class PlayerAgent : public ActorAgent {
    Status Move() override { return AutoMove(); }
};
