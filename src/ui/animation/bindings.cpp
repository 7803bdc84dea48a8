#include "engine/interface/widgets.h"
#include "engine/objects/class.h"
#include "ui/animation/effect_playback.h"
#include "ui/animation/grow_animation.h"
#include "ui/animation/sprite_animation.h"
#include "ui/animation/transform_animation.h"
#include "ui/animation/tween_attr.h"
#include "ui/animation/ui_animation.h"

void UIAnimationPopup::Describe(engine::Class<UIAnimationPopup>& c) {
    c.Name("UIAnimationPopup").Base<engine::Component>();
    c.Template("ScaleAnimation", &UIAnimationPopup::scale)
        .Template("AlphaAnimation", &UIAnimationPopup::alpha)
        .Template("PosXAnimation", &UIAnimationPopup::x)
        .Template("PosYAnimaton", &UIAnimationPopup::y);
    MEMBERS(c, Template, Loop);
    MEMBERS(c, Field, CallBack, originalPos, AlphaObj, rectTransform, Frame, scalerObj, scalerWidth, mDuration,
            mElapsedTime);
    c.Property("bPlaying", &UIAnimationPopup::IsPlaying, &UIAnimationPopup::SetPlaying);
    MEMBERS(c, Method, Play, Stop, GetAnimationTime, SetAnimationFrame);
}

void UIAnimationMgr::Describe(engine::Class<UIAnimationMgr>& c) {
    c.Name("UIAnimationMgr");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, PlayAnimation, PlayAni, StopAni);
}

void SpriteAnimation::Describe(engine::Class<SpriteAnimation>& c) {
    c.Name("SpriteAnimation").Base<engine::Component>();
    MEMBERS(c, Template, SpriteName, StartIndex, Number, Frames, FrameGap, CycleGap, Delay, PlayOnAwake, Loop,
            LoopGapShow, AutoNativeSize, Show);
    MEMBERS(c, Field, isPlaying);
    MEMBERS(c, ReadOnly, _index, _state, _stateCount);
    MEMBERS(c, Method, Load, ReLoad, Play, Stop, SetShowObj);
}

void TransformAnimation::Describe(engine::Class<TransformAnimation>& c) {
    c.Name("TransformAnimation").Base<engine::Component>();
    MEMBERS(c, Template, MoveUnit, OriPosition, DestPostion, SetInitPos, CurveMoveX, CurveMoveY, CurveScaleX,
            CurveScaleY, CurveRotateZ, SetPos, PlayOnAwake, Loop);
    MEMBERS(c, Field, m_Count, m_Duration, m_IsPlaying);
    c.Property("m_ControlT", &TransformAnimation::node);
    c.Property("m_ControlRT", [](TransformAnimation& animation) { return animation.node()->AsRect(); });
    c.Property("InitPosition", &TransformAnimation::InitPosition, &TransformAnimation::SetInitPosition);
    MEMBERS(c, Property, Duration);
    MEMBERS(c, Method, ResetInitPosition, Play, Evaluate);
}

void ScaleAni::Describe(engine::Class<ScaleAni>& c) {
    c.Name("ScaleAni").Base<engine::Component>();
    MEMBERS(c, Template, CurveX, CurveY, PlayOnAwake, Target);
    MEMBERS(c, Property, Duration);
    MEMBERS(c, Method, Play, Evaluate);
}

void VRN_GrowAnimation::Describe(engine::Class<VRN_GrowAnimation>& c) {
    c.Name("VRN_GrowAnimation").Base<engine::Component>();
    MEMBERS(c, Template, ShowImage);
    MEMBERS(c, Method, ShowGrowAnimation, SetProgress);
}

// ---- effects

void UVAnimation::Describe(engine::Class<UVAnimation>& c) {
    c.Name("UVAnimation").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, pauseTimer, uvDefaultTiling, uvDefaultOffset, uvOffsetSpeed, matDefaultColor);
}

void ParAniPlay::Describe(engine::Class<ParAniPlay>& c) {
    c.Name("ParAniPlay").Base<engine::Component>();
    MEMBERS(c, Method, PlayOnce, PlayLoop);
}

void TrailAnimationCtrl::Describe(engine::Class<TrailAnimationCtrl>& c) {
    c.Name("TrailAnimationCtrl").TemplatesOnly().Base<engine::Component>();
    MEMBERS(c, Template, gap);
}

void RendererQueueEdit::Describe(engine::Class<RendererQueueEdit>& c) {
    c.Name("RendererQueueEdit").Base<engine::Component>();
    MEMBERS(c, Template, RenderQueue);
    MEMBERS(c, Method, SetRenderer);
}

// ---- tweens

void TweenAttr::Describe(engine::Class<TweenAttr>& c) {
    c.Name("TweenAttr").Base<engine::Tweener>();
    MEMBERS(c, Template, from, to);
    MEMBERS(c, Field, count, fnAttr);
    MEMBERS(c, Static, Begin);
    c.Property("value", &TweenAttr::value, &TweenAttr::SetValue);
}

void TweenAttr2::Describe(engine::Class<TweenAttr2>& c) {
    c.Name("TweenAttr2").Base<TweenAttr>();
    MEMBERS(c, Static, Begin);
}

void RegisterUiAnimation(engine::Registry& registry) {
    registry.Add<UIAnimationPopup>();
    registry.Add<UIAnimationMgr>();
    registry.Add<SpriteAnimation>();
    registry.Add<TransformAnimation>();
    registry.Add<ScaleAni>();
    registry.Add<VRN_GrowAnimation>();
    registry.Add<UVAnimation>();
    registry.Add<ParAniPlay>();
    registry.Add<TrailAnimationCtrl>();
    registry.Add<RendererQueueEdit>();
    registry.Add<TweenAttr>();
    registry.Add<TweenAttr2>();
}
