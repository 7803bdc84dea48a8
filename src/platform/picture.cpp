#include "platform/picture.h"

#include <lzma.h>  // for its CRC-32

#include <algorithm>
#include <array>
#include <span>
#include <string_view>

namespace {

constexpr std::array<std::uint8_t, 8> kSignature = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'};
constexpr std::size_t kAround = 12;  // bytes of a chunk besides its data: length, name and checksum
constexpr std::uint32_t kMostSide = 8192;

std::uint32_t ReadNumber(const std::uint8_t* at) {
    return std::uint32_t(at[0]) << 24 | std::uint32_t(at[1]) << 16 | std::uint32_t(at[2]) << 8 | at[3];
}

struct Chunk {
    const std::uint8_t* start;
    std::size_t length;  // length of the chunk's data
    std::string_view Name() const { return {reinterpret_cast<const char*>(start) + 4, 4}; }
    const std::uint8_t* Data() const { return start + 8; }
    std::size_t Size() const { return length + kAround; }
    // Returns whether readers must support this kind of chunk. They may skip it only when its name begins with a
    // lower-case letter.
    bool Needed() const { return !(start[4] & 0x20); }
};

// Reads the chunk at the start of `rest`. Returns false when it is damaged or incomplete.
bool ReadChunk(std::span<const std::uint8_t> rest, Chunk& chunk) {
    if (rest.size() < kAround) return false;
    chunk = {rest.data(), ReadNumber(rest.data())};
    return chunk.length <= rest.size() - kAround &&
           lzma_crc32(chunk.start + 4, chunk.length + 4, 0) == ReadNumber(chunk.Data() + chunk.length);
}

bool ReadSize(const Chunk& header, engine::Texture& texture) {
    if (header.Name() != "IHDR" || header.length != 13) return false;
    const std::uint32_t width = ReadNumber(header.Data()), height = ReadNumber(header.Data() + 4);
    texture.width = static_cast<int>(width);
    texture.height = static_cast<int>(height);
    return width >= 1 && width <= kMostSide && height >= 1 && height <= kMostSide;
}

}  // namespace

std::shared_ptr<engine::Texture> ReadPicture(const engine::Bytes& png) {
    if (png.size() < kSignature.size() || !std::equal(kSignature.begin(), kSignature.end(), png.begin()))
        return nullptr;
    auto texture = std::make_shared<engine::Texture>();
    texture->bytes.assign(kSignature.begin(), kSignature.end());
    std::span<const std::uint8_t> rest = std::span(png).subspan(kSignature.size());
    Chunk chunk{};
    const auto keep = [&] {
        texture->bytes.insert(texture->bytes.end(), chunk.start, chunk.start + chunk.Size());
    };
    if (!ReadChunk(rest, chunk) || !ReadSize(chunk, *texture)) return nullptr;
    keep();
    for (bool hasPixels = false;;) {
        rest = rest.subspan(chunk.Size());
        if (!ReadChunk(rest, chunk)) return nullptr;
        const std::string_view name = chunk.Name();
        if (name == "IDAT" || name == "PLTE" || name == "tRNS") {
            hasPixels |= name == "IDAT" && chunk.length > 0;
            keep();
        } else if (name == "IEND") {
            if (!hasPixels || chunk.length > 0) return nullptr;
            keep();
            return texture;
        } else if (chunk.Needed()) {
            return nullptr;
        }
    }
}

std::shared_ptr<engine::Sprite> SpriteOf(const std::shared_ptr<engine::Texture>& texture) {
    auto sprite = std::make_shared<engine::Sprite>();
    sprite->width = texture->width;
    sprite->height = texture->height;
    sprite->texture = texture;
    return sprite;
}
