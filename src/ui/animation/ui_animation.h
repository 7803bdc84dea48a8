#pragma once
#include "engine/interface/widgets.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "ui/animation/motion_curves.h"

// Scales, fades and moves its object along curves, for example when a dialog pops up. The component stays on the
// object and is used again for its next animation.
class UIAnimationPopup : public engine::Component, public MotionCurves {
public:
    using Callback = engine::Delegate<void()>;

    void Play();  // plays the curves from the start
    void Stop();  // returns to the pose at time 0 and doesn't call `CallBack`
    // Does nothing. Scripts call it after changing a curve, but the curves are read directly.
    void SetAnimationFrame() {}
    float GetAnimationTime() const { return Duration(); }

    Callback CallBack;            // called at the end, and after each loop
    engine::Vec2 originalPos{0};  // added to the values of the x and y curves
    bool Loop = false;

    // The parts that are animated, found on the object when the component wakes.
    engine::Ref<engine::CanvasGroup> AlphaObj;
    engine::Ref<engine::RectNode> rectTransform;
    engine::Ref<engine::RectNode> Frame;    // the child "Frame", which is scaled; null when it is missing
    engine::Ref<engine::Canvas> scalerObj;  // zoomed in place of a missing `Frame`
    float scalerWidth = 0;                  // reference width of the canvas without the zoom

    float mDuration = 0;
    float mElapsedTime = 0;
    bool IsPlaying() const { return bPlaying; }
    void Evaluate(float time);  // shows the pose at this time; on an inactive object, when it is active again

    void OnWake() override;
    void OnActivate() override;

    static void Describe(engine::Class<UIAnimationPopup>& c);

private:
    void SetPlaying(bool playing);
    void Advance();
    void Scale(float scale);
    bool bPlaying = false;
    bool missedPose_ = false;  // the object was inactive at the last `Evaluate`
};

// Starts animations by kind. The script function "GetAnimationCfg" returns the path of the template with the
// curves of a kind.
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
