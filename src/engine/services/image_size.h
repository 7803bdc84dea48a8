#pragma once
#include <cstdint>
#include <optional>
#include <span>

namespace engine {

struct ImageSize {
    int width = 0, height = 0;
};
// Reads the size in pixels from the content of a PNG or JPEG file. Empty for other content.
std::optional<ImageSize> ReadImageSize(std::span<const std::uint8_t> image);

}  // namespace engine
