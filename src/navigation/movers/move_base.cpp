/*
 * Holds what the movers share: the status of a move and the actor state that goes with it. In each
 * frame of a move OnTick calls UpdateImpl, where a derived mover makes its step. SetStatus also
 * informs the actor, while a place set by the server changes the status silently. The rest
 * converts between the scene's units and the server's and measures on the ground, without heights.
 */
#include "navigation/movers/move_base.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "combat/air_motion.h"
#include "core/common_tools.h"
#include "engine/objects/frame.h"
#include "engine/physics/nav_agent.h"
#include "navigation/paths/path_finder.h"

namespace {
constexpr float kDegrees = 180 / 3.1415927f;
}

void VRN_IMoveBase::DoInit(CActorObject* actor) {
    actorObj = actor;
    // A path finder that is already there is kept, so one that was set before this call survives
    // it.
    if (!pathFinder) pathFinder = std::make_shared<VRN_WayPointPathFinder>();
    if (actor) actor->SetAutoPathFind(false);
}

void VRN_IMoveBase::SetStatus(MoveStatus value) {
    status = value;
    OnStatusChanged();
}

void VRN_IMoveBase::OnStatusChanged() {
    // A pause requests no state, so the actor keeps the one it has. PrepareStop counts as running
    // below, because the actor is still on its way.
    if (!actorObj || status == MoveStatus::Pause) return;
    if (status == MoveStatus::Stopped) {
        actorObj->RequestChangeState(AS_STAND);
        actorObj->SetAutoPathFind(false);
    } else {
        actorObj->RequestChangeState(AS_RUN);
    }
}

void VRN_IMoveBase::OnTick() {
    // It walks on after its reaction to a hit, or its flight through the air.
    if (actorObj && (actorObj->curActorState() == AS_BEHIT || IsInAir(*actorObj))) return;
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop)
        UpdateImpl(float(engine::Clock::Delta()));
}

bool VRN_IMoveBase::IsWalking(const engine::SceneObject& walker) {
    const auto* mover = walker.Get<VRN_IMoveBase>();
    const auto* agent = walker.Get<engine::NavAgent>();
    // A paused mover counts as walking, too: only Stopped means that it has no move.
    return (mover && mover->status != MoveStatus::Stopped) || (agent && agent->remainingDistance() > 0);
}

void VRN_IMoveBase::EndWalk(const engine::SceneObject& walker) {
    auto* mover = walker.Get<VRN_IMoveBase>();
    // The check keeps a mover that stands already from requesting the stand state again.
    if (mover && mover->status != MoveStatus::Stopped) mover->Stop();
    if (auto* agent = walker.Get<engine::NavAgent>()) agent->ResetPath();
}

void VRN_IMoveBase::Stop() { SetStatus(MoveStatus::Stopped); }
float VRN_IMoveBase::GetSpeed() { return actorObj ? actorObj->GetSpeed() : 4; }

void VRN_IMoveBase::FaceTo(engine::SceneObject* target) {
    const ACTOR_STATE state = actorObj ? actorObj->curActorState() : AS_NONE;
    if (target && (state == AS_RUN || state == AS_RUN_TO_ATTACK)) FaceTo(target->node()->position());
}
void VRN_IMoveBase::FaceTo(engine::Vec3 position) {
    if (actorObj) actorObj->FaceTo(position);
}

bool VRN_IMoveBase::IsBlocked(engine::Vec3 position) { return pathFinder && pathFinder->IsBlocked(position); }

// ---- the server's units

void VRN_IMoveBase::SetServerPosition(engine::Vec2 serverPosition) {
    const engine::Vec2 at = serverPosition * CommonTools::scaleRatio;
    // The current height goes into the search for ground at the new place. Where none is found,
    // the height becomes 0.
    const float height = VRN_BaseTool::GroundToWalkOn({at.x, node()->position().y, at.y}).value_or(0);
    node()->SetPosition({at.x, height, at.y});
    status = MoveStatus::Stopped;  // set directly, without a state request
}

void VRN_IMoveBase::SetServerRotation(float serverYaw) {
    engine::Vec3 angles = node()->eulerAngles();
    // The scaled yaw is in radians, but the node's angles are in degrees. The other two angles
    // stay as they are.
    angles.y = serverYaw * CommonTools::scaleRatio * kDegrees;
    node()->SetEulerAngles(angles);
}

void VRN_IMoveBase::SetServerPositionAndRotation(engine::Vec2 serverPosition, float serverYaw) {
    SetServerPosition(serverPosition);
    SetServerRotation(serverYaw);
}

engine::Vec2 VRN_IMoveBase::GetServerPosition() const {
    const engine::Vec3 position = node()->position();
    return engine::Vec2{position.x, position.z} * 1000.0f;
}

// Turns degrees into thousandths of a radian: 90 degrees become about 1571.
float VRN_IMoveBase::GetServerRotation() const { return node()->eulerAngles().y / kDegrees * 1000; }

// ---- distances on the ground

float VRN_IMoveBase::XZDistance(engine::Vec3 a, engine::Vec3 b) { return glm::length(XZProjector(b - a)); }
float VRN_IMoveBase::XZDistanceSqr(engine::Vec3 a, engine::Vec3 b) {
    // Leaves out the square root, so callers have to compare the result with a squared distance.
    const engine::Vec3 way = XZProjector(b - a);
    return glm::dot(way, way);
}
