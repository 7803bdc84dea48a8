#pragma once

// The ids of game events. `GE_SC_` re-posts a server message, `GE_CS_` asks a model for a request to the server,
// `GE_CC_` tells of a change inside the client. The bus takes any int: scripts may use ids of their own.
enum GameEvent : int {
#define E(name) name,
#include "core/game_event.def"
#undef E
};
