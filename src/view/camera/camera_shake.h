#pragma once
#include "view/camera/camera_base.h"
#include "view/camera/camera_target.h"

// On a template: how the camera moves up and down in a shake, in seconds.
class VRN_CameraShakeCurve : public engine::Component {
public:
    engine::Curve m_AnimationCurve;

    static void Describe(engine::Class<VRN_CameraShakeCurve>& c);
};

// On the main camera: shakes it when the scripts or a clip ask.
class VRN_CameraShake : public engine::Component {
public:
    static constexpr int Order = -50;  // after the mode, before what is placed on the picture
    void OnWake() override;
    void OnLateTick() override;
    void OnDeactivate() override { ShakeEnd(); }
    void ShakeStart();
    void ShakeEnd() { shake_ = nullptr; }

    float Scale = 1;  // how strong

    static void Describe(engine::Class<VRN_CameraShake>& c);

private:
    engine::Curve m_AnimationCurve;
    std::shared_ptr<CurveShake> shake_;
};

// Moves the main camera while the scripts want the modes to leave it alone, from GE_CAMERA_EVENT_HEIGHT_ACTIVE to
// GE_CAMERA_EVENT_HEIGHT_DISABLE: it keeps its direction, and backs off while the player climbs.
class VRN_CameraHeight : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;
    bool ResetCarmeraFollow();  // from the camera's distance now; false without a target
    engine::Node* UpdateCamera();

    float m_OffsetLen = 15;  // how much further away it may go
    float m_Speed = 0.4f;

    static void Describe(engine::Class<VRN_CameraHeight>& c);

private:
    void OnHeightActive() { m_bActive = m_bActive || ResetCarmeraFollow(); }
    void OnHeightDisable() { m_bActive = false; }
    void OnMove() { m_bMove = true; }
    void OnStop() { m_bMove = false; }

    Listeners events_;
    engine::Ref<engine::Node> m_transform;
    CameraTarget m_target;
    float m_fHeight = 7, m_MinLen = 7, m_MaxLen = 15;  // along the view
    engine::Vec3 m_LastPos{0};
    bool m_bActive = false;
    bool m_bMove = false;
};
