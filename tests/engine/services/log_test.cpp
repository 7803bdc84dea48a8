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
    std::vector<std::string> lines;
    const auto sink = OncePer(0.05, [&](const LogEntry& entry) { lines.push_back(entry.text); });
    const auto pause = [] { std::this_thread::sleep_for(std::chrono::milliseconds(60)); };
    const LogEntry broken{LogKind::Error, "broken", "at 3"}, elsewhere{LogKind::Error, "broken", "at 4"};
    for (int i = 0; i < 30; ++i) sink(broken);
    sink(elsewhere);
    EXPECT_EQ(lines, (std::vector<std::string>{"broken", "broken"}));
    pause();
    lines.clear();
    sink(broken);
    sink(broken);
    EXPECT_EQ(lines, (std::vector<std::string>{"broken (30 times)"}));
    pause();
    lines.clear();
    sink({LogKind::Log, "well", ""});
    EXPECT_EQ(lines, (std::vector<std::string>{"broken", "well"}))
        << "the repeats that were held back are written later";
}
