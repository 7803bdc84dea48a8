#pragma once
#include "engine/services/math.h"

class VRN_COtherPlayer;
struct MsgData_sResArenaMemVo;

// The local player's opponent, made from what the server tells of him. Null when no model can be found.
VRN_COtherPlayer* LoadArenaOpponent(const MsgData_sResArenaMemVo& fighter, engine::Vec2 place);
