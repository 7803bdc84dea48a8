#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/services/math.h"

namespace engine {

Color UnpackColor(std::uint32_t rgba);                     // 0xrrggbbaa
std::optional<Color> ParseColor(std::string_view digits);  // "rrggbb" or "rrggbbaa"
Color ReadColor(const std::string& text);                  // "#rrggbb" or "#rrggbbaa"; else throws

}  // namespace engine
