#include "engine/services/color_text.h"

#include <charconv>
#include <stdexcept>

#include "engine/services/text.h"

namespace engine {

Color UnpackColor(std::uint32_t rgba) {
    const auto channel = [&](int shift) { return float(rgba >> shift & 0xff) / 255; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

std::optional<Color> ParseColor(std::string_view digits) {
    std::uint32_t value = 0;
    const char* end = digits.data() + digits.size();
    if (std::from_chars(digits.data(), end, value, 16).ptr != end) return std::nullopt;
    if (digits.size() == 6) return UnpackColor(value << 8 | 0xff);
    return digits.size() == 8 ? std::optional(UnpackColor(value)) : std::nullopt;
}

Color ReadColor(const std::string& text) {
    const auto color = text.starts_with('#') ? ParseColor(text.substr(1)) : std::nullopt;
    if (!color) throw std::runtime_error(Format("\"{0}\" is no colour such as #7c828a", text));
    return *color;
}

}  // namespace engine
