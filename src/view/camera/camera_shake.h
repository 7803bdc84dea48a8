#pragma once
#include "view/camera/camera_base.h"

class CameraFollow;

// On a template: the camera's vertical offset during a shake, over the time in seconds.
class VRN_CameraShakeCurve : public engine::Component {
public:
    engine::Curve m_AnimationCurve;

    static void Describe(engine::Class<VRN_CameraShakeCurve>& c);
};

// On the main camera: shakes it when a script or an animation clip calls `ShakeStart`.
class VRN_CameraShake : public engine::Component {
public:
    static constexpr int Order = -50;  // after the camera's mode, before all that needs the final place
    void OnWake() override;
    void OnLateTick() override;
    void OnDeactivate() override { ShakeEnd(); }
    void ShakeStart();
    void ShakeEnd() { shake_ = nullptr; }

    float Scale = 1;  // factor for the offsets of the curve

    static void Describe(engine::Class<VRN_CameraShake>& c);

private:
    engine::Curve m_AnimationCurve;
    std::shared_ptr<CurveShake> shake_;
};

// Moves the main camera in place of its mode, from GE_CAMERA_EVENT_HEIGHT_ACTIVE to
// GE_CAMERA_EVENT_HEIGHT_DISABLE. The camera keeps its direction, backs off while the player climbs, and comes
// closer while the player descends.
class VRN_CameraHeight : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;
    // Starts from the camera's current distance. Returns false without a follow camera, or when it has no target.
    bool ResetCarmeraFollow();
    engine::Node* UpdateCamera();

    float m_OffsetLen = 15;  // how much further from the player the camera may go
    float m_Speed = 0.4f;

    static void Describe(engine::Class<VRN_CameraHeight>& c);

private:
    void OnHeightActive() { m_bActive = m_bActive || ResetCarmeraFollow(); }
    void OnHeightDisable() { m_bActive = false; }
    void OnMove() { m_bMove = true; }
    void OnStop() { m_bMove = false; }

    Listeners events_;
    engine::Ref<CameraFollow> m_cameraFollow;
    engine::Ref<engine::Node> m_target;
    float m_fHeight = 7, m_MinLen = 7, m_MaxLen = 15;  // distance to the player: current, least and greatest
    engine::Vec3 m_LastPos{0};
    bool m_bActive = false;
    bool m_bMove = false;
};
