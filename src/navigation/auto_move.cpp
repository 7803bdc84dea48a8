#include "navigation/auto_move.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_IMove::SetAgentEnable(bool enable) { NOT_BUILT(); }

auto VRN_IMove::GetNavigationAgent() -> engine::NavAgent* {
    NOT_BUILT();
    return {};
}
