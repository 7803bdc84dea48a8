#pragma once

// The ids of game events. `GE_SC_…` events pass on a server message, `GE_CS_…` events ask a model to send a
// request to the server, and `GE_CC_…` events report a change inside the client. Scripts may also fire ids that
// aren't listed here.
enum GameEvent : int {
#define E(name) name,
#include "core/game_event.def"
#undef E
};
