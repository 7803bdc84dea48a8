/*
 * Checks that the type of a file is told from its content and that the size of an image is read
 * from its header without decoding the picture. Each case holds just enough of a file for both
 * functions, and unknown content gives an empty type and no size.
 */
#include "engine/services/media_type.h"

#include <gtest/gtest.h>

#include "engine/services/files.h"
#include "engine/services/image_size.h"

using namespace engine;
using namespace std::string_view_literals;

namespace {

TEST(MediaTypes, AreKnownByTheFirstBytes) {
    struct Case {
        std::string_view file, type;
        // Zeros stand for files in which no size is found.
        int width = 0, height = 0;
    };
    // The formats store 640 x 480 differently: PNG and JPEG put the high byte first (02 80), GIF
    // and BMP the low byte. WebP with VP8X or VP8L stores each side less one, so 7f 02 is 639. In
    // SVG, `stroke-width` mustn't be taken for `width`, and sizes in percent or centimetres give
    // way to the `viewBox`.
    const Case cases[] = {
        {"\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\x02\x80\0\0\x01\xe0"sv, "image/png", 640, 480},
        {"\xff\xd8\xff\xe0\0\x04\0\0\xff\xc0\0\x11\x08\x01\xe0\x02\x80\x03\0\0"sv, "image/jpeg", 640, 480},
        {"GIF89a\x80\x02\xe0\x01\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0\0"sv, "image/gif", 640, 480},
        {"BM\0\0\0\0\0\0\0\0\0\0\0\0\x28\0\0\0\x80\x02\0\0\xe0\x01\0\0\x01\0\x18\0"sv, "image/bmp", 640, 480},
        {"RIFF\0\0\0\0WEBPVP8X\x0a\0\0\0\0\0\0\0\x7f\x02\0\xdf\x01\0"sv, "image/webp", 640, 480},
        {"RIFF\0\0\0\0WEBPVP8L\0\0\0\0\x2f\x7f\xc2\x77\0\0\0\0\0\0"sv, "image/webp", 640, 480},
        {"RIFF\0\0\0\0WEBPVP8 \0\0\0\0\0\0\0\x9d\x01\x2a\x80\x02\xe0\x01"sv, "image/webp", 640, 480},
        {"\xEF\xBB\xBF<?xml version=\"1.0\"?>\n<svg xmlns=\"\"/>", "image/svg+xml"},
        {"<svg stroke-width='2' width = '640px' height=\"480.0\" viewBox='0 0 32 24'/>", "image/svg+xml", 640,
         480},
        {"<svg width='100%' height='9cm'\n  viewBox='-1, -1,  640 480'><rect width='2'/></svg>", "image/svg+xml",
         640, 480},
        {"ID3\x04", "audio/mpeg"},
        {"\xff\xfb\x90", "audio/mpeg"},
        {"RIFF\0\0\0\0WAVEfmt "sv, "audio/wav"},
        {"\0\1\0\0\0\x0f"sv, "font/ttf"},
        {"OTTO\0\x0b"sv, "font/otf"},
        {"wOF2\0\1"sv, "font/woff2"},
        {"\0\0\x02\0\0\0\0\0\0\0\0\0\x80\x02\xe0\x01\x20\0"sv, ""},  // TGA
        {"\xff\xfeT\0e\0x\0t\0"sv, ""},                              // a text in UTF-16
        {"<html>a page in place of the picture</html>", ""},
        {"", ""}};
    for (const auto& [file, type, width, height] : cases) {
        // Copying by iterators keeps the zero bytes, at which a C string would end.
        const Bytes bytes(file.begin(), file.end());
        EXPECT_EQ(MediaTypeOf(bytes), type) << file;
        const ImageSize size = ReadImageSize(bytes).value_or(ImageSize());
        EXPECT_EQ(std::pair(size.width, size.height), std::pair(width, height)) << file;
    }
}

}  // namespace
