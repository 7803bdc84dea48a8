#include "engine/services/base64.h"

#include <array>
#include <stdexcept>

namespace engine {
namespace {

constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> kValues = [] {
    std::array<std::int8_t, 256> values{};
    values.fill(-1);
    for (std::size_t i = 0; i < kDigits.size(); ++i)
        values[static_cast<std::uint8_t>(kDigits[i])] = static_cast<std::int8_t>(i);
    return values;
}();

}  // namespace

std::string ToBase64(std::span<const std::uint8_t> bytes) {
    std::string text((bytes.size() + 2) / 3 * 4, '=');
    char* next = text.data();
    std::uint32_t bits = 0;
    int count = 0;
    for (const std::uint8_t byte : bytes) {
        bits = bits << 8 | byte;
        for (count += 8; count >= 6; count -= 6) *next++ = kDigits[bits >> (count - 6) & 63];
    }
    if (count > 0) *next = kDigits[bits << (6 - count) & 63];
    return text;
}

Bytes FromBase64(std::string_view text) {
    const std::size_t length = text.find_last_not_of('=') + 1;
    if (text.size() % 4 != 0 || text.size() - length > 2)
        throw std::invalid_argument("the Base64 text is cut short");
    Bytes bytes;
    bytes.reserve(length / 4 * 3 + 2);
    std::uint32_t bits = 0;
    int count = 0;
    for (const char c : text.substr(0, length)) {
        const std::int8_t digit = kValues[static_cast<std::uint8_t>(c)];
        if (digit < 0) throw std::invalid_argument("the text isn't Base64");
        bits = bits << 6 | static_cast<std::uint32_t>(digit);
        count += 6;
        if (count < 8) continue;
        count -= 8;
        bytes.push_back(static_cast<std::uint8_t>(bits >> count));
    }
    return bytes;
}

}  // namespace engine
