#pragma once
#include "engine/object.h"

// Decides for an actor by a tree of behaviour.
class ActorAgent : public engine::Component {};
