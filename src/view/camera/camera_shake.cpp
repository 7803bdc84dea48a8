/*
 * Shakes the camera along a curve, and varies its distance from the player on a slope. A shake
 * runs from `ShakeStart` through one step in each late tick until the step reports the end. The
 * state of a climb is kept in the follow camera's `onClimb`: an event creates it, each tick
 * adjusts it, and a second event or the loading of a scene removes it.
 */
#include "view/camera/camera_shake.h"

#include <algorithm>

#include "assets/package_cache.h"
#include "core/game_event.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

using engine::Vec3;

// ---- VRN_CameraShake

void VRN_CameraShake::OnWake() {
    const auto source = ABMgr::Instance()->Load<engine::Template>("Scene/Camera/CameraShakeCurve");
    if (const auto* curve = source ? source->Root()->Get<VRN_CameraShakeCurve>() : nullptr)
        m_AnimationCurve = curve->m_AnimationCurve;
}

void VRN_CameraShake::ShakeStart() { shake_ = CurveShake::Begin(node(), m_AnimationCurve); }

void VRN_CameraShake::OnLateTick() {
    if (!shake_) return;
    // Copied in each tick, so a change of `Scale` also affects a shake that is already running.
    shake_->scale = Scale;
    if (!shake_->Step()) shake_ = nullptr;
}

// ---- VRN_CameraHeight

void VRN_CameraHeight::OnWake() {
    events_.On(GE_CAMERA_EVENT_HEIGHT_ACTIVE, this, &VRN_CameraHeight::OnHeightActive);
    for (const GameEvent ge : {GE_CAMERA_EVENT_HEIGHT_DISABLE, GE_BEGIN_LOADSCENE})
        events_.On(ge, this, &VRN_CameraHeight::OnHeightDisable);
    events_.On(GE_PLAYER_MOVE_BEGIN, this, &VRN_CameraHeight::OnMove);
    events_.On(GE_PLAYER_MOVE_STOP, this, &VRN_CameraHeight::OnStop);
    events_.On(GE_PLAYER_MOVE_END, this, &VRN_CameraHeight::OnStop);
}

void VRN_CameraHeight::OnHeightActive() {
    CameraFollow* follow = VRN_CameraMgr::Follow();
    // A climb that is already active is kept, so a repeated event doesn't reset its least
    // distance.
    if (!follow || !follow->m_target || follow->onClimb) return;
    // The target may have been put on the hill in this frame, so the camera first moves there.
    const Vec3 camera = follow->UpdateMainCameraTransform()->position(), target = follow->m_target->position();
    const float distance = engine::Distance(camera, target);
    follow->onClimb = {camera, target, distance, distance};
}

void VRN_CameraHeight::OnHeightDisable() {
    if (CameraFollow* follow = VRN_CameraMgr::Follow()) follow->onClimb.reset();
}

void VRN_CameraHeight::OnTick() {
    CameraFollow* follow = VRN_CameraMgr::Follow();
    if (!follow || !follow->onClimb || !follow->m_target) return;
    const Vec3 at = follow->m_target->position();
    CameraFollow::Climb& climb = *follow->onClimb;
    if (engine::Distance(at, climb.target) > 0.1f) m_bMove = true;
    if (!m_bMove || at.y == climb.target.y) return;
    // The step depends on the direction, not on the height gained: with a speed of 0.4 it is 0.04
    // for each tick. A climb that began at distance 12 stays between 12 and 27.
    const float step = m_Speed * 0.1f * (at.y > climb.target.y ? 1.0f : -1.0f);
    climb.distance = std::clamp(climb.distance + step, climb.least, climb.least + m_OffsetLen);
    climb.camera = at - follow->node()->forward() * climb.distance;
    climb.target = at;
}
