/*
 * Checks the conversion between UTF-8 and UTF-16 and the repair of invalid text. Valid text must
 * come through unchanged both ways, and broken input becomes U+FFFD instead of an error.
 */
#include "engine/services/unicode.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Unicode, ConvertsBothWays) {
    const std::pair<std::string, std::u16string> cases[] = {
        {"", u""},
        {"aß一\uFFFF", u"aß一\uFFFF"},
        {std::string("a\0b", 3), std::u16string(u"a\0b", 3)},
        {"\U0001F409!", u"\xD83D\xDC09!"},
        {"\u0080\U00010000\U0010FFFF", u"\u0080\xD800\xDC00\xDBFF\xDFFF"}};
    // U+1F409 shows the arithmetic of pairs: less 0x10000 it is 0xF409, whose upper bits 0x3D give
    // D83D and whose lower ten bits 0x009 give DC09.
    for (const auto& [text, units] : cases) {
        EXPECT_EQ(ToUtf16(text), units);
        EXPECT_EQ(ToUtf8(units), text);
        EXPECT_EQ(ValidUtf8(text), text);
    }
}

TEST(Unicode, ReplacesInvalidInput) {
    const std::pair<const char*, const char*> cases[] = {{"\x80z", "?z"},         {"\xC3", "?"},
                                                         {"\xC3(", "?("},         {"\xE4\xB8", "?"},
                                                         {"\xE4\xB8z", "?z"},     {"\xC0\x80", "??"},
                                                         {"\xE0\x80\x80", "???"}, {"\xED\xA0\x80", "???"},
                                                         {"\xF0\x9F\x90", "?"},   {"\xF4\x90\x80\x80", "????"},
                                                         {"\xFFz", "?z"}};
    // A sequence that is merely cut short gives one mark. Bytes that can't start or continue a
    // valid character, as in overlong forms or encoded surrogates, give one mark each.
    for (const auto& [text, marked] : cases) {
        std::string wanted;
        for (const char c : std::string(marked)) wanted += c == '?' ? "\uFFFD" : std::string(1, c);
        EXPECT_EQ(ValidUtf8(text), wanted);
        EXPECT_EQ(ToUtf8(ToUtf16(text)), wanted);
    }
    EXPECT_EQ(ToUtf8(u"a\xD83D"), "a\uFFFD");
    // The halves are in the wrong order, so each is replaced by itself, and the "z" stays.
    EXPECT_EQ(ToUtf8(u"\xDC09\xD83Dz"), "\uFFFD\uFFFDz");
}

}  // namespace
}  // namespace engine
