#include "view/camera/camera_shake.h"

#include <algorithm>

#include "assets/package_cache.h"
#include "core/game_event.h"
#include "view/camera/camera_follow.h"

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

bool VRN_CameraHeight::ResetCarmeraFollow() {
    engine::SceneObject* camera = engine::FindTagged("MainCamera");
    auto* follow = camera ? camera->Get<CameraFollow>() : nullptr;
    if (!follow || !follow->m_target) return false;
    m_cameraFollow = follow;
    m_target = follow->m_target;
    m_LastPos = m_target->position();
    follow->onClimb = follow->node()->position();
    m_MinLen = m_fHeight = engine::Distance(*follow->onClimb, m_LastPos);
    m_MaxLen = m_MinLen + m_OffsetLen;
    return true;
}

void VRN_CameraHeight::OnTick() {
    if (!m_bActive || !m_cameraFollow) return;
    if (!m_target) m_target = m_cameraFollow->m_target;  // a morph has given the player another body
    if (!m_target) return;
    if (engine::Distance(m_target->position(), m_LastPos) > 0.1f) m_bMove = true;
    if (m_bMove) UpdateCamera();
}

engine::Node* VRN_CameraHeight::UpdateCamera() {
    engine::Node* camera = m_cameraFollow->node();
    const Vec3 at = m_target->position();
    if (at.y == m_LastPos.y) return camera;
    const float step = m_Speed * 0.1f;
    m_fHeight = std::clamp(m_fHeight + (at.y > m_LastPos.y ? step : -step), m_MinLen, m_MaxLen);
    m_cameraFollow->onClimb = at - camera->forward() * m_fHeight;
    camera->SetPosition(*m_cameraFollow->onClimb);
    m_LastPos = at;
    return camera;
}
