#pragma once
#include <span>
#include <string>
#include <string_view>

#include "engine/services/files.h"

namespace engine {

// Base64 with the standard alphabet and padding. `FromBase64` throws std::invalid_argument for any other text,
// also for one with white space.
std::string ToBase64(std::span<const std::uint8_t> bytes);
Bytes FromBase64(std::string_view text);

}  // namespace engine
