#pragma once
#include <algorithm>

#include "engine/objects/frame.h"
#include "engine/services/date_time.h"

// A time on the device's clock, precise to 100 ns. `DateTime` has the whole seconds, and scripts see only these.
struct Moment : engine::DateTime {
    int ticks = 0;  // fraction of the second, in units of 100 ns

    static Moment Now() { return {engine::DateTime::Now(), int(engine::Clock::UtcTicks() % kSecond)}; }
    double SecondsSince() const {
        const Moment now = Now();
        return double(now.ToUnix() - ToUnix()) + double(now.ticks - ticks) / kSecond;
    }

private:
    static constexpr int kSecond = 10'000'000;
};

// Returns how many of `seconds` are left after `passed` seconds. Never more than `seconds`, even when the clock
// was set back.
inline int SecondsLeft(int seconds, double passed) {
    return std::clamp(engine::TruncToInt(double(seconds) - std::trunc(passed)), 0, std::max(seconds, 0));
}

template <>
struct engine::Convert<Moment> : Convert<DateTime> {
    static void To(Value& out, const Moment& v) { Convert<DateTime>::To(out, v); }
    static Moment From(const Value& v) { return {Convert<DateTime>::From(v)}; }
};
