#pragma once
#include <cstdint>
#include <string>

#include "engine/objects/value.h"

namespace engine {

// Like `Clock::UtcTicks`, but follows the device's clock when it is set. Defined in objects/frame.cpp, because
// tests replace both clocks there.
std::int64_t DeviceTicks();

// A date and time in the time zone of the device.
struct DateTime {
    int year = 1970, month = 1, day = 1;  // months and days from 1
    int hour = 0, minute = 0, second = 0;
    int weekday = 4;  // 0 Sunday to 6 Saturday

    // Times outside the years 1 to 9999 are replaced by the first or last second of these years.
    static DateTime FromUnix(std::int64_t seconds);
    static DateTime Now();
    // Applies the time zone's rules for that date. When the clocks are put back, an hour occurs twice: values made
    // by `FromUnix` are converted to the right one. Fields beyond their range carry over: December 32 is January
    // 1.
    std::int64_t ToUnix() const;
    std::string Text(const char* pattern) const;  // pattern as for strftime: "%Y-%m-%d %H:%M:%S"

    bool summerTime = false;
    bool operator==(const DateTime&) const = default;
};

// The form in which scripts get a DateTime. They read its fields.
struct SharedDateTime : Shared, DateTime {
    explicit SharedDateTime(const DateTime& time) : DateTime(time) {}
};
template <>
struct Convert<DateTime> {
    using Pointer = Convert<std::shared_ptr<SharedDateTime>>;
    static void To(Value& out, const DateTime& v) { out = Value(std::make_shared<SharedDateTime>(v)); }
    static DateTime From(const Value& v) {
        if (v.IsNone()) ThrowTypeError(Name(), v);
        return *Pointer::From(v);
    }
    static Fit Match(const Value& v) { return v.IsNone() ? Fit::No : Pointer::Match(v); }
    static std::string Name() { return "DateTime"; }
};

}  // namespace engine
