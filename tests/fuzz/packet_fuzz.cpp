// sources: src/net/packet.cpp src/net/field_codec.cpp src/engine/log.cpp src/engine/text.cpp src/engine/math.cpp
// libraries: -llz4
// A server that sends anything: the cutter gives messages or refuses, and always goes on.
#include <cstdlib>

#include "engine/log.h"
#include "net/packet.h"

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    PacketCutter cutter;
    engine::SetLogSink([](const engine::LogEntry&) {});
    RecvBuffer message;
    std::size_t piece = size > 0 ? data[0] + 1 : 1;
    try {
        for (std::size_t at = 0; at < size; at += piece) {
            piece = std::min(piece, size - at);
            const auto room = cutter.Room();
            if (room.size() < piece) std::abort();  // it would never read on
            std::copy_n(data + at, piece, room.begin());
            cutter.Added(piece);
            while (cutter.HasPacket())
                if (cutter.Take(message) && message.length > RecvBuffer::MaxLength) std::abort();
        }
    } catch (const PacketError&) {
    }
    return 0;
}
