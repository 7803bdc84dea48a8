#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::SetMoveSpeed(float fSpeed) { NOT_BUILT(); }

auto CActorObject::MoveToActor(CActorObject* actor, bool bChangeState) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::MoveToPos(engine::Vec3 position, bool bChangeState) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetRestPathPos() -> std::vector<engine::Vec3> {
    NOT_BUILT();
    return {};
}

auto CActorObject::CanArrived(engine::Vec3 position) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::MoveToDir(engine::Vec3 direction) { NOT_BUILT(); }

void CActorObject::StopMove(bool isSendEvent) { NOT_BUILT(); }

void CActorObject::FaceTo(engine::Vec3 position) { NOT_BUILT(); }

auto CActorObject::ProcessMoveDirWhenCannotMove(engine::Vec3 direction) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::SetServerPosition(float x, float z) { NOT_BUILT(); }

void CActorObject::OnChangeDir(float radians) { NOT_BUILT(); }

void CActorObject::SetAutoPathFind(bool value) { NOT_BUILT(); }
