#pragma once
#include "engine/show/tween.h"

// Moves an object in an arc towards a point. It ends a fifth of `Height` above that point.
class TweenPositionY : public engine::Tweener {
public:
    engine::Vec3 from{0}, to{0};
    bool worldSpace = false;
    engine::Curve m_heightCurve;
    float Height = 5;

    static TweenPositionY* Begin(engine::SceneObject* object, float duration, engine::Vec3 to,
                                 bool worldSpace = false);
    static TweenPositionY* BeginOffset(engine::SceneObject* object, float duration, engine::Vec3 offset);
    static engine::Curve CreateMoveCuve(float scaleTime);
    engine::Vec3 value() const { return worldSpace ? node()->position() : node()->localPosition(); }
    void SetValue(engine::Vec3 v) { worldSpace ? node()->SetPosition(v) : node()->SetLocalPosition(v); }
    void Step(float factor, bool finished) override;
    void SetStartToCurrentValue() override { from = value(); }
    void SetEndToCurrentValue() override { to = value(); }
    void SetCurrentValueToStart() { SetValue(from); }
    void SetCurrentValueToEnd() { SetValue(to); }

    static void Describe(engine::Class<TweenPositionY>& c);
};
