#pragma once
#include "engine/show/renderer.h"

// On scenery that hides the player: fades it out, and in again as soon as it is out of the way. Its shadow stays.
class ObstacleFader : public engine::Component {
public:
    // Fades out all objects on the layer "tree" that are near the line from the camera to the player, together
    // with their children on this layer. `atOnce`: when the player sees the place for the first time.
    static void Check(engine::Vec3 camera, engine::Vec3 player, bool atOnce);
    static void BringBack() { ++lastCheck_; }

    void OnAnimate() override;

private:
    using Materials = std::vector<std::shared_ptr<engine::Material>>;
    void Hide(bool atOnce);
    void SetMaterialsAlpha(float alpha);
    void MakeClear(engine::Renderer& renderer);

    static inline std::uint64_t lastCheck_ = 0;
    std::uint64_t check_ = 0;  // the last check that found the object in the way
    float alpha_ = 1;
    Materials own_, clear_;  // the renderer's own materials, and transparent copies of them
};
