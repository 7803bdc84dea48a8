#pragma once
#include <cstdint>
#include <span>
#include <string_view>

namespace engine {

// Returns the type of a picture, sound or font that browsers know, such as "image/png" or "audio/mpeg", by the
// content of its file. Empty for other files.
std::string_view MediaTypeOf(std::span<const std::uint8_t> file);

}  // namespace engine
