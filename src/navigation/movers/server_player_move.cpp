#include "navigation/movers/server_player_move.h"

#include "actor/actor_object.h"
#include "core/common_tools.h"

namespace {
constexpr float kCatchUp = 1.1f;  // a little faster than the server, to make up for the delay
}

void ServerPlayerMove::DoInit(CActorObject* actor) {
    VRN_IMoveBase::DoInit(actor);
    VRN_MoveMsgHub::Instance()->RemoveHandler(registeredId_, this);
    registeredId_ = actor ? actor->serverID : 0;
    if (actor) VRN_MoveMsgHub::Instance()->AddMoveHandler(registeredId_, engine::Ref<IMoveHandler>(this));
}

void ServerPlayerMove::OnDeactivate() {
    VRN_IMoveBase::OnDeactivate();
    VRN_MoveMsgHub::Instance()->RemoveHandler(registeredId_, this);
}

// ---- messages from the server

void ServerPlayerMove::OnMoveTo(engine::Vec2, engine::Vec2 to) { OnSynchronize(to, 0, MoveStatus::Running); }
void ServerPlayerMove::OnMoveStop(engine::Vec2 stopPos, float stopDir) {
    OnSynchronize(stopPos, stopDir, MoveStatus::PrepareStop);
}
void ServerPlayerMove::OnMonsterMoveTo(engine::Vec2 to) { OnSynchronize(to, 0, MoveStatus::Running); }
void ServerPlayerMove::OnChangeDir(float dir) {
    engine::Vec3 angles = node()->eulerAngles();
    angles.y = dir * 180 / 3.1415927f;
    node()->SetEulerAngles(angles);
}

void ServerPlayerMove::OnSynchronize(engine::Vec2 to, float atYaw, MoveStatus newStatus) {
    if (!actorObj || actorObj->IsDeath()) return;
    SetStatus(newStatus);
    destination = {to.x, 0, to.y};
    yaw = atYaw;
    Aim();
    if (newStatus == MoveStatus::Running) FaceTo(destination);
}

void ServerPlayerMove::Aim() {
    lastPosition = node()->position();
    moveSpeed = engine::Normalized(XZProjector(destination - lastPosition)) * GetSpeed() * kCatchUp;
}

// ---- walking there

void ServerPlayerMove::UpdateImpl(float deltaTime) {
    if (!actorObj || actorObj->IsDeath()) return;
    const ACTOR_STATE state = actorObj->curActorState();
    if (state != AS_RUN && state != AS_RUN_ATTACK) actorObj->RequestChangeState(AS_RUN);
    FaceTo(destination);
    const engine::Vec3 displaced = node()->position() - lastPosition;
    if (glm::dot(displaced, displaced) > 0.001f) Aim();

    const engine::Vec3 step = moveSpeed * deltaTime, position = node()->position();
    if (XZDistanceSqr(position, destination) <= glm::dot(step, step)) {
        node()->SetPosition(destination);
        if (status == MoveStatus::PrepareStop) OnChangeDir(yaw);
        Stop();
    } else {
        node()->SetPosition(position + step);
    }
    engine::Vec3 reached = node()->position();
    reached.y = CommonTools::GetTerrainHeight(reached);
    node()->SetPosition(reached);
    lastPosition = reached;
}
