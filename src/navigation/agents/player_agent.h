#pragma once
#include "navigation/agents/actor_agent.h"

// Fights for a player's actor: in the arena, and for the summoned.
class PlayerAgent : public ActorAgent {
    Status Move() override { return AutoMove(); }
};
