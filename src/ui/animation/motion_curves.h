#pragma once
#include <algorithm>

#include "engine/show/curve.h"

// Curves for position, scale and transparency over time, authored in a template. The owner decides which unit x
// and y have and which clock is used.
struct MotionCurves {
    engine::Curve x, y, scale, alpha;

    float Duration() const {  // that of the longest curve
        return std::max({0.0f, x.LastTime(), y.LastTime(), scale.LastTime(), alpha.LastTime()});
    }
    float Scale(float time) const { return OneWithoutKeys(scale, time); }
    float Alpha(float time) const { return OneWithoutKeys(alpha, time); }

private:
    static float OneWithoutKeys(const engine::Curve& curve, float time) {
        return curve.Keys().empty() ? 1 : curve.At(time);
    }
};
