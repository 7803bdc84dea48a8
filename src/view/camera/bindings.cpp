#include "engine/objects/class.h"
#include "engine/show/material.h"
#include "view/camera/boss_cameras.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/camera_shake.h"
#include "view/camera/free_camera_mgr.h"

using engine::Class;

void CameraLock::Describe(Class<CameraLock>& c) {
    c.Name("CameraLock").Base<engine::Component>();
    MEMBERS(c, Template, m_TargetObj, m_fXOffset, m_fYOffset, m_fZOffset);
}

void CameraFollow::Describe(Class<CameraFollow>& c) {
    c.Name("CameraFollow").Base<engine::Component>();
    MEMBERS(c, Template, m_initDistance, m_minDistance, m_height, m_rotationAngle, m_rotationAngleX, m_horizontal,
            IgnoreTimeScale, TransparentMaterial);
    MEMBERS(c, Method, jumpToTarget, CheckModelTran, testUpDown, UpdateInputCameraDistance);
}

void VRN_CameraMgr::Describe(Class<VRN_CameraMgr>& c) {
    c.Name("VRN_CameraMgr").Base<engine::Component>();
    MEMBERS(c, Property, MainCamera);
    MEMBERS(c, Method, moveToTarget, moveToPlayer, FastMoveToTarget, _moveToTarget, _moveToPlayer,
            _FastMoveToTarget);
}

void FreeCameraMgr::Describe(Class<FreeCameraMgr>& c) {
    c.Name("FreeCameraMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, Init, ResetCamera, SetCameraControl, RestCameraControl);
    MEMBERS(c, Property, IsHorizontalOn, IsVerticalOn, IsScaleOn, InitHeigh, InitDistance, InitAngle, MinDistance,
            MaxDistance, MinHeight, MaxHeight);
}

void VRN_CameraShakeCurve::Describe(Class<VRN_CameraShakeCurve>& c) {
    c.Name("VRN_CameraShakeCurve").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, m_AnimationCurve);
}

void VRN_CameraShake::Describe(Class<VRN_CameraShake>& c) {
    c.Name("VRN_CameraShake").Base<engine::Component>();
    MEMBERS(c, Template, Scale);
    MEMBERS(c, Method, ShakeStart, ShakeEnd);
}

void VRN_CameraHeight::Describe(Class<VRN_CameraHeight>& c) {
    c.Name("VRN_CameraHeight").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, m_OffsetLen, m_Speed);
}

void VRN_CameraBossProcess::Describe(Class<VRN_CameraBossProcess>& c) {
    c.Name("VRN_CameraBossProcess");
    MEMBERS(c, Static, FollowToRotate, FollowToFocus, RotateToFocus, FocusToFollow, FollowToFocusPos);
}

void RegisterCameras(engine::Registry& registry) {
    registry.Add<CameraLock>();
    registry.Add<CameraFollow>();
    registry.Add<VRN_CameraMgr>();
    registry.Add<FreeCameraMgr>();
    registry.Add<VRN_CameraShakeCurve>();
    registry.Add<VRN_CameraShake>();
    registry.Add<VRN_CameraHeight>();
    registry.Add<VRN_CameraBossProcess>();
}
