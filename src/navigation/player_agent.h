/*
 * Makes a distinct type that adds nothing to `ActorAgent`.
 */
#pragma once
#include "navigation/actor_agent.h"

class PlayerAgent : public ActorAgent {};
