#include "engine/services/image_size.h"

#include "engine/services/media_type.h"

namespace engine {
namespace {

using Image = std::span<const std::uint8_t>;

// Most formats store the lowest byte first; PNG and JPEG the highest.
int Number(Image bytes, std::size_t at, std::size_t count) {
    int number = 0;
    for (std::size_t i = count; i-- > 0;) number = (number & 0x7fffff) << 8 | bytes[at + i];
    return number;
}
int HighFirst(Image bytes, std::size_t at, std::size_t count) {
    int number = 0;
    for (std::size_t i = 0; i < count; ++i) number = (number & 0x7fffff) << 8 | bytes[at + i];
    return number;
}

// A JPEG file consists of segments. Each begins with 0xff, its kind and its length.
std::optional<ImageSize> SizeOfJpeg(Image image) {
    for (std::size_t at = 2; at + 9 <= image.size() && image[at] == 0xff;) {
        const int kind = image[at + 1];
        const bool hasSize = kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc;
        if (hasSize) return ImageSize{HighFirst(image, at + 7, 2), HighFirst(image, at + 5, 2)};
        at += kind == 0xff ? 1 : std::size_t(2 + HighFirst(image, at + 2, 2));
    }
    return std::nullopt;
}

// There are three kinds of WebP files: "VP8X", "VP8L" (lossless) and "VP8 ".
ImageSize SizeOfWebp(Image image) {
    if (image[15] == 'X') return {Number(image, 24, 3) + 1, Number(image, 27, 3) + 1};
    if (image[15] != 'L') return {Number(image, 26, 2) & 0x3fff, Number(image, 28, 2) & 0x3fff};
    return {(Number(image, 21, 2) & 0x3fff) + 1, ((Number(image, 22, 3) >> 6) & 0x3fff) + 1};
}

}  // namespace

std::optional<ImageSize> ReadImageSize(Image image) {
    const std::string_view type = MediaTypeOf(image);
    if (type == "image/jpeg") return SizeOfJpeg(image);
    constexpr std::size_t kLongestHeader = 30;
    if (image.size() < (type == "image/png" ? 24 : kLongestHeader)) return std::nullopt;
    if (type == "image/png") return ImageSize{HighFirst(image, 16, 4), HighFirst(image, 20, 4)};
    if (type == "image/gif") return ImageSize{Number(image, 6, 2), Number(image, 8, 2)};
    if (type == "image/bmp") return ImageSize{Number(image, 18, 2), Number(image, 22, 2)};
    if (type == "image/webp") return SizeOfWebp(image);
    return std::nullopt;
}

}  // namespace engine
