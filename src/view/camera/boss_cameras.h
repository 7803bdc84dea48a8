#pragma once
#include "core/event_mgr.h"
#include "view/camera/camera_base.h"
#include "view/camera/focus_view.h"

// Camera modes of boss fights. The scripts switch between them.

// Switches the mode of the main camera, whichever it has now. Each function returns false when there is no camera.
class VRN_CameraBossProcess {
public:
    static bool FollowToRotate();
    static bool FollowToFocus();
    static bool RotateToFocus();
    static bool FocusToFollow();  // the follow camera continues with its settings from before the fight
    static bool FollowToFocusPos(engine::Vec3 vCamera, engine::Vec3 vTarget);
    static void EndFight();  // called for a new map that keeps the scene and its camera

    static void Describe(engine::Class<VRN_CameraBossProcess>& c);
};

// Shows the entrance of a boss: the camera comes closer and circles the boss, then `VRN_CameraFocus` replaces this
// mode. The camera moves by a fixed step in each frame.
class VRN_CameraRotate : public CameraMode {
public:
    void OnLateTick() override;

private:
    void EntranceStep();
    engine::Ref<engine::Node> m_target;
    float m_dist = 40;
    float rotationAngle = -100;
};

// Shows the fight. `FocusView` computes the camera's place.
class VRN_CameraFocus : public VRN_ICameraBase {
public:
    void OnWake() override;
    void OnBegin() override;
    void OnLateTick() override;
    engine::Node* UpdateMainCameraTransform() override;
    bool IsDisableCameraShake() const override { return true; }
    const FocusView& View() const { return view_; }

private:
    void TurnToNextBoss();
    void OnMonsterDeath(EventArg event);
    void OnBossRises();
    void OnBossCameDown() { view_.OnBossCameDown(); }
    std::optional<FocusView::Scene> Scene() const;  // empty without a player

    FocusView view_;
    engine::Ref<engine::Node> m_playertransform, m_monstertransform;
    Listeners events_;
};

// Shows the scene from a fixed place.
class VRN_CameraFocusPos : public CameraMode {
public:
    void SetCameraLookatPos(engine::Vec3 vCamera, engine::Vec3 vTarget);
};
