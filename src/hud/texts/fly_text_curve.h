#pragma once
#include "engine/objects/object.h"
#include "ui/animation/motion_curves.h"

// How a floating text moves, grows and fades over seconds. A unit of x and y is 100 interface units, unless its
// owner counts otherwise.
class FlyTextCurve : public engine::Component, public MotionCurves {
public:
    float GetAnimationPosX(float time) const { return x.At(time) * 100; }
    float GetAnimationPosY(float time) const { return y.At(time) * 100; }
    float GetAnimationScale(float time) const { return Scale(time); }
    float GetAnimationAlpha(float time) const { return Alpha(time); }
    float GetAnimationTime() const { return Duration(); }

    static void Describe(engine::Class<FlyTextCurve>& c);
};

// The same with units of its own, for the scripts' tips. Until they are set, the curves stand still for a second.
class TipCurve : public engine::Component, public MotionCurves {
public:
    TipCurve() {
        x = y = engine::Curve({{0, 0}, {1, 0}});
        scale = alpha = engine::Curve({{0, 1}, {1, 1}});
    }
    float GetAnimationTime() const { return Duration(); }

    engine::Vec2 PosUnit{100, 100};

    static void Describe(engine::Class<TipCurve>& c);
};
