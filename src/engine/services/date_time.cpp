#include "engine/services/date_time.h"

#include <algorithm>
#include <ctime>

#include "engine/objects/frame.h"

namespace engine {
namespace {

constexpr std::int64_t kFirst = -62135596800, kLast = 253402300799;  // 0001-01-01 to 9999-12-31
constexpr std::int64_t kTicksPerSecond = 10000000;

std::tm Calendar(const DateTime& time) {
    std::tm calendar{};
    calendar.tm_year = time.year - 1900;
    calendar.tm_mon = time.month - 1;
    calendar.tm_mday = time.day;
    calendar.tm_hour = time.hour;
    calendar.tm_min = time.minute;
    calendar.tm_sec = time.second;
    calendar.tm_wday = time.weekday;
    return calendar;
}

}  // namespace

DateTime DateTime::FromUnix(std::int64_t seconds) {
    const std::time_t time = std::clamp(seconds, kFirst, kLast);
    std::tm calendar{};
    tzset();  // the device's time zone may have changed
    localtime_r(&time, &calendar);
    return {calendar.tm_year + 1900, calendar.tm_mon + 1, calendar.tm_mday, calendar.tm_hour,
            calendar.tm_min,         calendar.tm_sec,     calendar.tm_wday, calendar.tm_isdst > 0};
}

DateTime DateTime::Now() { return FromUnix(DeviceTicks() / kTicksPerSecond + kFirst); }

std::int64_t DateTime::ToUnix() const {
    std::tm calendar = Calendar(*this);
    calendar.tm_isdst = summerTime;
    const std::int64_t seconds = std::mktime(&calendar);
    if (FromUnix(seconds) == *this) return seconds;
    // The fields were changed by hand: let the time zone decide whether it was summer time.
    calendar = Calendar(*this);
    calendar.tm_isdst = -1;
    return std::mktime(&calendar);
}

std::string DateTime::Text(const char* pattern) const {
    const std::tm calendar = Calendar(*this);
    char text[256];
    return {text, std::strftime(text, sizeof text, pattern, &calendar)};
}

}  // namespace engine
