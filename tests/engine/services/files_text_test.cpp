#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <limits>

#include "engine/services/byte_reader.h"
#include "engine/services/files.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "kit/temp_folder.h"

namespace engine {
namespace {

TEST(Text, WritesNumbersInPlainDigits) {
    EXPECT_EQ(ToText(100000.0f), "100000");
    EXPECT_EQ(ToText(0.1f), "0.1");
    EXPECT_EQ(ToText(0.0001), "0.0001");
    EXPECT_EQ(ToText(-1234567.5), "-1234567.5");
    EXPECT_EQ(ToText(0.0), "0");
    EXPECT_EQ(ToText(std::numeric_limits<std::uint64_t>::max()), "18446744073709551615");
    for (float v : {1e-7f, 3.4e38f, 16777216.0f, 0.3f}) EXPECT_EQ(ParseFloat(ToText(v)), v);
}

TEST(Text, FormatFillsOnlyPlaceholdersThatHaveAnArgument) {
    EXPECT_EQ(Format("{0}/{1}/{0}", "a", 5), "a/5/a");
    EXPECT_EQ(Format("{0} {2} {x} {} {0", "{0}"), "{0} {2} {x} {} {0");
    EXPECT_EQ(Format("{0}"), "{0}");
    EXPECT_EQ(Format("{0} {1}", true, -0.5f), "True -0.5");
}

TEST(Text, ParsesStrictly) {
    EXPECT_EQ(ParseInt(" +12\n"), 12);
    EXPECT_EQ(ParseInt("-2147483648"), std::numeric_limits<int>::min());
    EXPECT_EQ(ParseInt64("9223372036854775807"), std::numeric_limits<long long>::max());
    for (const char* bad : {"", " ", "12x", "1.5", "2147483648", "+-1", "0x10", "1 2"})
        EXPECT_FALSE(ParseInt(bad)) << bad;
    EXPECT_EQ(ParseFloat("-1.5e2"), -150.0f);
    for (const char* bad : {"", "nan", "inf", "-infinity", "1,5", "1e99", "."})
        EXPECT_FALSE(ParseFloat(bad)) << bad;
    EXPECT_EQ(Split("a,,b,", ','), (std::vector<std::string>{"a", "", "b", ""}));
}

TEST(Files, AreReplacedAsAWholeOrNotAtAll) {
    kit::TempFolder folder;
    auto file = folder / "a/b/file";
    ASSERT_TRUE(WriteFileAtomically(file, std::string("old")));
    ASSERT_TRUE(WriteFileAtomically(file, Bytes(200000, 0)));
    EXPECT_EQ(ReadFileBytes(file), Bytes(200000, 0));
    EXPECT_FALSE(ReadFile(folder / "a"));
    EXPECT_FALSE(ReadFile(folder / "missing"));
    for (const std::string& name : {std::string(255, 'x'), std::string(" \xff\n'*")}) {
        EXPECT_TRUE(WriteFileAtomically(folder / name, std::string("odd")));
        EXPECT_EQ(ReadFile(folder / name), "odd");
        std::filesystem::remove(folder / name);
    }

    ResetLogCounts();
    SetLogSink([](const LogEntry&) {});
    EXPECT_FALSE(WriteFileAtomically(folder / "a/b", std::string("x")));  // "a/b" is a folder
    EXPECT_FALSE(WriteFileAtomically(file / "below", std::string("x")));  // `file` isn't a folder
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit full{.rlim_cur = 1000, .rlim_max = limit.rlim_max};  // as if the disk were full
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(WriteFileAtomically(file, Bytes(3000, 1)));
    setrlimit(RLIMIT_FSIZE, &limit);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(ReadFileBytes(file), Bytes(200000, 0));
    SetLogSink(nullptr);
    EXPECT_EQ(LogCount(LogKind::Error), 3);
    ResetLogCounts();
    int count = 0;
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder.Path()))
        count += entry.is_regular_file();
    EXPECT_EQ(count, 1);  // no temporary files are left
}

TEST(Files, SafeJoinRefusesNamesThatLeaveTheFolder) {
    EXPECT_EQ(SafeJoin("/root", "a/..b/c.txt"), "/root/a/..b/c.txt");
    for (std::string_view bad : {std::string_view(""), std::string_view("/etc/passwd"), std::string_view("../x"),
                                 std::string_view("a/../../x"), std::string_view("a/.."), std::string_view("a\\b"),
                                 std::string_view("a\0b", 3)})
        EXPECT_FALSE(SafeJoin("/root", bad)) << bad;
}

TEST(ByteReader, NeverReadsPastTheEnd) {
    ByteReader reader(
        std::string_view("\x01\x02\x03\x04\xff\xff\x00\x00\xc0\x3f"
                         "abc",
                         13));
    EXPECT_EQ(reader.Read<std::uint32_t>(), 0x04030201u);
    EXPECT_EQ(reader.Read<std::int16_t>(), -1);
    EXPECT_EQ(reader.Read<float>(), 1.5f);
    EXPECT_THROW(reader.Read<std::int32_t>(), std::out_of_range);
    EXPECT_THROW(reader.ReadBytes(std::uint64_t(-1)), std::out_of_range);
    EXPECT_THROW(reader.Seek(14), std::out_of_range);
    EXPECT_EQ(reader.ReadBytes(3), "abc");  // the failed reads haven't moved the position
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_THROW(ByteReader().Read<char>(), std::out_of_range);
}

TEST(Log, EachLineIsDeliveredOnceEvenIfTheListenerThrows) {
    ResetLogCounts();
    SetLogSink([](const LogEntry&) {});
    int heard = 0;
    SetLogListener([&](const LogEntry& entry) {
        ++heard;
        if (entry.text == "first") {
            LogInfo("from the listener");
            throw std::runtime_error("no room");
        }
        if (entry.text == "second") throw 5;
    });
    LogInfo("first");
    LogInfo("second");
    DeliverLog();
    EXPECT_EQ(heard, 2);
    DeliverLog();
    EXPECT_EQ(heard, 3);
    DeliverLog();
    EXPECT_EQ(heard, 3);
    EXPECT_EQ(LogCount(LogKind::Exception), 2);
    SetLogListener(nullptr);
    SetLogSink(nullptr);
    ResetLogCounts();
}

}  // namespace
TEST(Files, LeftByAKilledWriterAreDeleted) {
    kit::TempFolder folder;
    const std::pair<const char*, bool> kFiles[] = {
        {"a/b/.123.4.tmp", false}, {".7.0.tmp", false},  {"a/.lock", true},   {".7.tmp", true},
        {"7.0.tmp", true},         {".7.0.tmp.x", true}, {"a/.x.0.tmp", true}};
    for (const auto& [name, stays] : kFiles) WriteFileAtomically(folder / name, std::string("half"));
    RemoveHalfWritten(folder.Path());
    for (const auto& [name, stays] : kFiles) EXPECT_EQ(std::filesystem::exists(folder / name), stays) << name;
    RemoveHalfWritten(folder / "nowhere");
}

}  // namespace engine
