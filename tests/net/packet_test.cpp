/*
 * Checks both directions of the wire format. Requests built by SendBuffer are read back by the
 * sample server, and packets made by the sample server pass through PacketCutter, which finds them
 * in a stream that arrives in arbitrary pieces. A packet is a 16-byte header and a body, which may
 * be compressed. Damage inside a body costs only that packet, while an impossible size in a header
 * throws, because the start of the next packet can't be found then.
 */
#include "net/packet.h"

#include <gtest/gtest.h>

#include "engine/services/host_bridge.h"
#include "engine/services/math.h"
#include "kit/world.h"
#include "sample_servers/game_server.h"

namespace {

using sample::Bytes;
using sample::GameServer;

Bytes Noise(std::size_t size, u32 seed = 1) {  // returns bytes that can't be compressed
    Bytes bytes(size);
    for (u8& byte : bytes) byte = static_cast<u8>((seed = seed * 1664525 + 1013904223) >> 24);
    return bytes;
}

struct Packet : World {
    SendBuffer buffer;
    sample::GameRequest Send(const Bytes& body, i16 index = 1) {
        // The buffer is used again for each request, so nothing of an earlier, longer body may
        // remain.
        buffer.Init(2136, index, body);
        return GameServer::ReadRequest({buffer.Bytes().begin(), buffer.Bytes().end()});
    }
    PacketHeader Header() { return PacketHeader::Read(buffer.Bytes().data()); }
};

TEST_F(Packet, EncryptionAndChecksumFollowTheProtocol) {
    const auto& key = VRN_PacketUtil::EncryptKey;
    for (std::size_t length = 0; length < 100; ++length) {
        const Bytes plain = Noise(length);
        Bytes bytes = plain;
        VRN_PacketUtil::Encrypt(bytes);
        // Encryption reverses the bytes and starts in the key at an offset given by the length.
        // With 3 bytes, byte 0 is plain[2] ^ key[3]. With 28 bytes, byte 5 uses key[33 % 30],
        // which is key[3] again.
        for (std::size_t j = 0; j < length; ++j)
            ASSERT_EQ(bytes[j], plain[length - 1 - j] ^ key[(length + j) % 30]);
        VRN_PacketUtil::Decrypt(bytes);
        ASSERT_EQ(bytes, plain);
    }
    const Bytes three{0, 200, 255};
    // Each byte selects a key byte by 250 + 3 + its value, where 3 equals the number of bytes. The
    // indexes are 13, 3 and 28 here.
    EXPECT_EQ(VRN_PacketUtil::CheckSum(250, three), key[253 % 30] ^ key[453 % 30] ^ key[508 % 30]);
    EXPECT_EQ(VRN_PacketUtil::CheckSum(250, {}), 0);
}

TEST_F(Packet, TheHostMayChooseTheKey) {
    auto made = std::make_unique<engine::RecordingHost>();
    engine::RecordingHost& host = *made;
    engine::SetHost(std::move(made));
    const auto builtIn = VRN_PacketUtil::EncryptKey;
    const auto readKey = [&](const std::string& text) {
        host.answers["GetMetaData"] = [=](const engine::HostValues&) { return text; };
        VRN_PacketUtil::ReadKey();
        // Puts the built-in key back after each reading, so that every case starts from it and
        // later tests don't see the host's key.
        return std::exchange(VRN_PacketUtil::EncryptKey, builtIn);
    };
    std::string digits;
    for (int i = 0; i < 30; ++i) digits += "a" + std::to_string(i % 10);
    const auto key = readKey(digits);
    for (int i = 0; i < 30; ++i) EXPECT_EQ(key[std::size_t(i)], 0xa0 + i % 10);
    ExpectErrors(0);
    // An odd number of digits or a character that isn't hexadecimal must leave the key as it was.
    EXPECT_EQ(readKey(digits + "a"), builtIn);
    digits[7] = 'x';
    EXPECT_EQ(readKey(digits), builtIn);
    ExpectErrors(2);
    engine::SetHost(nullptr);
}

TEST_F(Packet, RequestsAreCompressedAboveTheThreshold) {
    Send({});
    EXPECT_EQ(buffer.Length(), 16);
    EXPECT_EQ(buffer.Bytes()[0], 0xFA);
    EXPECT_EQ(buffer.Bytes()[1], 0x52);
    EXPECT_EQ(Header().BodySize, 0);

    Send(Bytes(128, 7));
    EXPECT_EQ(Header().Compress, 0u);
    EXPECT_EQ(buffer.Length(), 16 + 128);
    Send(Bytes(129, 7));
    // The low bytes hold the size before compression, 0x81 = 129, and the top byte names the
    // method.
    EXPECT_EQ(Header().Compress, 0x02000081u);
    EXPECT_LT(buffer.Length(), 100);
}

TEST_F(Packet, BodiesOfAllSizesArriveUnchanged) {
    for (int size : {0, 1, 4, 127, 128, 129, 4080, 4092, 4093, 5119, 5120}) {
        for (const Bytes& body : {Noise(size), Bytes(size, 0)}) {
            const sample::GameRequest request = Send(body, 9999);
            EXPECT_EQ(request.cmd, 2136);
            EXPECT_EQ(request.index, 9999);
            EXPECT_TRUE(request.sound) << size;
            EXPECT_TRUE(request.body == body) << size;
        }
    }
    EXPECT_THROW(Send(Bytes(5121)), std::length_error);
}

// ---- reading packets from a stream

struct Cutting : World {
    // Passes the stream to a cutter in pieces of the given size. Returns the bodies of the packets.
    static std::vector<Bytes> Cut(const Bytes& stream, std::size_t piece) {
        PacketCutter cutter;
        RecvBuffer message;
        std::vector<Bytes> bodies;
        for (std::size_t at = 0; at < stream.size();) {
            const auto room = cutter.Room();
            // Room() may be smaller than the piece, and the rest then waits for the next round. It
            // must not be empty once all complete packets are taken, or the loop makes no
            // progress.
            const std::size_t count = std::min({piece, room.size(), stream.size() - at});
            EXPECT_GT(count, 0u);
            std::copy_n(stream.begin() + at, count, room.begin());
            cutter.Added(count);
            at += count;
            // Take() returns false for a damaged packet but moves past it. Bodies are copied out
            // because the next packet overwrites message.
            while (cutter.HasPacket())
                if (cutter.Take(message)) bodies.emplace_back(message.Body().begin(), message.Body().end());
        }
        return bodies;
    }
};

TEST_F(Cutting, ReturnsPacketsUnchangedFromPiecesOfAnySize) {
    std::vector<Bytes> bodies;
    Bytes stream;
    for (int size : {0, 1, 15, 16, 17, 700, 131072, 3, 0, 100000}) {
        bodies.push_back(Noise(size));
        const bool compressed = size > 15 && size % 2 == 0;
        const Bytes packet = GameServer::Packet(7, bodies.back(), compressed);
        stream.insert(stream.end(), packet.begin(), packet.end());
    }
    for (std::size_t piece : {std::size_t(1), std::size_t(997), stream.size()})
        EXPECT_TRUE(Cut(stream, piece) == bodies);
}

TEST_F(Cutting, SkipsOnlyDamagedPackets) {
    Bytes good = GameServer::Packet(7, Noise(50));
    Bytes longer = GameServer::Packet(7, Bytes(200, 1), true);
    longer[8] = 201;  // the header states one byte more than the body has
    Bytes random = GameServer::Packet(7, Noise(300));
    // The header now claims 512 bytes of LZ4 data, with the method in byte 11 and 2 * 256 in byte
    // 9, but the body is noise.
    random[11] = PacketHeader::LZ4;
    random[9] = 2;
    ExpectErrors(2);
    Bytes stream;
    for (const Bytes& packet : {good, longer, good, random, good})
        stream.insert(stream.end(), packet.begin(), packet.end());
    EXPECT_EQ(Cut(stream, 1000).size(), 3u);
}

TEST_F(Cutting, ThrowsWhenAPacketStatesAnImpossibleSize) {
    struct Case {
        i32 bodySize;
        u32 compress;
        bool valid;
    };
    // The stream is a bare header, so sizes are judged before a body arrives. A body may have
    // 131072 bytes, or 524288 if compressed. The size after decompression is limited to 131072
    // too: 0x020000 passes and 0x020001 doesn't. With 3 in the top byte, the bits below it aren't
    // checked at this point.
    for (const Case& c :
         {Case{-1, 0, false}, Case{INT32_MIN, 0, false}, Case{INT32_MAX, 0, false}, Case{131072, 0, true},
          Case{131073, 0, false}, Case{524289, 0x02000001, false}, Case{524288, 0x02020000, true},
          Case{10, 0x02020001, false}, Case{10, 0x03FFFFFF, true}}) {
        PacketHeader header;
        header.BodySize = c.bodySize;
        header.Compress = c.compress;
        Bytes stream(PacketHeader::Length);
        header.Write(stream.data());
        if (c.valid)
            EXPECT_NO_THROW(Cut(stream, 16)) << c.bodySize;
        else
            EXPECT_THROW(Cut(stream, 16), PacketError) << c.bodySize;
    }
}

}  // namespace
