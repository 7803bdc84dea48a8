#include "engine/services/media_type.h"

#include "engine/services/text.h"

using namespace std::string_view_literals;

namespace engine {
namespace {

struct Start {
    std::string_view bytes, type;
    std::size_t at = 0;
};
constexpr Start kStarts[] = {
    {"\x89PNG", "image/png"}, {"\xff\xd8\xff", "image/jpeg"}, {"WEBP", "image/webp", 8},  {"GIF8", "image/gif"},
    {"BM", "image/bmp"},      {"ID3", "audio/mpeg"},          {"OggS", "audio/ogg"},      {"WAVE", "audio/wav", 8},
    {"fLaC", "audio/flac"},   {"ftyp", "audio/mp4", 4},       {"\0\1\0\0"sv, "font/ttf"}, {"OTTO", "font/otf"},
    {"wOFF", "font/woff"},    {"wOF2", "font/woff2"}};

}  // namespace

std::string_view MediaTypeOf(std::span<const std::uint8_t> file) {
    const std::string_view content(reinterpret_cast<const char*>(file.data()), file.size());
    for (const auto& [bytes, type, at] : kStarts)
        if (content.size() > at && content.substr(at).starts_with(bytes)) return type;
    // An mp3 file without a title begins with the mark of its first frame.
    if (file.size() > 1 && file[0] == 0xff && (file[1] & 0xe6) == 0xe2) return "audio/mpeg";
    const std::string_view text = Trim(WithoutMark(content));
    return text.starts_with('<') && text.find("<svg") != text.npos ? "image/svg+xml" : "";
}

}  // namespace engine
