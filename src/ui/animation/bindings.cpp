#include "engine/objects/class.h"
#include "ui/animation/sprite_animation.h"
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
    c.Property("bPlaying", &UIAnimationPopup::IsPlaying);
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
    MEMBERS(c, Method, Load, ReLoad, Play, Stop, SetShowObj);
}

void RegisterUiAnimation(engine::Registry& registry) {
    registry.Add<UIAnimationPopup>();
    registry.Add<UIAnimationMgr>();
    registry.Add<SpriteAnimation>();
}
