#pragma once

// The ids of game events. `GE_SC_…` events usually pass on a server message, and `GE_CC_…` events report a change
// inside the client. `GE_CS_…` events stand for requests to the server; most are unused, because models send their
// requests directly. Scripts may also fire ids that aren't listed here.
enum GameEvent : int {
#define E(name) name,
#include "core/game_event.def"
#undef E
};
