#pragma once
#include "engine/objects/object.h"

// Runs the behaviour trees of fighters that play on their own.
class VRN_BehaviourTreeSystem : public engine::Component {};
