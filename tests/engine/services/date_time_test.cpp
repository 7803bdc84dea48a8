#include "engine/services/date_time.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

#include "engine/objects/frame.h"

namespace engine {
namespace {

struct Zone {
    explicit Zone(const char* rules) { setenv("TZ", rules, 1); }
    ~Zone() {
        unsetenv("TZ");
        tzset();
    }
};

TEST(DateTime, AppliesTheRulesOfTheTimeZoneForItsDate) {
    DateTime::FromUnix(0);  // the player travels while the client runs
    Zone zone("CET-1CEST,M3.5.0,M10.5.0/3");
    const DateTime winter = DateTime::FromUnix(1700025200), summer = DateTime::FromUnix(1688000000);
    EXPECT_EQ(winter.Text("%Y-%m-%d %H:%M:%S"), "2023-11-15 06:13:20");
    EXPECT_EQ(winter.weekday, 3);
    EXPECT_EQ(summer.Text("%y%m%d%H%M%S"), "230629025320");
    // All times of the two nights in which the clocks change, including the hour that occurs twice.
    for (const std::int64_t night : {1698537600, 1679788800})
        for (std::int64_t time = night; time < night + 6 * 3600; time += 1200)
            EXPECT_EQ(DateTime::FromUnix(time).ToUnix(), time);
    EXPECT_EQ((DateTime{.year = 2023, .month = 6, .day = 29, .hour = 2, .minute = 53, .second = 20}.ToUnix()),
              1688000000);
    DateTime later = winter;
    later.month += 8;  // from winter to summer time
    EXPECT_EQ(DateTime::FromUnix(later.ToUnix()).hour, 6);
}

TEST(DateTime, StaysWithinTheYears1To9999) {
    Zone zone("UTC0");
    EXPECT_EQ(DateTime::FromUnix(0), DateTime());
    EXPECT_EQ(DateTime::FromUnix(-1).ToUnix(), -1);
    EXPECT_EQ(DateTime::FromUnix(INT64_MAX).Text("%Y-%m-%d"), "9999-12-31");
    EXPECT_EQ(DateTime::FromUnix(INT64_MIN).year, 1);
    Clock::SetSources({}, [] { return std::int64_t(638356220000000000); });
    EXPECT_EQ(DateTime::Now().ToUnix(), 1700025200);
    Clock::SetSources({}, {});
    EXPECT_NEAR(double(DateTime::Now().ToUnix()), double(std::time(nullptr)), 2);
}

}  // namespace
}  // namespace engine
