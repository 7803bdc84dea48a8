#include "view/camera/camera_follow.h"

#include <algorithm>
#include <cstdio>

#include "actor/player_data.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/show/audio.h"
#include "features/growth/ride_data.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/obstacle_fader.h"

using engine::Vec3;

// Read in each frame, because not every message that changes the state fires GE_RIDE_STAGE_CHANGE.
static bool IsRiding() { return PlayerData::Instance()->RideData().RideState != 0; }

void CameraFollow::OnActivate() {
    whileActive_.On(GE_UPDATE_CAMERA_POSITION_IMMEDIATE, this, &CameraFollow::PlaceNow);
}

void CameraFollow::OnDeactivate() {
    whileActive_.Clear();
    ObstacleFader::BringBack();
}

void CameraFollow::OnBegin() {
    VRN_ICameraBase::OnBegin();
    m_RideDistance = IsRiding() ? SRideDistance : 0;
    m_distance = m_initDistance;
    CurRotationAngle = m_rotationAngle;
    CurHeight = m_height;
    // Sounds are heard at the point that the camera looks at. Reuse the listener of an earlier follow camera.
    engine::Node* ears = node()->Child("audioListener");
    m_audioListerObj = ears ? ears->Owner() : engine::NewObject("audioListener", node());
    m_audioListerObj->GetOrAdd<engine::AudioListener>();
}

void CameraFollow::OnLateTick() {
    if (!m_cameraShake() && !m_cameraZoom()) {
        if (!onClimb) StepRide();
        PlacedNow();
    }
    constexpr float kJump = 5;  // farther than any movement in one frame
    const Vec3 place = node()->position();
    const bool hasJumped = engine::Distance(std::exchange(lastPlace_, place), place) > kJump;
    m_CheckObstacleCount -= float(engine::Clock::Delta());
    if (m_CheckObstacleCount > 0 && !hasJumped) return;
    m_CheckObstacleCount = CheckObstacleGap;
    CheckObstacle(hasJumped);
}

void CameraFollow::StepRide() {
    constexpr float kSpeed = 4;  // units per second
    const float step = kSpeed * float(engine::Clock::Delta());
    if (IsRiding())
        m_RideDistance = std::min(SRideDistance, m_RideDistance + step);
    else
        m_RideDistance = std::max(0.0f, m_RideDistance - step);
}

// ---- the camera's place

void CameraFollow::PlaceNow() {
    onClimb.reset();
    UpdateMainCameraTransform();
}

engine::Node* CameraFollow::UpdateMainCameraTransform() {
    if (onClimb) {  // a shake or zoom adds its offset to this place
        node()->SetPosition(onClimb->camera);
        return node();
    }
    constexpr float kSlope = 11;
    const Vec3 point = mLastCameraPosition = FollowPoint();
    const float distance = m_distance + m_RideDistance;
    Vec3 at = point - engine::FromEuler({m_rotationAngleX, m_rotationAngle, 0}) * engine::kForward * distance;
    at.y = point.y + (m_horizontal ? 2 * m_height : m_height * distance / kSlope);
    const Vec3 look = m_horizontal ? point + Vec3(0, m_height, 0) : point;
    node()->SetPosition(at);
    node()->LookAt(look);
    if (m_audioListerObj) m_audioListerObj->node()->SetPosition(look);
    return node();
}

Vec3 CameraFollow::FollowPoint() {
    const std::uint64_t frame = engine::Clock::FrameNumber();
    if (std::exchange(glideFrame_, frame) != frame)
        glide_.time += float(IgnoreTimeScale ? engine::Clock::UnscaledDelta() : engine::Clock::Delta());
    if (!m_target) return mLastCameraPosition;
    const Vec3 target = getTargetPosition();
    if (glide_.time >= glide_.duration) return target;
    return target - (target - glide_.from) * (1 - glide_.progress.At(glide_.time));
}

Vec3 CameraFollow::getTargetPosition() const {
    return m_target ? m_target->position() + engine::kUp : mLastCameraPosition;
}

float CameraFollow::getDistance(const engine::Node& target) const {
    return engine::Distance(target.position(), mLastCameraPosition);
}

void CameraFollow::jumpToTarget(engine::Node* target) {
    m_target = target;
    if (target) mLastCameraPosition = target->position();
}

// ---- gliding to another target

void CameraFollow::moveToTarget(engine::Node* target, float seconds) {
    m_target = target;
    glide_ = {seconds > 0 ? CreateMoveCuve(seconds) : engine::Curve(), mLastCameraPosition, 0, seconds};
    char duration[32];
    std::snprintf(duration, sizeof duration, "%06.3f", double(seconds));
    LogMgr::Log("changeTarget     {0}    ", duration);
}

float CameraFollow::moveToTargetBySpeed(engine::Node* target, float speed) {
    const float seconds = target && speed >= 0.001f ? getDistance(*target) / speed : 0.001f;
    moveToTarget(target, seconds);
    return seconds;
}

// Returns a curve that rises from 0 to 1 within `seconds`. It reaches `value` after `part` of this time (a
// fraction). `end` is its slope at the end, relative to the average slope.
static engine::Curve GlideCurve(float seconds, float part, float value, float end) {
    const auto key = [=](float time, float at, float slope) {
        return engine::CurveKey{time * seconds, at, slope / seconds, slope / seconds};
    };
    return engine::Curve({key(0, 0, 1), key(part, value, 0.395f), key(1, 1, end)});
}

engine::Curve CameraFollow::CreateMoveCuve(float seconds) { return GlideCurve(seconds, 0.8f, 0.95f, 0.295f); }

engine::Curve CameraFollow::CreateMoveCuveSlow(float seconds) { return GlideCurve(seconds, 0.5f, 0.8f, 0.2f); }

// ---- obstacles

void CameraFollow::CheckObstacle(bool atOnce) {
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera || !m_target) return;
    const Vec3 point = getTargetPosition(), movement = point - std::exchange(lastChecked_, point);
    const auto hidesView = [&](const auto& other) {  // a cutscene's camera does
        return !other->target && other->depth > camera->depth && other->cullingMask & engine::LayerMask({"tree"});
    };
    if (std::ranges::any_of(engine::Camera::Enabled(), hidesView)) return ObstacleFader::BringBack();
    constexpr float kAhead = 2.5f;  // in gaps between two checks
    const Vec3 chest = point + (IsRiding() ? engine::kUp : Vec3(0)), ahead = atOnce ? Vec3(0) : movement * kAhead;
    ObstacleFader::Check(camera->node()->position(), chest, ahead, atOnce);
}
