#pragma once
#include "engine/objects/object.h"

// Does nothing: the agents run their own trees. Exists because scripts can reach it through the hub.
class VRN_BehaviourTreeSystem : public engine::Component {};
