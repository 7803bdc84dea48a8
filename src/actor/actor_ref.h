#pragma once
#include "engine/objects/ref.h"

class CActorObject;

// Refers to an actor. Becomes null when the actor leaves the scene.
using ActorRef = engine::Ref<CActorObject>;
