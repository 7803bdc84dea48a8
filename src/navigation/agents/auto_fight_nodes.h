#pragma once
#include "navigation/agents/behavior_nodes.h"

// The two branches of auto-fight, which run at the same time.
BehaviorNode NewPotionBranch();  // watches the health and drinks, buying first when the player allows it
BehaviorNode NewFightBranch();   // finds an enemy, walks there and casts until it is gone
