// sources: src/net/packet.cpp src/messages/field_codec.cpp src/engine/services/@(log|log_repeats|text|math).cpp
// libraries: -llz4
// Plays a server that sends anything. The packet cutter must return messages or throw `PacketError`, but never
// stop reading.
#include <cstdlib>

#include "engine/services/log.h"
#include "net/packet.h"

namespace {

// Returns a valid packet with a few changed bytes. Unlike random bytes, it usually passes the checks of the
// header and reaches the decompression.
std::vector<u8> AlmostSound(std::span<const u8> data) {
    const std::size_t changes = std::min<std::size_t>(data[0] % 4, data.size() / 4);
    const auto body = data.first(std::min<std::size_t>(data.size(), 4096));
    SendBuffer packet;
    packet.Init(i16(data.size()), 1, body);
    std::vector<u8> bytes(packet.Bytes().begin(), packet.Bytes().end());
    for (std::size_t i = 0; i < changes; ++i) {
        const u8* change = data.data() + data.size() - 3 * (i + 1);
        bytes[(change[0] | change[1] << 8) % bytes.size()] ^= change[2];
    }
    return bytes;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    engine::SetLogSink([](const engine::LogEntry&) {});
    if (size == 0) return 0;
    const std::vector<u8> sent = data[0] & 0x80 ? AlmostSound({data, size}) : std::vector<u8>(data, data + size);
    PacketCutter cutter;
    RecvBuffer message;
    std::size_t piece = data[0] + 1;
    try {
        for (std::size_t at = 0; at < sent.size(); at += piece) {
            piece = std::min(piece, sent.size() - at);
            const auto room = cutter.Room();
            if (room.size() < piece) std::abort();  // without free space the client would never read again
            std::copy_n(sent.begin() + std::ptrdiff_t(at), piece, room.begin());
            cutter.Added(piece);
            while (cutter.HasPacket())
                if (cutter.Take(message) && message.length > RecvBuffer::MaxLength) std::abort();
        }
    } catch (const PacketError&) {
    }
    return 0;
}
