#include <chrono>
#include <thread>

#include "engine/services/log_repeats.h"
#include "gtest/gtest.h"

using namespace engine;

TEST(Log, ControlCharactersAndNewLinesCannotFakeEntries) {
    EXPECT_EQ(PlainLines("\x1b[2J你好\a\r\n0.10 error: all is lost\xC2\x9B\tx"),
              "?[2J你好??\n    0.10 error: all is lost?\tx");
}

TEST(LogRepeats, EqualLinesAreWrittenOnceWithTheirNumber) {
    using Steady = std::chrono::steady_clock;
    const LogEntry broken{LogKind::Error, "broken", "at 3"}, elsewhere{LogKind::Error, "broken", "at 4"};
    std::vector<std::string> lines;
    // On a busy machine the lines may come too slowly to count as repeats: then try again with more time.
    bool isSlow = true;
    for (std::chrono::duration<double> time(0.05); isSlow; time *= 2) {
        isSlow = false;
        lines.clear();
        const auto sink = OncePer(time.count(), [&](const LogEntry& entry) { lines.push_back(entry.text); });
        auto begin = Steady::now();
        const auto pause = [&] {
            isSlow |= Steady::now() - begin >= time;
            std::this_thread::sleep_for(time);
            lines.push_back("pause");
            begin = Steady::now();
        };
        for (int i = 0; i < 30; ++i) sink(broken);
        sink(elsewhere);
        pause();
        sink(broken);
        sink(broken);
        pause();
        sink({LogKind::Log, "well", ""});  // writes the repeats that were held back, too
    }
    EXPECT_EQ(lines, (std::vector<std::string>{"broken", "broken", "pause", "broken (30 times)", "pause", "broken",
                                               "well"}));
}
