#pragma once
#include "view/effects/radial_blur.h"
#include "view/effects/screen_blur.h"

// On a camera: makes bright parts of the picture glow beyond their edges.
class FastBloom_Fixed : public VRN_ImageEffectBase {
public:
    enum class Resolution { Low = 0, High = 1 };
    void OnImage(const std::shared_ptr<engine::Texture>& source,
                 const std::shared_ptr<engine::Texture>& target) override;

    float threshhold = 0.25f;  // brightness from which parts glow
    float intensity = 0.75f;
    float blurSize = 1;
    Resolution resolution = Resolution::Low;
    int blurIterations = 1;
    BlurType blurType = BlurType::Standard;

    static void Describe(engine::Class<FastBloom_Fixed>& c);
};
