#include "core/setting_file.h"

TEST(SettingFile, ReadsLinesOfKeyAndValue) {
    struct Case {
        const char* text;
        SettingTable expected;
    };
    const Case cases[] = {
        {"Url = http://a/?b=c \n", {{"Url", "http://a/?b=c"}}},
        {"a=1\r\n\r\n\t b = 2", {{"a", "1"}, {"b", "2"}}},
        {"\t// a = 1\n // b=2", {{"// b", "2"}}},  // only control characters are skipped before a comment
        {"a=\nb= \nc", {{"b", ""}}},
        {"=a==b=c", {{"a", "b=c"}}},
        {"a=1\na=2", {{"a", "2"}}},
        {"tip=one\\ntwo\\x", {{"tip", "one\ntwo\\x"}}},
        {"\xEF\xBB\xBF"
         "a=1",
         {{"a", "1"}}},
        {"", {}},
    };
    for (const Case& c : cases) EXPECT_EQ(ParseSettings(c.text), c.expected) << c.text;
}
