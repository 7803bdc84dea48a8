#pragma once
#include <string>
#include <string_view>

// Texts are UTF-8 everywhere. UTF-16 is only used to count or cut texts in UTF-16 units. Invalid input becomes
// U+FFFD.
namespace engine {

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
std::string ValidUtf8(std::string_view text);
inline bool BeginsCharacter(char byte) { return (byte & 0xc0) != 0x80; }

}  // namespace engine
