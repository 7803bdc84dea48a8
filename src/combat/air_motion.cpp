#include "combat/air_motion.h"

#include "engine/class.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_GravityMotionBase::OnWake() { NOT_BUILT(); }

void VRN_GravityMotionBase::OnTick() { NOT_BUILT(); }

void VRN_GravityMotionBase::Init() { NOT_BUILT(); }

void VRN_GravityMotionBase::StartHitToSky(float value, float angle) { NOT_BUILT(); }

void VRN_GravityMotionBase::SetOriginV(float value, float angle) { NOT_BUILT(); }

void VRN_GravityMotionBase::DoBehit() { NOT_BUILT(); }

void VRN_GravityMotionBase::DoOnGround() { NOT_BUILT(); }

bool VRN_GravityMotionBase::IsStandInGround() const {
    NOT_BUILT();
    return true;
}

float VRN_GravityMotionBase::GetHeightToGround() const {
    NOT_BUILT();
    return 0;
}

void VRN_GravityMotionBase::MoveDistanceEnd() { NOT_BUILT(); }

void VRN_GravityMotionBase::AutoCancelStatic() { NOT_BUILT(); }

void VRN_GravityMotionBase::ExitBehitState() { NOT_BUILT(); }

void VRN_GravityMotionBase::BreakExitBehitState() { NOT_BUILT(); }

void VRN_GravityMotionBase::Describe(engine::Class<VRN_GravityMotionBase>& c) {
    c.Name("VRN_GravityMotionBase").Base<engine::Component>();
}

void VRN_HitFlyMotionBase::StartMove(float time, float distance, CActorObject* attacker) { NOT_BUILT(); }

void VRN_HitFlyMotionBase::OnTick() { NOT_BUILT(); }

void VRN_HitFlyMotionBase::Describe(engine::Class<VRN_HitFlyMotionBase>& c) {
    c.Name("VRN_HitFlyMotionBase").Base<engine::Component>();
}
