/*
 * Moves two kinds of bar from their ticks: one follows the real time since SetInfo and fires an
 * event at the end, the other adds Speed times the frame's time.
 */
#include "ui/widgets/progress.h"

#include <cmath>

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"

// ---- CommonProgress

void CommonProgress::SetInfo(int time) {
    delTime = time / 1000.0;
    dt = engine::Clock::RealTime();
}

void CommonProgress::OnTick() {
    if (delTime <= 0) return;
    const double elapsed = engine::Clock::RealTime() - dt;
    if (elapsed <= delTime) {
        if (sliderImage) sliderImage->fillAmount = float(elapsed / delTime);
        return;
    }
    // Cleared before the event, so that a listener can start the bar again with SetInfo.
    delTime = 0;
    Fire(GE_CC_SliderTimeOver, EventParameter::Get());
}

// ---- VRN_CommonProgressSlider

void VRN_CommonProgressSlider::SetValue(float start, float end) {
    startValue = interal > 0 ? start : end;  // with no time to fill, jump to the end
    endValue = end;
    Speed = std::abs(end - start) / interal;
    bMove = true;
}

void VRN_CommonProgressSlider::OnTick() {
    if (!bMove || !Image) return;
    if (endValue > startValue) {
        startValue += Speed * float(engine::Clock::Delta());
        Image->fillAmount = startValue;
    } else {
        // Also ends a rise: the last step may overshoot, and the next tick sets the exact end.
        Image->fillAmount = endValue;
        bMove = false;
    }
}
