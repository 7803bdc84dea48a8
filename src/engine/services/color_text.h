#pragma once
#include <optional>
#include <string_view>

#include "engine/services/math.h"

namespace engine {

Color UnpackColor(std::uint32_t rgba);                     // 0xrrggbbaa
std::optional<Color> ParseColor(std::string_view digits);  // "rrggbb" or "rrggbbaa"

}  // namespace engine
