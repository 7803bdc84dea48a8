/*
 * Gives each walk to the object's navigation agent, which does the moving, and announces its
 * beginning. Init has to come first, as it provides the agent.
 */
#include "navigation/movers/player_auto_move.h"

#include <limits>

#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/nav_agent.h"
#include "engine/services/log.h"

PlayerAutoMove* PlayerAutoMove::Of(engine::SceneObject& object) { return object.GetOrAdd<PlayerAutoMove>(); }

void PlayerAutoMove::Init() {
    m_agent = object()->GetOrAdd<engine::NavAgent>();
    m_agent->speed = 6;
    // With practically unlimited acceleration the agent reaches its speed at once, until
    // SetMoveSpeed sets a lower value.
    m_agent->acceleration = std::numeric_limits<float>::max();
}

void PlayerAutoMove::SetMoveSpeed(float speed) {
    if (!m_agent || !m_agent->enabled()) return;
    m_agent->speed = speed;
    m_agent->acceleration = 100;
}

void PlayerAutoMove::MovePos(engine::Vec3 pos) {
    if (!m_agent) return engine::LogError("there is no navigation agent on " + object()->name);
    m_agent->SetEnabled(true);
    // An inactive object gets neither a destination nor an event.
    if (!object()->Active()) return;
    m_agent->SetDestination(pos);
    Fire(GE_PLAYER_MOVE_BEGIN, [&](EventParameter& p) { p.goParameter = object(); });
}
