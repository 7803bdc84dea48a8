/*
 * Moves values over time in two ways. A Tweener component adds up its own seconds in OnAnimate and
 * turns them into a factor that goes through Sample to Step. A Tween holds a queue of parts, and
 * Add enters it in one shared list, which AdvanceTweens walks. Both remember the frame number of
 * their start and skip that frame. A chain leaves the list once its parts are used up, it is
 * stopped or its target is gone.
 */
#include "engine/show/tween.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/rect_node.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/objects/world.h"

namespace engine {

// ---- components ------------------------------------------------------------------------------------------

Tweener* Tweener::Existing(SceneObject& object, const std::type_info& type) {
    // The class must match exactly, so a tweener of a derived class isn't taken over. One that is
    // being removed is passed over too, and Begin then adds a new one instead of restarting it.
    for (const auto& found : object.GetAll<Tweener>()) {
        Tweener& tweener = *found;
        if (typeid(tweener) == type && !World::IsRemoving(tweener)) return &tweener;
    }
    return nullptr;
}

void Tweener::Restart(float seconds) {
    duration = seconds;
    elapsed_ = 0;
    startFrame_ = Clock::FrameNumber();
    // A duration of 0, a negative one and NaN all fail this test. They disable the tweener and go
    // straight to factor 1.
    SetEnabled(seconds > 0);
    if (!(seconds > 0)) Sample(1, true);
}

void Tweener::OnPresence(bool here) {
    // Only a Once run that reached its end sets the flag. A tweener switched off halfway therefore
    // continues from where it was.
    if (here && std::exchange(hasEnded_, false)) elapsed_ = 0;
}

void Tweener::Sample(float factor, bool finished) {
    // The last factor of 1 goes through the curve as well, so the final value depends on what the
    // curve gives at 1.
    Step(easing.Keys().empty() ? factor : easing.At(factor), finished);
}

// With a delay of 0.5, a duration of 2 and 3 seconds elapsed, time is 2.5 and rounds is 1.25. Once
// has ended, Loop samples 0.25, and PingPong is on its way back at 0.75.
void Tweener::OnAnimate() {
    // A tweener that was passed to `Destroy` must not move its object any more, which may already have been placed
    // elsewhere.
    if (startFrame_ == Clock::FrameNumber() || World::IsRemoving(*this)) return;
    double dt = ignoreTimeScale ? Clock::UnscaledDelta() : Clock::Delta();
    if (dt <= 0) return;
    elapsed_ += dt;
    double time = elapsed_ - double(delay);
    if (time < 0) return;
    double rounds = duration > 0 ? time / double(duration) : 1;
    if (style == TweenStyle::Once) {
        if (rounds < 1) return Sample(float(rounds), false);
        // Set before the switch-off, so that enabling it again, even from within Step, begins at
        // 0.
        hasEnded_ = true;
        SetEnabled(false);  // first, because `Step` may start it again
        return Sample(1, true);
    }
    double part = std::fmod(rounds, 1.0);
    bool back = style == TweenStyle::PingPong && std::fmod(rounds, 2.0) >= 1;
    Sample(float(back ? 1 - part : part), false);
}

TweenPosition* TweenPosition::Begin(SceneObject* object, float duration, Vec3 to, bool worldSpace) {
    return Tweener::Begin<TweenPosition>(object, duration, [&](TweenPosition& t) {
        // Must come first, because value() reads worldSpace to choose between world and local
        // position.
        t.worldSpace = worldSpace;
        t.from = t.value();
        t.to = to;
    });
}

TweenScale* TweenScale::Begin(SceneObject* object, float duration, Vec3 to) {
    return Tweener::Begin<TweenScale>(object, duration, [&](TweenScale& t) {
        t.from = t.node()->localScale();
        t.to = to;
    });
}

// ---- chains of steps -------------------------------------------------------------------------------------

struct Tweens : Single<Tweens> {
    std::vector<Tween::Ptr> all;

