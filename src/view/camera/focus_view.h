#pragma once
#include <optional>

#include "engine/services/math.h"

// Computes the camera's place in a boss fight: behind the player, on the line from the boss through the player.
class FocusView {
public:
    enum class ST {
        SmoothDamp,         // follows the player
        EnterMinDist,       // the player is close to the boss: the camera stays where it is
        Circle,             // circles around the boss to the player's side
        ResetSmoothDamp,    // follows the player from the next frame on
        CameraBossCorrect,  // backs away from the boss
        BossToSky,          // the boss is in the sky: the camera moves with the player and keeps its direction
        BossToSkyEnd,
    };
    struct Scene {
        engine::Vec3 camera{0}, player{0}, boss{0};
    };
    struct Shot {
        engine::Vec3 at{0}, lookAt{0};
    };

    void StartAt(engine::Vec3 camera) { current_ = camera; }
    std::optional<Shot> Step(const Scene& scene, float dt);  // empty when the camera stays where it is
    void OnBossRises(const Scene& scene);
    void OnBossCameDown();
    void OnDeath(const Scene& scene);

    ST sta = ST::SmoothDamp;
    float m_height = 13;  // the camera's height in the world
    float distanceSnapTime = 0.3f;
    float distwithplayer = 13;
    float distwithcamera = 15;  // least distance from camera to boss, kept while the player is close to the boss
    float minDist = 3.2f;

private:
    void MoveTo(engine::Vec3 place, float seconds, float dt);
    Shot Look(engine::Vec3 at) const;
    void Withdraw(const Scene& scene);
    void Follow(float angle);  // follows the player, after circling to the player's side if necessary

    engine::Vec3 current_{0}, velocity_{0};  // only x and z are used
    engine::Vec3 fromPlayer_{0};             // from the player to the camera, when the boss rose or a monster died
    engine::Vec3 fromBoss_{0};               // from `bossRoseAt_` to the player, at that moment
    engine::Vec3 bossRoseAt_{0};
};
