#include "engine/services/image_size.h"

#include <string_view>

namespace engine {
namespace {

// Big-endian, as in both formats.
int Number(std::span<const std::uint8_t> bytes, std::size_t at, std::size_t count) {
    int number = 0;
    for (std::size_t i = 0; i < count; ++i) number = (number & 0x7fffff) << 8 | bytes[at + i];
    return number;
}

// A JPEG file consists of segments. Each begins with 0xff, its kind and its length.
std::optional<ImageSize> SizeOfJpeg(std::span<const std::uint8_t> image) {
    for (std::size_t at = 2; at + 9 <= image.size() && image[at] == 0xff;) {
        const int kind = image[at + 1];
        const bool hasSize = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
        if (hasSize) return ImageSize{Number(image, at + 7, 2), Number(image, at + 5, 2)};
        at += kind == 0xff ? 1 : std::size_t(2 + Number(image, at + 2, 2));
    }
    return std::nullopt;
}

}  // namespace

std::optional<ImageSize> ReadImageSize(std::span<const std::uint8_t> image) {
    const std::string_view text(reinterpret_cast<const char*>(image.data()), image.size());
    if (text.starts_with("\x89PNG") && text.size() >= 24)
        return ImageSize{Number(image, 16, 4), Number(image, 20, 4)};
    if (text.starts_with("\xff\xd8")) return SizeOfJpeg(image);
    return std::nullopt;
}

}  // namespace engine