    static bool Moves(const Tween& tween, const Node* target) {
        return tween.Running() && tween.target_ == target;
    }
    // Callbacks may start chains and so grow the list, which is why the loop walks a copy. Chains
    // that were stopped or lost their target still have parts. Clearing these releases their
    // callbacks and leaves emptiness as the one test for removal.
    void Advance() {
        auto snapshot = all;
        for (auto& tween : snapshot)
            if (tween->startFrame_ != Clock::FrameNumber()) tween->Advance(Clock::Delta());
        for (auto& tween : all)
            if (!tween->Running()) tween->parts_.clear();
        std::erase_if(all, [](auto& tween) { return tween->parts_.empty(); });
    }
};

Tween::Ptr Tween::On(Node* target) {
    auto tween = std::make_shared<Tween>();
    tween->target_ = target;
    return tween;
}

// A chain that ended in this frame may still be in the list; entering it twice would advance it
// twice per frame. Parts added to a running chain don't change its start frame.
Tween::Ptr Tween::Add(Part part) {
    if (!Running()) {  // the first part, or another one after the chain has ended
        startFrame_ = Clock::FrameNumber();
        auto& all = Tweens::Instance()->all;
        if (std::find(all.begin(), all.end(), shared_from_this()) == all.end()) all.push_back(shared_from_this());
    }
    parts_.push_back(std::move(part));
    return shared_from_this();
}

Tween::Ptr Tween::Float(float from, float to, float seconds, Delegate<void(float)> step) {
    return Add({Kind::Float, seconds, Vec3(from), Vec3(to), std::move(step)});
}
Tween::Ptr Tween::Then(Delegate<void()> callback) { return Add({Kind::Call, 0, {}, {}, {}, std::move(callback)}); }

// Has to choose the same space as Apply, or a movement would start from a value that doesn't fit
// what is written.
Vec3 Tween::Current(Kind kind) const {
    if (kind == Kind::Scale) return target_->localScale();
    const RectNode* rect = kind == Kind::MoveAnchored && target_ ? target_->AsRect() : nullptr;
    if (rect) return rect->anchoredPosition3D();
    return kind == Kind::Move ? target_->position() : target_->localPosition();
}

void Tween::Apply(const Part& part, float factor) {
    Vec3 value = part.from * (1 - factor) + part.to * factor;
    switch (part.kind) {
        case Kind::Move:
            return target_->SetPosition(value);
        case Kind::Scale:
            return target_->SetLocalScale(value);
        case Kind::MoveAnchored:
            if (RectNode* rect = target_ ? target_->AsRect() : nullptr) return rect->SetAnchoredPosition3D(value);
            return target_->SetLocalPosition(value);
        case Kind::Float:
            if (part.step.Alive()) part.step(value.x);
            return;
        case Kind::Call:
            if (part.callback.Alive()) part.callback();
    }
}

// With parts of 0.3 and 0.2 seconds and a dt of 0.4, the first part is applied at factor 1, and
// the second gets the remaining 0.1 and is applied at 0.5. While dt is 0, even parts without
// duration wait.
void Tween::Advance(double dt) {
    if (dt <= 0) return;
    elapsed_ += dt;
    while (Running()) {
        if (!partBegun_) {
            Part& begun = parts_.front();
            // Relies on the order of Kind: those before Float read their start from the target,
            // while Float brings its own.
            if (begun.kind < Kind::Float) begun.from = Current(begun.kind);
            partBegun_ = true;
        }
        Part part = parts_.front();  // a copy, because callbacks may add parts
        // Written as a negation so that a NaN duration also counts as done, like 0 or less.
        bool done = !(elapsed_ < double(part.seconds));
        if (done) {
            elapsed_ -= std::max(0.0, double(part.seconds));  // the next part gets the remaining time
            partBegun_ = false;
            // Removed before it is applied: if the last part's callback adds another, the loop
            // goes on with that one in the same frame.
            parts_.erase(parts_.begin());
        }
        Guard("a tween", [&] { Apply(part, done ? 1 : float(elapsed_ / double(part.seconds))); });
        if (!done) return;
    }
    elapsed_ = 0;  // a part that is added later starts at 0
}

bool Tweening(const Node* target) {
    if (!target || !Tweens::Exists()) return false;
    auto& all = Tweens::Instance()->all;
    return std::any_of(all.begin(), all.end(), [&](auto& tween) { return Tweens::Moves(*tween, target); });
}

// Only marks the chains and leaves the list alone, so a callback may call it during Advance.
void StopTweens(const Node* target) {
    if (!target || !Tweens::Exists()) return;
    for (auto& tween : Tweens::Instance()->all)
        if (Tweens::Moves(*tween, target)) tween->Stop();
}

void AdvanceTweens() {
    if (Tweens::Exists()) Tweens::Instance()->Advance();
}

}  // namespace engine
