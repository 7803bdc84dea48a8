#include "engine/services/unicode.h"

#include <cstdint>

namespace engine {
namespace {

constexpr char32_t kReplacement = 0xFFFD;

// Removes the first character from the text and returns it. For a broken character it returns U+FFFD and removes
// the bytes before the first wrong one, at least one byte.
char32_t Next(std::string_view& text) {
    const auto first = static_cast<std::uint8_t>(text[0]);
    text.remove_prefix(1);
    if (first < 0x80) return first;
    const int more = first >= 0xC2 && first < 0xE0   ? 1
                     : (first & 0xF0) == 0xE0        ? 2
                     : first >= 0xF0 && first < 0xF5 ? 3
                                                     : 0;
    if (more == 0) return kReplacement;
    // The second byte has narrower limits where the character would be over-long, half a surrogate pair or above
    // U+10FFFF.
    std::uint8_t low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    std::uint8_t high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i, low = 0x80, high = 0xBF) {
        const auto byte = static_cast<std::uint8_t>(text.empty() ? 0 : text[0]);
        if (byte < low || byte > high) return kReplacement;
        character = character << 6 | (byte & 0x3F);
        text.remove_prefix(1);
    }
    return character;
}

void Append(std::string& text, char32_t character) {
    const auto put = [&](char32_t byte) { text += static_cast<char>(byte); };
    if (character < 0x80) return put(character);
    const int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    put((0xFF << (7 - more) & 0xFF) | character >> 6 * more);
    for (int i = more - 1; i >= 0; --i) put(0x80 | (character >> 6 * i & 0x3F));
}

bool IsHigh(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
bool IsLow(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }

}  // namespace

std::u16string ToUtf16(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    while (!text.empty()) {
        const char32_t character = Next(text);
        if (character < 0x10000) {
            out += static_cast<char16_t>(character);
        } else {
            out += static_cast<char16_t>(0xD7C0 + (character >> 10));
            out += static_cast<char16_t>(0xDC00 | (character & 0x3FF));
        }
    }
    return out;
}

std::string ValidUtf8(std::string_view text) {
    std::string out;
    out.reserve(text.size());
    while (!text.empty()) Append(out, Next(text));
    return out;
}

std::string ToUtf8(std::u16string_view text) {
    std::string out;
    out.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (IsHigh(text[i]) && i + 1 < text.size() && IsLow(text[i + 1])) {
            Append(out, 0x10000 + (char32_t(text[i] & 0x3FF) << 10 | (text[i + 1] & 0x3FF)));
            ++i;
        } else {
            Append(out, IsHigh(text[i]) || IsLow(text[i]) ? kReplacement : text[i]);
        }
    }
    return out;
}

}  // namespace engine
