#include "engine/services/image_size.h"

#include <algorithm>

#include "engine/services/math.h"
#include "engine/services/media_type.h"
#include "engine/services/text.h"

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

// Returns the value of an attribute, without its quotation marks. Empty when the element lacks it.
std::string_view Attribute(std::string_view element, std::string_view name) {
    for (std::size_t at = 0; (at = element.find(name, at + 1)) != element.npos;) {
        const std::string_view after = Trim(element.substr(at + name.size()));
        if (!Trim(element.substr(at - 1, 1)).empty() || !after.starts_with('=')) continue;  // "stroke-width"
        const std::string_view value = Trim(after.substr(1));
        return value.empty() ? value : Trim(value.substr(1, value.find(value[0], 1) - 1));
    }
    return {};
}

// A drawing has a width and a height in pixels, or else the size of its "viewBox".
std::optional<ImageSize> SizeOfSvg(std::string_view file) {
    const std::string_view rest = file.substr(file.find("<svg")), element = rest.substr(0, rest.find('>'));
    const auto size = [](std::optional<float> width, std::optional<float> height) {
        return width && height ? std::optional(ImageSize{TruncToInt(*width), TruncToInt(*height)}) : std::nullopt;
    };
    const auto pixels = [&](std::string_view name) {
        const std::string_view value = Attribute(element, name);
        return ParseFloat(value.substr(0, value.size() - (value.ends_with("px") ? 2 : 0)));
    };
    if (const auto own = size(pixels("width"), pixels("height"))) return own;
    std::string box(Attribute(element, "viewBox"));
    std::ranges::replace(box, ',', ' ');
    std::vector<std::string> numbers = Split(box, ' ');
    std::erase(numbers, "");
    return numbers.size() == 4 ? size(ParseFloat(numbers[2]), ParseFloat(numbers[3])) : std::nullopt;
}

}  // namespace

std::optional<ImageSize> ReadImageSize(Image image) {
    const std::string_view type = MediaTypeOf(image);
    if (type == "image/jpeg") return SizeOfJpeg(image);
    if (type == "image/svg+xml") return SizeOfSvg({reinterpret_cast<const char*>(image.data()), image.size()});
    constexpr std::size_t kLongestHeader = 30;
    if (image.size() < (type == "image/png" ? 24 : kLongestHeader)) return std::nullopt;
    if (type == "image/png") return ImageSize{HighFirst(image, 16, 4), HighFirst(image, 20, 4)};
    if (type == "image/gif") return ImageSize{Number(image, 6, 2), Number(image, 8, 2)};
    if (type == "image/bmp") return ImageSize{Number(image, 18, 2), Number(image, 22, 2)};
    if (type == "image/webp") return SizeOfWebp(image);
    return std::nullopt;
}

}  // namespace engine
