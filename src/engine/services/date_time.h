#pragma once
#include <cstdint>
#include <string>

#include "engine/objects/value.h"

namespace engine {

// A moment as the device's calendar and clock show it.
struct DateTime {
    int year = 1970, month = 1, day = 1;  // months and days from 1
    int hour = 0, minute = 0, second = 0;
    int weekday = 4;  // 0 Sunday to 6 Saturday

    // Moments outside the years 1 to 9999 count as the nearest one inside.
    static DateTime FromUnix(std::int64_t seconds);
    static DateTime Now();
    // By the rules that the device's zone has on that date. Of an hour that the clocks show twice, a moment made
    // by `FromUnix` knows which one it was. Fields beyond their range count on: December 32 is January 1.
    std::int64_t ToUnix() const;
    std::string Text(const char* pattern) const;  // as of strftime: "%Y-%m-%d %H:%M:%S"

    bool summerTime = false;
    bool operator==(const DateTime&) const = default;
};

// How it travels to scripts, which read its fields.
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
