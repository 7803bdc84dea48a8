#pragma once
#include "navigation/agents/actor_agent.h"

// Fights for player actors in the arena, and for summoned actors whose cell sets `followMe`.
class PlayerAgent : public ActorAgent {
    Status Move() override { return AutoMove(); }
};
