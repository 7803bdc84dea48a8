#pragma once
#include <cstdint>
#include <optional>
#include <span>

namespace engine {

struct ImageSize {
    int width = 0, height = 0;
};
// Reads the size in pixels from the content of a picture file. Empty for unknown files, and for drawings
// (SVG) that don't say it.
std::optional<ImageSize> ReadImageSize(std::span<const std::uint8_t> image);

}  // namespace engine
