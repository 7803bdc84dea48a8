#pragma once
#include "engine/interface/widgets.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "ui/animation/motion_curves.h"

// Pops up, fades and moves its object along curves. It starts from the object's pose at time 0 and stays on the
// object for the next time.
class UIAnimationPopup : public engine::Component, public MotionCurves {
public:
    using Callback = engine::Delegate<void()>;

    void Play();  // what the curves hold, from the start
    void Stop();  // back to the pose at time 0; the callback isn't called
    void SetAnimationFrame() {
    }  // scripts call it when they have changed a curve; the keys are read where they stand
    float GetAnimationTime() const { return Duration(); }

    Callback CallBack;            // at each end
    engine::Vec2 originalPos{0};  // where x and y count from
    bool Loop = false;

    // What it works on, found on its object when it wakes.
    engine::Ref<engine::CanvasGroup> AlphaObj;
    engine::Ref<engine::RectNode> rectTransform;
    engine::Ref<engine::RectNode> Frame;    // the child of that name takes the scale …
    engine::Ref<engine::Canvas> scalerObj;  // … else a canvas that scales what it holds, …
    float scalerWidth = 0;                  // … by this width of its reference

    float mDuration = 0;
    float mElapsedTime = 0;
    bool IsPlaying() const { return bPlaying; }

    void OnWake() override;

    static void Describe(engine::Class<UIAnimationPopup>& c);

private:
    void SetPlaying(bool playing);
    void Advance();
    void Evaluate(float time);
    void Scale(float scale);
    bool bPlaying = false;
};

// Starts animations by kind: the scripts' "GetAnimationCfg" names the template that holds a kind's curves.
class UIAnimationMgr : public engine::Single<UIAnimationMgr> {
public:
    enum Kind { kPopup = 1, kSlideIn = 20 };

    void PlayAnimation(engine::SceneObject& target, const UIAnimationPopup::Callback& done, int kind, float x,
                       float y);
    void PlayAni(engine::SceneObject& target, const UIAnimationPopup::Callback& done, int kind, float x, float y) {
        PlayAnimation(target, done, kind, x, y);
    }
    void StopAni(engine::SceneObject& target);

    static void Describe(engine::Class<UIAnimationMgr>& c);
};
