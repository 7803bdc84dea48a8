#pragma once
#include <lzma.h>

#include <string>
#include <string_view>

// Makes PNG files piece by piece.
namespace png {

inline std::string Number(std::uint32_t n) { return {char(n >> 24), char(n >> 16), char(n >> 8), char(n)}; }
inline std::string Chunk(std::string_view name, std::string_view data) {
    const std::string body = std::string(name) + std::string(data);
    const std::uint32_t sum = lzma_crc32(reinterpret_cast<const std::uint8_t*>(body.data()), body.size(), 0);
    return Number(std::uint32_t(data.size())) + body + Number(sum);
}
inline std::string Start(std::uint32_t width, std::uint32_t height) {
    return "\x89PNG\r\n\x1a\n" + Chunk("IHDR", Number(width) + Number(height) + std::string("\x8\x2\0\0\0", 5));
}
inline const std::string kEnd = Chunk("IEND", "");
inline std::string Picture(std::uint32_t width, std::uint32_t height, const std::string& between = {}) {
    return Start(width, height) + between + Chunk("IDAT", "pixels") + kEnd;
}

}  // namespace png
