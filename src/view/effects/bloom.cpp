#include "view/effects/bloom.h"

void FastBloom_Fixed::OnImage(const std::shared_ptr<engine::Texture>& source,
                              const std::shared_ptr<engine::Texture>& target) {
    const auto& bloom = material();
    if (!bloom) return engine::Draw(source, target);
    const bool low = resolution == Resolution::Low;
    const int divider = low ? 4 : 2;
    const float size = blurSize * (low ? 0.5f : 1);
    const auto widen = [&](float by) {
        bloom->Set("_Parameter", engine::Vec4(size + by, 0, threshhold, intensity));
    };
    widen(0);
    engine::Picture bright(source->width / divider, source->height / divider);
    engine::Draw(source, bright.texture(), bloom, 1);
    const int first = blurType == BlurType::Sgx ? 4 : 2;
    for (int i = 0; i < blurIterations; ++i) {
        widen(float(i));
        for (const int pass : {first, first + 1}) bright = Drawn(bright, bloom, pass);
    }
    bloom->Set("_Bloom", bright.texture());
    engine::Draw(source, target, bloom, 0);
}
