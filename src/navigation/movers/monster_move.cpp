/*
 * Moves monsters in two ways and announces the beginning and end of their walks. The first mover
 * leaves the steps to the navigation agent, and its tick only watches for death, arrival or a
 * standstill. The second asks the agent for the corners of a path and then places the monster
 * itself, by the time since the last corner. Both ignore orders until the game has started.
 */
#include "navigation/movers/monster_move.h"

#include <algorithm>
#include <cmath>

#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/physics/nav_agent.h"

using engine::Vec3;

namespace {

constexpr float kArrived = 0.01f;

void Tell(GameEvent ge, engine::SceneObject* who) {
    Fire(ge, [&](EventParameter& p) { p.goParameter = who; });
}

}  // namespace

// ---- moved by the navigation agent

void VRN_MonsterMove::OnWake() {
    m_agent = object()->GetOrAdd<engine::NavAgent>();
    m_agent->speed = 6;
    m_agent->acceleration = 20;
}

void VRN_MonsterMove::Init() {
    OnWake();
    m_agent->SetEnabled(false);
    m_isRuning = false;
    fRemainPath = 0;
    m_ActorBase = Get<CActorObject>();
    if (m_ActorBase) m_agent->speed = m_ActorBase->m_BaseAttr->Speed();
}

bool VRN_MonsterMove::CanArrived(Vec3 pos) {
    // Without an enabled agent there is nothing to ask, and each place counts as reachable.
    return !m_agent || !m_agent->enabled() || !m_agent->StraightRay(pos);
}

void VRN_MonsterMove::MovePos(Vec3 pos) {
    if (!CoreEntry::flags.GameStart || !m_agent) return;
    m_agent->SetEnabled(true);
    if (object()->Active()) m_agent->SetDestination(pos);
    m_dstPos = pos;
    // OnTick doesn't judge the walk until BeginRun sets this again about 0.01 seconds later, so a
    // remaining distance read right after the order can't end it.
    m_isRuning = false;
    Tell(GE_ACTOR_MOVE_BEGIN, object());
    RestartCall<&VRN_MonsterMove::BeginRun>(0.01);
}

void VRN_MonsterMove::BeginRun() {
    CancelCalls<&VRN_MonsterMove::BeginRun>();
    m_isRuning = true;
}

void VRN_MonsterMove::OnTick() {
    if (!m_agent) return;
    if (m_ActorBase && m_ActorBase->IsDeath()) return Stop(true);
    if (!m_agent->enabled() || m_agent->status() != engine::NavStatus::Complete || !m_isRuning) return;
    if (engine::Clock::Delta() <= 0) return;  // a pause of the game: the monster isn't stuck
    const float left = m_agent->remainingDistance();
    if (std::abs(left - fRemainPath) < 0.0001f) {  // the monster is stuck: step to the side
        const Vec3 at = node()->position();
        m_agent->SetDestination(at + engine::FromEuler({0, 90, 0}) * engine::Normalized(m_dstPos - at) * 0.5f);
    }
    if (m_agent->remainingDistance() <= kArrived) Stop(true);
    // Stop turns the agent off on arrival. Only a walk that goes on leaves its distance for the
    // next frame's comparison.
    if (m_agent->enabled()) fRemainPath = m_agent->remainingDistance();
}

void VRN_MonsterMove::Stop(bool isSendEvent) {
    m_isRuning = false;
    SetAgentEnable(false);
    if (isSendEvent) Tell(GE_ACTOR_MOVE_END, object());
}

void VRN_MonsterMove::SetSpeed(float speed) {
    if (m_agent) m_agent->speed = speed;
}
float VRN_MonsterMove::GetSpeed() { return m_agent ? m_agent->speed : 0; }

// ---- moved from corner to corner

void VRN_MonsterMoveEx::OnWake() {
    m_agent = Get<engine::NavAgent>();
    SetAgentEnable(true);
}

void VRN_MonsterMoveEx::MovePos(Vec3 pos) {
    if (!CoreEntry::flags.GameStart || !m_agent) return;
    m_agent->SetEnabled(true);
    const std::vector<Vec3> corners = m_agent->CalculatePath(pos);
    m_listPath.clear();
    if (corners.size() < 2) return;
    m_listPath.assign(corners.begin(), corners.end());
    m_startTime = engine::Clock::Now();
    // The agent was needed only to plan. From here on OnTick sets the position, and an enabled
    // agent could move the monster, too.
    m_agent->SetEnabled(false);
    Tell(GE_ACTOR_MOVE_BEGIN, object());
}

void VRN_MonsterMoveEx::OnTick() {
    if (m_listPath.size() < 2) return;
    constexpr float kSpeed = 2;
    const Vec3 from = m_listPath[0], to = m_listPath[1];
    const float distance = engine::Distance(from, to);
    const auto walked = float(engine::Clock::Now() - m_startTime) * kSpeed;
    // On a leg of 3 units, 1 second gives 2 units walked, two thirds of the way; from 1.5 seconds
    // on the monster is at the corner. A leg without length also takes the second branch, so
    // nothing is divided by zero.
    const Vec3 at = walked < distance ? from + (to - from) * (walked / distance) : to;
    node()->SetPosition(at);
    if (at.x != to.x || at.z != to.z) node()->SetForward({to.x - at.x, 0, to.z - at.z});
    if (engine::Distance(at, to) > kArrived) return;
    // The corner just reached becomes the start of the next leg, and its clock starts anew. When
    // it is the only point left, no leg remains and the walk is over.
    m_listPath.pop_front();
    m_startTime = engine::Clock::Now();
    if (m_listPath.size() > 1) return;
    m_listPath.clear();
    Tell(GE_ACTOR_MOVE_END, object());
}
