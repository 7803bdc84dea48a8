#include "navigation/movers/auto_move.h"

#include "engine/physics/nav_agent.h"

void VRN_IMove::SetAgentEnable(bool enable) {
    if (m_agent) m_agent->SetEnabled(enable);
}
engine::NavAgent* VRN_IMove::GetNavigationAgent() { return m_agent.Get(); }
