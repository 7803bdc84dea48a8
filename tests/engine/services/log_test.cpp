/*
 * Checks how log text is cleaned, printed to the standard error stream and thinned out when
 * entries repeat.
 */
#include <chrono>

#include "engine/services/log_repeats.h"
#include "gtest/gtest.h"

using namespace engine;

TEST(Log, ControlCharactersAndNewLinesCannotFakeEntries) {
    // A line after the first is indented, so it can't pass for an entry of its own. The two bytes
    // C2 9B are one control character and give one mark, and the tab stays.
    EXPECT_EQ(PlainLines("\x1b[2J你好\a\r\n0.10 error: all is lost\xC2\x9B\tx"),
              "?[2J你好??\n    0.10 error: all is lost?\tx");
}

TEST(Log, GoesToTheConsole) {
    testing::internal::CaptureStderr();
    WriteLog(LogKind::Warning, "cold", "at the door");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "warning: cold\n  at the door\n");
}

TEST(LogRepeats, EqualLinesAreWrittenOnceASecondWithTheirNumberAndTime) {
    using std::chrono::milliseconds;
    const std::chrono::steady_clock::time_point start;
    std::vector<std::string> lines;
    const auto sink = OncePer(1, [&](const LogEntry& entry) {
        lines.push_back(Format("{0} at {1}", entry.text, (entry.time - start) / milliseconds(1)));
    });
    const auto tell = [&](const char* text, const char* trace, int time) {
        sink({LogKind::Error, text, trace, start + milliseconds(time)});
    };
    // The entry at 0 is written at once, and those from 100 to 900 become one line with the count
    // 9 and the last time.
    for (int time = 0; time < 3000; time += 100) tell("broken", "at 3", time);
    // Another trace makes another entry, so this one is written at once, ahead of the ten repeats
    // from 2000 to 2900 that are still held back.
    tell("broken", "at 4", 2950);
    tell("well", "", 40000);
    for (const int time : {50000, 50001, 50002}) tell("odd", "", time);
    tell("well", "", 60000);
    EXPECT_EQ(lines,
              (std::vector<std::string>{"broken at 0", "broken (9 times) at 900", "broken (10 times) at 1900",
                                        "broken at 2950", "broken (10 times) at 2900", "well at 40000",
                                        "odd at 50000", "odd (2 times) at 50002", "well at 60000"}));
}
