#pragma once
#include "engine/objects/object.h"
#include "ui/animation/motion_curves.h"

// Curves for the movement, size and transparency of a floating text over seconds. For x and y, 1 is 100 units of
// the interface, unless the owner uses another factor.
class FlyTextCurve : public engine::Component, public MotionCurves {
public:
    float GetAnimationPosX(float time) const { return x.At(time) * 100; }
    float GetAnimationPosY(float time) const { return y.At(time) * 100; }
    float GetAnimationScale(float time) const { return Scale(time); }
    float GetAnimationAlpha(float time) const { return Alpha(time); }
    float GetAnimationTime() const { return Duration(); }

    static void Describe(engine::Class<FlyTextCurve>& c);
};

// Like `FlyTextCurve`, but with its own unit, for tips that the scripts show. The default curves keep a tip still
// and visible for a second.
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
