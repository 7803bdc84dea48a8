/*
 * Counts a displayed number towards a new value. SetValue stores both ends and the time left,
 * OnTick works out the value in between, and Show writes it as text through TextOf, which a
 * subclass can replace.
 */
#include "ui/widgets/number_scroll.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "lua/script_fn.h"

// ---- NumberScroll

void NumberScroll::OnWake() {
    if (!TextShow) TextShow = Get<engine::Text>();
}

// The lower limit keeps the division in OnTick away from zero.
float NumberScroll::Duration() const { return std::max(0.1f, ScrollTime); }

void NumberScroll::SetValue(std::int64_t value, bool ani) {
    mOldValue = ani ? mValue : value;
    mValue = value;
    mScrollCount = ani ? Duration() : 0;
    if (!ani) Show(value);
}

// The last step shows `mValue` itself, because a large sum would lose digits in a `double`.
void NumberScroll::OnTick() {
    if (mScrollCount <= 0) return;
    mScrollCount = std::max(0.0f, mScrollCount - float(engine::Clock::Delta()));
    // From 100 to 200 in 0.5 seconds, with 0.2 left, left is 0.4 and 160 is shown. The limit of 1
    // matters if ScrollTime is shortened during the count.
    const double left = std::min(1.0f, mScrollCount / Duration()), way = double(mValue) - double(mOldValue);
    const std::int64_t now = left > 0 ? engine::TruncToInt64(double(mOldValue) + way * (1 - left)) : mValue;
    if (now != mShowValue) Show(now);
}

void NumberScroll::Show(std::int64_t value) {
    mShowValue = value;
    if (!TextShow) TextShow = Get<engine::Text>();
    if (TextShow) TextShow->text = TextOf(value);
}

std::string NumberScroll::TextOf(std::int64_t value) const { return engine::ToText(value); }

// ---- NumberScrollPower

std::string NumberScrollPower::GetPowerText(double v) {
    static ScriptFn<std::string(double)> powerToText{"Common.PowerToText", Bind::EachCall};
    return powerToText.Or(engine::ToText(engine::TruncToInt64(std::floor(v))), v);
}
