/*
 * Moves a player's capsule by small steps, either toward a fixed point or in a direction given
 * anew with each call. MovePos only stores the goal and its direction, and OnTick makes the steps
 * until the goal is reached or passed. Both ways meet in MoveToDir, which turns the body gradually
 * while the capsule already moves in the full direction.
 */
#include "navigation/movers/player_move.h"

#include <algorithm>
#include <cmath>

#include "actor/actor_object.h"
#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/physics/capsule_mover.h"
#include "engine/physics/nav_agent.h"
#include "engine/services/log.h"
#include "navigation/maps/map_mgr.h"

using engine::Vec3;

namespace {

constexpr const char* kRing = "Effect/skill/remain/fx_jiaodiguanghuan";
constexpr float kTurnSpeed = 600;  // degrees in a second

void Tell(GameEvent ge, engine::SceneObject* who) {
    Fire(ge, [&](EventParameter& p) { p.goParameter = who; });
}

}  // namespace

void VRN_PlayerMove::OnWake() {
    m_ch = Get<engine::CapsuleMover>();
    ShowRing();
}

// Shows a ring around the player's feet, but only for the first player with this mover.
void VRN_PlayerMove::ShowRing() {
    // Shared by all movers of this class: while it refers to a ring, no other is made.
    static engine::Ref<engine::SceneObject> fx_renwuzhixiang;
    if (fx_renwuzhixiang) return;
    fx_renwuzhixiang = ResLoader::Make(kRing, {.parent = node()});
    if (!fx_renwuzhixiang) return engine::LogError(std::string("there is no effect ") + kRing);
    fx_renwuzhixiang->node()->SetLocalPosition({0, 0.1f, 0});
    fx_renwuzhixiang->node()->SetLocalEulerAngles({0, 0, 0});
    fx_renwuzhixiang->SetActive(true);
}

void VRN_PlayerMove::OnTick() {
    if (m_dstPos == Vec3(0)) return;
    const Vec3 way = m_dstPos - node()->position();
    // The direction is fixed when the walk begins, so the product turns negative once the player
    // has passed the goal. With direction (1, 0, 0), a goal at x = 10 and the player at x = 10.3,
    // it is -0.3, and the walk ends although 0.3 is more than 0.1.
    if (glm::length(way) > 0.1f && glm::dot(m_dstDir, way) >= 0) return MoveToDir(m_dstDir);
    // Cleared before the event, so that a destination set by a handler isn't wiped out.
    m_dstPos = Vec3(0);
    Tell(GE_PLAYER_MOVE_END, object());
}

void VRN_PlayerMove::MovePos(Vec3 dstPos) {
    const CoreFlags& flags = CoreEntry::flags;
    // Outside the main city, orders count only in a fight scene whose game has started. Others are
    // dropped without an event.
    if (!MapMgr::Instance()->InMainCity && !(flags.GameStart && flags.InFightScene)) return;
    m_dstPos = dstPos;
    m_dstDir = engine::Normalized(dstPos - node()->position());
    Tell(GE_PLAYER_MOVE_BEGIN, object());
}

void VRN_PlayerMove::MoveDir(Vec3 dir) {
    Tell(GE_PLAYER_MOVE_BEGIN, object());
    MoveToDir(dir);
}

void VRN_PlayerMove::MoveToDir(Vec3 dir) {
    dir = engine::Normalized(dir);
    RotateToDir(dir);
    if (m_ch) m_ch->SimpleMove(dir * m_speed);
}

void VRN_PlayerMove::RotateToDir(Vec3 dir) {
    if (dir.x == 0 && dir.z == 0) return;
    Vec3 angles = node()->eulerAngles();
    // The remainder lies between -180 and 180, so the player turns the short way: from 350 to 10
    // degrees the difference is -340, which becomes 20.
    const float turn = std::remainder(glm::degrees(std::atan2(dir.x, dir.z)) - angles.y, 360.0f);
    const float most = kTurnSpeed * float(engine::Clock::Delta());
    // In a frame of 0.02 seconds the turn is at most 12 degrees, so a turn of 20 takes two frames
    // and doesn't overshoot.
    angles.y += std::clamp(turn, -most, most);
    node()->SetEulerAngles(angles);
}

void VRN_PlayerMove::LookAtDir() {
    if (IsMoveDir()) node()->SetForward(m_curTouchDir);
}

void VRN_PlayerMove::Stop(bool isSendEvent) {
    // Before OnBegin a stop has no effect at all, and a stored destination remains.
    if (!started_) return;
    m_dstPos = Vec3(0);
    if (isSendEvent) Tell(GE_PLAYER_MOVE_STOP, object());
    const auto* actor = Get<CActorObject>();
    // This event doesn't depend on isSendEvent. It carries the place where the player stands now.
    if (actor && actor->IsMainPlayer() && MapMgr::Instance()->InMainCity)
        Fire(GE_PLAYER_MOVE_Arrive,
             [&](EventParameter& p) { p.objParameter = engine::Value(node()->position()); });
}

void VRN_PlayerMove::SetSpeed(float speed) {
    m_speed = speed;
    if (m_agent) m_agent->speed = speed;
}
