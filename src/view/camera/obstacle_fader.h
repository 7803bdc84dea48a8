#pragma once
#include "engine/objects/object.h"

// On scenery that hides the player: fades it out, and in again as soon as it is out of the way. Its shadow stays.
class ObstacleFader : public engine::Component {
public:
    // Fades out the objects on the layer "tree" that hide the player, together with their children on this layer.
    // Only those whose colliders are near the line from the camera to the player are examined. `ahead`: how far
    // the player moves while they fade. `atOnce`: when the player sees the place for the first time.
    static void Check(engine::Vec3 camera, engine::Vec3 player, engine::Vec3 ahead, bool atOnce);
    static void BringBack() { lastCheck_ += kLinger + 1; }
    static bool IsFaded(const engine::SceneObject& obstacle);  // also while it is still fading out

    void OnAnimate() override;

private:
    static void HideBetween(engine::Vec3 camera, engine::Vec3 player, bool atOnce);
    void Hide(bool atOnce);

    // Checks for which scenery stays faded after it was in the way: trees have gaps, and would flicker while the
    // player runs behind them.
    static constexpr std::uint64_t kLinger = 4;
    static inline std::uint64_t lastCheck_ = 0;
    std::uint64_t until_ = 0;  // the last check for which it stays faded
};
