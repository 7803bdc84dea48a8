/*
 * Runs a state machine that picks a goal for the camera from the places of player, boss and
 * camera, and eases towards it. `Step` does this once for each call and may change the state for
 * the next one. `current_` and `velocity_` carry the motion between steps, so `StartAt` has to set
 * the place first. The rise and the landing of the boss switch the state from outside.
 */
#include "view/camera/focus_view.h"

#include <cmath>

using engine::Vec3;

namespace {

// The camera begins to circle when it is this many degrees away from the player's side of the boss.
constexpr float kSwing = 30;

// Drops the height, so that distances and headings are measured on the ground.
Vec3 Flat(Vec3 v) { return {v.x, 0, v.z}; }

// Returns degrees from 0 to 360, clockwise from +z, or 0 for a zero vector.
float Heading(Vec3 v) {
    const float angle = std::atan2(v.x, v.z) * engine::kRadToDeg;
    return angle < 0 ? angle + 360 : angle;
}

}  // namespace

void FocusView::MoveTo(Vec3 place, float seconds, float dt) {
    current_ = engine::SmoothDamp(current_, place, velocity_, seconds, dt);
}

FocusView::Shot FocusView::Look(Vec3 at) const {
    constexpr float kLookHeight = 7.5f;
    return {{current_.x, m_height, current_.z}, {at.x, kLookHeight, at.z}};
}

void FocusView::Follow(float angle) {
    const bool swings = std::abs(angle) >= kSwing;
    sta = swings ? ST::Circle : ST::SmoothDamp;
    // The speed gained in an earlier state must not carry over into the circling.
    if (swings) velocity_ = {};
}

std::optional<FocusView::Shot> FocusView::Step(const Scene& scene, float dt) {
    const Vec3 player = Flat(scene.player - scene.boss), camera = Flat(scene.camera - scene.boss);
    const float playerAway = engine::Length(player), cameraAway = engine::Length(camera);
    const float angle = Heading(player) - Heading(camera);
    switch (sta) {
        case ST::SmoothDamp:
            // With the boss at 0 and the player 5 away, the goal is 18 away from the boss on the
            // same line.
            MoveTo(scene.player + engine::Normalized(player) * distwithplayer, distanceSnapTime, dt);
            if (playerAway < minDist) sta = ST::EnterMinDist;
            return Look(scene.boss);
        case ST::EnterMinDist:
            if (playerAway >= minDist)
                Follow(angle);
            else if (cameraAway < distwithcamera)
                sta = ST::CameraBossCorrect;
            return {};
        case ST::Circle: {
            const float turn = angle >= 0 && angle <= 180 ? 2 : -2;
            // The goal is the camera's own place turned by two degrees around the boss, so the
            // circle is made in small steps.
            MoveTo(scene.boss + engine::AngleAxis(turn, engine::kUp) * (scene.camera - scene.boss), 0.01f, dt);
            if (std::abs(angle) < kSwing) sta = ST::SmoothDamp;
            return Look(scene.boss);
        }
        case ST::ResetSmoothDamp:
            sta = ST::SmoothDamp;
            return {};
        case ST::CameraBossCorrect:
            MoveTo(scene.boss + engine::Normalized(camera) * distwithcamera, 0.01f, dt);
            if (playerAway >= minDist)
                Follow(angle);
            else if (cameraAway >= distwithcamera)
                sta = ST::EnterMinDist;
            return Look(scene.boss);
        case ST::BossToSky:
            // Camera and look point both keep a fixed offset from the player. If the player walks
            // 3 along x, both goals shift by 3, and the direction stays.
            MoveTo(scene.player + fromPlayer_, distanceSnapTime, dt);
            return Look(scene.player - fromBoss_);
        case ST::BossToSkyEnd:
            sta = cameraAway >= distwithcamera ? ST::Circle : ST::CameraBossCorrect;
            return {};
    }
    return {};
}

void FocusView::Withdraw(const Scene& scene) {
    distanceSnapTime = 1;
    distwithplayer = 20;
    fromPlayer_ = scene.camera - scene.player;
    fromBoss_ = scene.player - bossRoseAt_;
}

void FocusView::OnDeath(const Scene& scene) { Withdraw(scene); }

void FocusView::OnBossRises(const Scene& scene) {
    // Must be set before `Withdraw`, which computes `fromBoss_` from it.
    bossRoseAt_ = scene.boss;
    Withdraw(scene);
    sta = ST::BossToSky;
}

// Undoes the slow easing of `Withdraw`, and follows at 9, closer than the 13 at the start.
void FocusView::OnBossCameDown() {
    sta = ST::BossToSkyEnd;
    distanceSnapTime = 0.3f;
    distwithplayer = 9;
}
