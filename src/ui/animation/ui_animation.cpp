/*
 * Plays the curves of a template on a target object. `PlayAnimation` copies the curves into the
 * target's `UIAnimationPopup`, whose `Play` shows time 0 and starts a repeated call of `Advance`.
 * `Advance` adds time, lets `Evaluate` write the pose and reports the end. An inactive object gets
 * no pose; `missedPose_` makes `OnActivate` catch up from `mElapsedTime`.
 */
#include "ui/animation/ui_animation.h"

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "lua/script_fn.h"

// ---- UIAnimationMgr

void UIAnimationMgr::PlayAnimation(engine::SceneObject& target, const UIAnimationPopup::Callback& done, int kind,
                                   float x, float y) {
    static ScriptFn<std::string(int)> getPath{"GetAnimationCfg", Bind::EachCall};
    auto* popup = target.GetOrAdd<UIAnimationPopup>();
    const auto source = CoreEntry::gResLoader()->LoadResource(getPath.Or("", kind));
    const auto* curves = source ? source->Root()->Get<UIAnimationPopup>() : nullptr;
    // Without curves the target keeps what it was playing, and `done` isn't called.
    if (!curves) return;
    // The cast limits the copy to the curves. A copy of the whole component would also replace the
    // target's own parts and playing state.
    static_cast<MotionCurves&>(*popup) = *curves;
    popup->Loop = curves->Loop;
    // Callback and position are set before `Play`, which already places the element for time 0.
    popup->CallBack = done;
    popup->originalPos = {x, y};
    popup->Play();
}

void UIAnimationMgr::StopAni(engine::SceneObject& target) {
    if (auto* popup = target.Get<UIAnimationPopup>()) popup->Stop();
}

// ---- UIAnimationPopup

void UIAnimationPopup::OnWake() {
    AlphaObj = object()->GetOrAdd<engine::CanvasGroup>();
    rectTransform = node()->AsRect();
    const engine::Node* frame = node()->Child("Frame");
    Frame = frame ? frame->AsRect() : nullptr;
    scalerWidth = float(engine::Device().screenWidth);
    auto* canvas = object()->Get<engine::Canvas>();
    // Without a usable reference size `scalerObj` stays null, and `Scale` falls back to the
    // element itself.
    if (!canvas || canvas->referenceSize().x <= 0) return;
    scalerObj = canvas;
    scalerWidth = canvas->referenceSize().x;
}

// An element that was hidden while it popped up would stay small and transparent.
void UIAnimationPopup::OnActivate() {
    if (missedPose_) Evaluate(mElapsedTime);
}

void UIAnimationPopup::Play() {
    mDuration = Duration();
    mElapsedTime = 0;
    Evaluate(0);
    SetPlaying(true);
}

void UIAnimationPopup::Stop() {
    // Reset before `Evaluate`, because an inactive object shows the pose of this time when it
    // becomes active.
    mElapsedTime = 0;
    Evaluate(0);
    SetPlaying(false);
}

// Uses a repeated call in place of `OnTick`, so that time goes on while the object is inactive.
void UIAnimationPopup::SetPlaying(bool playing) {
    bPlaying = playing;
    // Cancelled on a start too, or a replay would leave two repeated calls and time would run
    // twice as fast.
    CancelCalls<&UIAnimationPopup::Advance>();
    if (playing) CallEvery<&UIAnimationPopup::Advance>(0, 0);
}

void UIAnimationPopup::Advance() {
    constexpr float kLongestStep = 0.03f;  // seconds; after a long frame the animation continues without a jump
    mElapsedTime += std::min(kLongestStep, float(engine::Clock::Delta()));
    Evaluate(mElapsedTime);
    if (mElapsedTime < mDuration) return;
    // The state is updated before the callback, which may start the next animation.
    if (Loop)
        mElapsedTime = 0;
    else
        SetPlaying(false);
    // Runs from a copy, because a callback that calls `PlayAnimation` for this object replaces
    // `CallBack`.
    if (const Callback done = CallBack; done.Alive()) done();
}

// Writes only what has a curve with keys; the rest keeps its present value. With `originalPos.x`
// 100 and a curve value of -20, x becomes 80.
void UIAnimationPopup::Evaluate(float time) {
    missedPose_ = !object()->Active();
    if (missedPose_ || !rectTransform) return;
    if (AlphaObj && !alpha.Keys().empty()) AlphaObj->alpha = alpha.At(time);
    const bool movesX = !x.Keys().empty(), movesY = !y.Keys().empty();
    const engine::Vec2 at = rectTransform->anchoredPosition();
    if (movesX || movesY)
        rectTransform->SetAnchoredPosition(
            {movesX ? originalPos.x + x.At(time) : at.x, movesY ? originalPos.y + y.At(time) : at.y});
    if (!scale.Keys().empty()) Scale(scale.At(time));
}

// Scales the first part that exists: `Frame`, the canvas, or the element itself. The parameter
// hides the curve of the same name.
void UIAnimationPopup::Scale(float scale) {
    constexpr float kSmallest = 0.00001f;
    if (Frame) {
        Frame->SetLocalScale({scale, scale, 1});
    } else if (scalerObj) {
        scalerObj->SetReferenceSize({scalerWidth, scalerObj->referenceSize().y});
        // A curve value of 0 becomes 0.00001, so the canvas never gets a zoom of 0 or less.
        scalerObj->SetZoom(std::max(scale, kSmallest));
    } else {
        rectTransform->SetLocalScale({scale, scale, 1});
    }
}
