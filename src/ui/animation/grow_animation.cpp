/*
 * Fills a bar in timed rounds. `ShowGrowAnimation` stores the goal and begins the first round,
 * `OnTick` moves the level, and a finished round leads to `EndRound`, which begins the next one,
 * or to `End`.
 */
#include "ui/animation/grow_animation.h"

#include <algorithm>

#include "engine/objects/frame.h"

namespace {
constexpr float kShort = 0.5f, kLong = 1;  // seconds for filling the bar once
}

void VRN_GrowAnimation::OnWake() { Bar(); }

engine::Image* VRN_GrowAnimation::Bar() {
    if (!ShowImage) ShowImage = Get<engine::Image>();
    return ShowImage.Get();
}

void VRN_GrowAnimation::SetProgress(float p) {
    if (auto* bar = Bar()) bar->fillAmount = p;
}

// From level 0.6 with `p` 0.3 and `full` 2, the rounds are 0.6 to 1 in 0.5 s, 0 to 1 in 1 s and 0
// to 0.3 in 0.5 s. The callback gets 1, 2 and 0.
void VRN_GrowAnimation::ShowGrowAnimation(float p, int full, const Callback& fullcall) {
    const auto* bar = Bar();
    if (!bar) return;
    _fullTime = full;
    // With no full round and `p` below the level, start and end are equal, so the bar jumps to `p`
    // and doesn't run backwards.
    _start = full == 0 ? std::min(p, bar->fillAmount) : bar->fillAmount;
    _end = p;
    _funllCall = fullcall;
    _fullCount = 0;
    Begin(full > 0 ? kShort : kLong);
}

void VRN_GrowAnimation::OnTick() {
    if (_count <= 0) return;
    // Ends at exactly 0, so that the last step shows `target` itself.
    _count = std::max(0.0f, _count - float(engine::Clock::Delta()));
    const float target = _fullTime > 0 ? 1 : _end;
    SetProgress(_start + (target - _start) * (_countMax - _count) / _countMax);
    if (_count > 0) return;
    if (_fullTime > 0)
        EndRound();
    else
        End();
}

// The callbacks run last and from a copy, because they may start the next animation.
void VRN_GrowAnimation::EndRound() {
    --_fullTime;
    _start = 0;
    ++_fullCount;
    Begin(_fullTime > 0 ? kLong : kShort);
    if (const Callback call = _funllCall; call.Alive()) call(_fullCount);
}

void VRN_GrowAnimation::End() {
    const Callback call = _funllCall;
    if (!call.Alive()) return;
    ++_fullCount;
    if (_end >= 1) call(_fullCount);
    call(0);
}
