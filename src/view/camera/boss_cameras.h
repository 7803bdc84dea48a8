#pragma once
#include "view/camera/camera_base.h"
#include "view/camera/camera_target.h"
#include "view/camera/focus_view.h"

// The modes of boss fights. The scripts change them.

// Changes the mode of the main camera. False when there is no camera.
class VRN_CameraBossProcess {
public:
    static bool FollowToRotate();
    static bool FollowToFocus();
    static bool RotateToFocus();
    static bool FocusToFollow();  // the follow camera begins anew, without a target
    static bool FollowToFocusPos(engine::Vec3 vCamera, engine::Vec3 vTarget);

    static void Describe(engine::Class<VRN_CameraBossProcess>& c);
};

// A boss enters: the camera comes closer, goes around him and becomes the camera of the fight. It moves by frames.
class VRN_CameraRotate : public CameraMode {
public:
    void OnLateTick() override;

private:
    void EntranceStep();
    CameraTarget m_target;
    float m_dist = 40;
    float rotationAngle = -100;
};

// The camera of the fight.
class VRN_CameraFocus : public VRN_ICameraBase {
public:
    void OnWake() override;
    void OnBegin() override;
    void OnLateTick() override;
    engine::Node* UpdateMainCameraTransform() override;
    bool IsDisableCameraShake() const override { return true; }
    const FocusView& View() const { return view_; }

private:
    void OnMonsterDeath();
    void OnBossRises();
    void OnBossCameDown() { view_.OnBossCameDown(); }
    std::optional<FocusView::Scene> Scene() const;  // none without a player

    FocusView view_;
    CameraTarget m_playertransform, m_monstertransform;
};

// A fixed shot.
class VRN_CameraFocusPos : public CameraMode {
public:
    void SetCameraLookatPos(engine::Vec3 vCamera, engine::Vec3 vTarget);
};
