#pragma once
#include <algorithm>

#include "engine/show/curve.h"

// How something moves, grows and fades over time, as its template draws it. The owners decide what a unit of x and
// y is and whose clock counts.
struct MotionCurves {
    engine::Curve x, y, scale, alpha;

    float Duration() const {  // of the longest
        return std::max({0.0f, x.LastTime(), y.LastTime(), scale.LastTime(), alpha.LastTime()});
    }
    float Scale(float time) const { return OneWithoutKeys(scale, time); }
    float Alpha(float time) const { return OneWithoutKeys(alpha, time); }

private:
    static float OneWithoutKeys(const engine::Curve& curve, float time) {
        return curve.Keys().empty() ? 1 : curve.At(time);
    }
};
