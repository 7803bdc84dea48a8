#include "combat/tween_position_y.h"

TweenPositionY* TweenPositionY::Begin(engine::SceneObject* object, float duration, engine::Vec3 to,
                                      bool worldSpace) {
    return Tweener::Begin<TweenPositionY>(object, duration, [&](TweenPositionY& tween) {
        tween.worldSpace = worldSpace;
        tween.from = tween.value();
        tween.to = to;
        tween.m_heightCurve = CreateMoveCuve(1);
        tween.style = engine::TweenStyle::Once;
        tween.ignoreTimeScale = false;
    });
}

TweenPositionY* TweenPositionY::BeginOffset(engine::SceneObject* object, float duration, engine::Vec3 offset) {
    return object ? Begin(object, duration, object->node()->position() + offset, true) : nullptr;
}

engine::Curve TweenPositionY::CreateMoveCuve(float scaleTime) {
    const float slope = 5 / scaleTime;
    return engine::Curve({{0, 0, slope, slope}, {scaleTime * 0.5f, 1, 0, 0}, {scaleTime, 0.2f, -slope, -slope}});
}

void TweenPositionY::Step(float factor, bool) {
    const engine::Vec3 on = from * (1 - factor) + to * factor;
    SetValue({on.x, on.y + m_heightCurve.At(factor) * Height, on.z});
}
