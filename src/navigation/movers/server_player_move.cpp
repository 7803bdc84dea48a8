#include "navigation/movers/server_player_move.h"

#include <algorithm>

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "engine/physics/nav_agent.h"

namespace {
constexpr float kMostHurry = 1.1f;  // times the usual speed, for an actor that is behind
// Seconds for which an actor that has arrived keeps running. The next message usually comes within this time.
constexpr float kExpectsMore = 0.2f;
// An actor that is this near to its goal has arrived. At a smaller distance no direction can be computed.
constexpr float kThere = 0.001f;
}  // namespace

void ServerPlayerMove::DoInit(CActorObject* actor) {
    VRN_IMoveBase::DoInit(actor);
    VRN_MoveMsgHub::Instance()->RemoveHandler(registeredId_, this);
    registeredId_ = actor ? actor->serverID : 0;
    if (actor) VRN_MoveMsgHub::Instance()->AddMoveHandler(registeredId_, engine::Ref<IMoveHandler>(this));
}

// Registers the mover again when a script shows an object that it has hidden.
void ServerPlayerMove::OnActivate() {
    if (actorObj) VRN_MoveMsgHub::Instance()->AddMoveHandler(registeredId_, engine::Ref<IMoveHandler>(this));
}

void ServerPlayerMove::OnDeactivate() {
    VRN_IMoveBase::OnDeactivate();
    VRN_MoveMsgHub::Instance()->RemoveHandler(registeredId_, this);
}

// ---- messages from the server

void ServerPlayerMove::OnMoveTo(engine::Vec2 from, engine::Vec2 to) {
    // The player has just left `from`. The actor, with its own way there, has to arrive at the same time.
    const float way = XZDistance(node()->position(), {to.x, 0, to.y}), playersWay = glm::distance(from, to);
    OnSynchronize(to, 0, MoveStatus::Running, playersWay > 0 ? way / playersWay : kMostHurry);
}
void ServerPlayerMove::OnMoveStop(engine::Vec2 stopPos, float stopDir) {
    OnSynchronize(stopPos, stopDir, MoveStatus::PrepareStop, kMostHurry);
}
void ServerPlayerMove::OnMonsterMoveTo(engine::Vec2 to) { OnSynchronize(to, 0, MoveStatus::Running, kMostHurry); }
void ServerPlayerMove::Continue(const ServerPlayerMove& before) {
    if (before.status == MoveStatus::Stopped) return;
    OnSynchronize({before.destination.x, before.destination.z}, before.yaw, before.status, before.hurry);
}
void ServerPlayerMove::OnChangeDir(float dir) {
    engine::Vec3 angles = node()->eulerAngles();
    angles.y = dir * 180 / 3.1415927f;
    node()->SetEulerAngles(angles);
}

void ServerPlayerMove::OnSynchronize(engine::Vec2 to, float atYaw, MoveStatus newStatus, float wantedHurry) {
    if (!actorObj || actorObj->IsDeath()) return;
    if (auto* agent = Get<engine::NavAgent>()) agent->ResetPath();  // ends the walk of a sequence or script
    SetStatus(newStatus);
    destination = {to.x, 0, to.y};
    yaw = atYaw;
    hurry = std::clamp(wantedHurry, 1.0f, kMostHurry);
    const bool isThere = XZDistance(node()->position(), destination) < kThere;
    waited = isThere ? kExpectsMore : 0;  // an actor that is there already doesn't run
    if (newStatus == MoveStatus::Running) FaceTo(destination);
}

// ---- walking there

void ServerPlayerMove::UpdateImpl(float deltaTime) {
    if (!actorObj || actorObj->IsDeath()) return;
    const engine::Vec3 position = node()->position(), way = XZProjector(destination - position);
    const float left = glm::length(way);
    if (left >= kThere) waited = 0;  // something may have moved the actor away since it arrived
    if (waited > 0 && status == MoveStatus::Running) {
        waited += deltaTime;
        if (waited >= kExpectsMore) Stop();
        return;
    }
    const ACTOR_STATE state = actorObj->curActorState();
    if (state != AS_RUN && state != AS_RUN_ATTACK) actorObj->RequestChangeState(AS_RUN);
    FaceTo(destination);

    const float step = GetSpeed() * hurry * deltaTime;
    const bool arrives = left <= std::max(step, kThere);
    engine::Vec3 reached = arrives ? destination : position + way * (step / left);
    reached.y = VRN_BaseTool::GroundToWalkOn({reached.x, position.y, reached.z}).value_or(0);
    node()->SetPosition(reached);
    if (!arrives) return;
    waited = deltaTime;
    if (status != MoveStatus::PrepareStop) return;
    OnChangeDir(yaw);
    Stop();
}
