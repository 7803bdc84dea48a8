#pragma once
#include <algorithm>

#include "engine/objects/frame.h"
#include "engine/services/date_time.h"

// A moment on the device's clock, with the fraction that its date doesn't show. Scripts see the date.
struct Moment : engine::DateTime {
    int ticks = 0;  // of 100 ns, in its second

    static Moment Now() { return {engine::DateTime::Now(), int(engine::Clock::UtcTicks() % kSecond)}; }
    double SecondsSince() const {
        const Moment now = Now();
        return double(now.ToUnix() - ToUnix()) + double(now.ticks - ticks) / kSecond;
    }

private:
    static constexpr int kSecond = 10'000'000;
};

// What is left of a time that began at that moment. A clock that was set back adds nothing.
inline int SecondsLeft(int seconds, double passed) {
    return std::clamp(engine::TruncToInt(double(seconds) - std::trunc(passed)), 0, std::max(seconds, 0));
}

template <>
struct engine::Convert<Moment> : Convert<DateTime> {
    static void To(Value& out, const Moment& v) { Convert<DateTime>::To(out, v); }
    static Moment From(const Value& v) { return {Convert<DateTime>::From(v)}; }
};
