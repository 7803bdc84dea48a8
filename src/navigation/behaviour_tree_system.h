#pragma once
#include "engine/object.h"

// Runs the behaviour trees of fighters that play on their own.
class VRN_BehaviourTreeSystem : public engine::Component {};
