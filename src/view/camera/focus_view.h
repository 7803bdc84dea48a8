#pragma once
#include <optional>

#include "engine/services/math.h"

// Where the camera of a boss fight goes: behind the player, on the line from the boss through him.
class FocusView {
public:
    enum class ST {
        SmoothDamp,         // follows
        EnterMinDist,       // the player is close to the boss: it stays
        Circle,             // swings around the boss to the player's side
        ResetSmoothDamp,    // follows from the next frame on
        CameraBossCorrect,  // backs away from the boss
        BossToSky,          // the boss rises: it looks on at where he stood
        BossToSkyEnd,
    };
    struct Scene {
        engine::Vec3 camera{0}, player{0}, boss{0};
    };
    struct Shot {
        engine::Vec3 at{0}, lookAt{0};
    };

    void StartAt(engine::Vec3 camera) { current_ = camera; }
    std::optional<Shot> Step(const Scene& scene, float dt);  // none: the camera stays where it is
    void OnBossRises(const Scene& scene);
    void OnBossCameDown();
    void OnDeath(const Scene& scene);

    ST sta = ST::SmoothDamp;
    float m_height = 13;  // of the camera in the world
    float distanceSnapTime = 0.3f;
    float distwithplayer = 13;
    float distwithcamera = 15;  // the least distance between camera and boss
    float minDist = 3.2f;

private:
    void MoveTo(engine::Vec3 place, float seconds, float dt);
    Shot Look(engine::Vec3 at) const;
    void Withdraw(const Scene& scene);
    void Follow(float angle);  // again, after a swing when it has to

    engine::Vec3 current_{0}, velocity_{0};  // the height of both means nothing
    engine::Vec3 fromPlayer_{0};             // to the camera, when the boss began to rise
    engine::Vec3 fromBoss_{0};               // to the player, then
    engine::Vec3 bossRoseAt_{0};
};
