#pragma once
#include "engine/services/math.h"

class VRN_COtherPlayer;
struct MsgData_sResArenaMemVo;

// Creates the local player's opponent from the server's record. Returns null when there is no model for it.
VRN_COtherPlayer* LoadArenaOpponent(const MsgData_sResArenaMemVo& fighter, engine::Vec2 place);
