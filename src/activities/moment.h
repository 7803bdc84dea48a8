#pragma once
#include <algorithm>

#include "engine/objects/frame.h"
#include "engine/services/date_time.h"

// A time on the device's clock. Kept in UTC, because the player may travel to another time zone. Scripts see it as
// a `DateTime`, with whole seconds.
struct Moment {
    std::int64_t ticks;  // as from `Clock::UtcTicks`

    static Moment Now() { return {engine::Clock::UtcTicks()}; }
    double SecondsSince() const { return double(engine::Clock::UtcTicks() - ticks) / kSecond; }

    static constexpr std::int64_t kSecond = 10'000'000;
    static constexpr std::int64_t kYear1970 = 62'135'596'800;  // in seconds since year 1
};

// Returns how many of `seconds` are left after `passed` seconds. Never more than `seconds`, even when the clock
// was set back.
inline int SecondsLeft(int seconds, double passed) {
    return std::clamp(engine::TruncToInt(double(seconds) - std::trunc(passed)), 0, std::max(seconds, 0));
}

template <>
struct engine::Convert<Moment> : Convert<DateTime> {
    static void To(Value& out, const Moment& v) {
        Convert<DateTime>::To(out, DateTime::FromUnix(v.ticks / Moment::kSecond - Moment::kYear1970));
    }
    static Moment From(const Value& v) {
        return {(Convert<DateTime>::From(v).ToUnix() + Moment::kYear1970) * Moment::kSecond};
    }
};
