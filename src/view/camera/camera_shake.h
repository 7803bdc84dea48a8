#pragma once
#include "core/event_mgr.h"
#include "view/camera/camera_base.h"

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

// Moves the follow camera from GE_CAMERA_EVENT_HEIGHT_ACTIVE to GE_CAMERA_EVENT_HEIGHT_DISABLE. The camera keeps
// its direction, backs off while the player climbs, and comes closer while the player descends.
class VRN_CameraHeight : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;

    float m_OffsetLen = 15;  // how much further from the player the camera may go
    float m_Speed = 0.4f;

    static void Describe(engine::Class<VRN_CameraHeight>& c);

private:
    void OnHeightActive();
    void OnHeightDisable();
    void OnMove() { m_bMove = true; }
    void OnStop() { m_bMove = false; }

    Listeners events_;
    bool m_bMove = false;
};
