#pragma once
#include <map>
#include <optional>

#include "core/event_mgr.h"
#include "view/camera/camera_base.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

// Keeps its object at a fixed offset from another one.
class CameraLock : public engine::Component {
public:
    void OnTick() override {
        if (m_TargetObj)
            node()->SetPosition(m_TargetObj->node()->position() +
                                engine::Vec3(m_fXOffset, m_fYOffset, m_fZOffset));
    }

    engine::Ref<engine::SceneObject> m_TargetObj;
    float m_fXOffset = 0, m_fYOffset = 2, m_fZOffset = 1;

    static void Describe(engine::Class<CameraLock>& c);
};

// The main camera in ordinary play: looks down at the player from a side that doesn't change when the player
// turns, and is further away while the player rides. Scenery that hides the player fades out.
class CameraFollow : public VRN_ICameraBase {
public:
    void OnActivate() override;
    void OnBegin() override;
    void OnLateTick() override;
    void OnDeactivate() override;
    engine::Node* UpdateMainCameraTransform() override;

    void SetTarget(engine::Node* target) { m_target = target; }
    void jumpToTarget(engine::Node* target);  // at once; a glide in progress goes on to the new target
    // Glides from the point that the camera follows now to the new target.
    void moveToTarget(engine::Node* target, float seconds);
    float moveToTargetBySpeed(engine::Node* target, float speed);  // returns the duration in seconds
    float getDistance(const engine::Node& target) const;
    engine::Vec3 getTargetPosition() const;
    static engine::Curve CreateMoveCuve(float seconds);
    static engine::Curve CreateMoveCuveSlow(float seconds);

    void SetHeight(float height) { m_height = height; }
    void SetDistance(float distance) { m_distance = distance; }
    void SetRotationY(float angle) { m_rotationAngle = angle; }
    void CheckObstacle(bool atOnce = false);  // `atOnce`: without fading

    // ---- for trying out the camera on a device (camera_trials.cpp)
    void CheckModelTran();             // gives a tree in front of the camera the `TransparentMaterial`
    void testUpDown();                 // moves the camera down and up again
    void UpdateInputCameraDistance();  // two fingers on the right half of the screen zoom the camera
    float QueryInputChangeScale();     // returns by how many pixels the fingers moved apart in this frame
    bool IsPointInAvailableArea(engine::Vec2 point) const;

    engine::Ref<engine::Node> m_target;
    engine::Vec3 mLastCameraPosition{0};  // the point that the camera follows
    float m_initDistance = 5;  // the distance at the start; restored when the camera returns to the player
    float m_distance = 5;
    float m_minDistance = 5;
    float m_height = 10;
    float m_rotationAngle = 50;  // around the vertical axis, in degrees
    float m_rotationAngleX = 0;
    bool m_horizontal = false;     // looks at a point `m_height` above the followed one, from twice that height
    bool IgnoreTimeScale = false;  // the glide ignores slow motion
    // Set while `VRN_CameraHeight` moves the camera.
    struct Climb {
        engine::Vec3 camera{0}, target{0};  // the places of the camera and of its target
        float distance = 0, least = 0;      // between the two: now, and when the climb began
    };
    std::optional<Climb> onClimb;
    std::shared_ptr<engine::Material> TransparentMaterial;

    static inline float CurRotationAngle = 0, CurHeight = 0;  // the values with which the camera started
    static inline float SRideDistance = 2;        // how much further away the camera is while the player rides
    static inline float CheckObstacleGap = 0.1f;  // seconds between two checks for obstacles

    static void Describe(engine::Class<CameraFollow>& c);

private:
    void PlaceNow();
    void StepRide();
    engine::Vec3 FollowPoint();

    Listeners whileActive_;
    float m_RideDistance = 0;
    float m_CheckObstacleCount = 0;
    engine::Vec3 lastPlace_{0};    // of the camera
    engine::Vec3 lastChecked_{0};  // of the target, at the last check for obstacles
    engine::Ref<engine::SceneObject> m_audioListerObj;

    struct Glide {
        engine::Curve progress;
        engine::Vec3 from{0};
        float time = 0, duration = 0;
    } glide_;
    std::uint64_t glideFrame_ = 0;  // the last frame in which the glide advanced: it advances only once per frame

    std::map<int, engine::Vec2> m_lastFingerInfoDict;
    engine::Ref<engine::Renderer> faded_;
    std::shared_ptr<engine::Material> ResaveMaterial;
};
