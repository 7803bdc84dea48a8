#include "navigation/move_base.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_IMoveBase::FaceTo(engine::SceneObject* target) { NOT_BUILT(); }

void VRN_IMoveBase::FaceTo(engine::Vec3 position) { NOT_BUILT(); }

void VRN_IMoveBase::SetServerPosition(engine::Vec2 serverPosition) { NOT_BUILT(); }

void VRN_IMoveBase::DoInit(CActorObject* actor) { NOT_BUILT(); }

void VRN_IMoveBase::OnStatusChanged() { NOT_BUILT(); }

auto VRN_IMoveBase::GetSpeed() -> float {
    NOT_BUILT();
    return {};
}

void VRN_IMoveBase::Stop() { NOT_BUILT(); }

void VRN_IMoveBase::SetStatus(MoveStatus value) { NOT_BUILT(); }

auto VRN_IMoveBase::IsBlocked(engine::Vec3 position) -> bool {
    NOT_BUILT();
    return {};
}

void VRN_IMoveBase::SetServerRotation(float serverYaw) { NOT_BUILT(); }

void VRN_IMoveBase::SetServerPositionAndRotation(engine::Vec2 serverPosition, float serverYaw) { NOT_BUILT(); }

auto VRN_IMoveBase::GetServerPosition() const -> engine::Vec2 {
    NOT_BUILT();
    return {};
}

auto VRN_IMoveBase::GetServerRotation() const -> float {
    NOT_BUILT();
    return {};
}

auto VRN_IMoveBase::XZDistance(engine::Vec3 a, engine::Vec3 b) -> float {
    NOT_BUILT();
    return {};
}

auto VRN_IMoveBase::XZDistanceSqr(engine::Vec3 a, engine::Vec3 b) -> float {
    NOT_BUILT();
    return {};
}

void VRN_IMoveBase::OnTick() { NOT_BUILT(); }
