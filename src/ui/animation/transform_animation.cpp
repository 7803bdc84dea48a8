/*
 * Two components that pose an object along curves. In both, `Play` takes the length of the longest
 * curve, enables the component and shows time 0; `OnTick` then adds time and calls `Evaluate`.
 * After the end, the next tick disables the component. `TransformAnimation` also keeps a base
 * position, to which its move curves are added.
 */
#include "ui/animation/transform_animation.h"

#include <algorithm>

#include "engine/objects/frame.h"

using engine::Vec2;
using engine::Vec3;

// ---- TransformAnimation

void TransformAnimation::OnWake() {
    InitPosition();
    if (PlayOnAwake) Play();
}

// Interface elements are placed by their anchored position, other objects by their local position.
Vec3 TransformAnimation::Place() const {
    const engine::RectNode* rect = node()->AsRect();
    return rect ? rect->anchoredPosition3D() : node()->localPosition();
}
void TransformAnimation::SetPlace(Vec3 place) {
    if (engine::RectNode* rect = node()->AsRect())
        rect->SetAnchoredPosition(Vec2(place));
    else
        node()->SetLocalPosition(place);
}

void TransformAnimation::ResetInitPosition() {
    initPosition_ = SetInitPos ? DestPostion : Place();
    // Needs `initPosition_` to be set already, because `Place` gives another position after this
    // move.
    if (SetInitPos && node()->AsRect()) SetPlace(OriPosition);
}

// Computed on first use, because a panel's script may play the animation before this component wakes.
Vec3 TransformAnimation::InitPosition() {
    if (!initPosition_) ResetInitPosition();
    return *initPosition_;
}
void TransformAnimation::SetInitPosition(Vec3 position) {
    // Called for its side effect: with `SetInitPos`, the first computation moves an interface
    // element to `OriPosition`. Once `initPosition_` has a value, that would no longer happen.
    InitPosition();
    initPosition_ = position;
}

void TransformAnimation::Play() {
    m_Count = 0;
    m_Duration = 0;
    for (const auto* curve : {&CurveMoveX, &CurveMoveY, &CurveScaleX, &CurveScaleY, &CurveRotateZ})
        m_Duration = std::max(m_Duration, curve->LastTime());
    m_IsPlaying = true;
    // An animation that ended has disabled its component, so a replay must enable it again.
    SetEnabled(true);
    Evaluate(0);
}

// With a `MoveUnit` of 100, a move value of 0.5 places the object 50 units from its base position.
// A rotation value of 0.25 turns it by 90 degrees. The z scale is kept.
void TransformAnimation::Evaluate(float t) {
    const Vec3 from = InitPosition();
    if (SetPos) SetPlace(from + Vec3(CurveMoveX.At(t) * MoveUnit.x, CurveMoveY.At(t) * MoveUnit.y, 0));
    node()->SetLocalScale({CurveScaleX.At(t), CurveScaleY.At(t), node()->localScale().z});
    node()->SetLocalEulerAngles({0, 0, 360 * CurveRotateZ.At(t)});
}

void TransformAnimation::OnTick() {
    constexpr float kLongestStep = 0.03f;  // seconds; after a long frame the animation continues without a jump
    if (!m_IsPlaying) return SetEnabled(false);
    m_Count += std::min(kLongestStep, float(engine::Clock::Delta()));
    Evaluate(m_Count);
    if (m_Count < m_Duration) return;
    if (Loop)
        m_Count = 0;
    else
        m_IsPlaying = false;
}

// ---- ScaleAni

void ScaleAni::OnWake() {
    if (PlayOnAwake) Play();
}

void ScaleAni::Play() {
    _count = 0;
    _duration = std::max(CurveX.LastTime(), CurveY.LastTime());
    _playing = true;
    SetEnabled(true);
    Evaluate(0);
}

// Finds the default target on first use, so a script can call this before the object wakes. An
// object that is no interface element is left as it is.
void ScaleAni::Evaluate(float t) {
    if (!Target) Target = node()->AsRect();
    if (Target) Target->SetLocalScale({CurveX.At(t), CurveY.At(t), 1});
}

void ScaleAni::OnTick() {
    if (!_playing) return SetEnabled(false);
    // Takes the whole frame time, unlike `TransformAnimation`, so a long frame skips part of the
    // curve.
    _count += float(engine::Clock::Delta());
    Evaluate(_count);
    _playing = _count < _duration;
}
