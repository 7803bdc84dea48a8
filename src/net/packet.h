#pragma once
#include <array>
#include <span>
#include <stdexcept>
#include <vector>

#include "core/recycle_pool.h"
#include "messages/field_codec.h"

// Every message travels as one packet: a header of 16 bytes, then the body. All values are little-endian.
struct PacketHeader {
    static constexpr i32 Length = 16;
    static constexpr i16 Sign = 0x52FA;
    static constexpr u8 LZ4 = 2;

    i16 HeaderSign = Sign;
    i32 BodySize = 0;  // of the body as it travels
    u8 RandSeed = 0;
    u8 CheckSum = 0;
    u32 Compress = 0;  // how the body is compressed (high byte), and its length when it isn't
    i16 CMD = 0;
    i16 Index = 0;

    u8 GetCompressType() const { return static_cast<u8>(Compress >> 24); }
    i32 GetUnCompressLength() const { return static_cast<i32>(Compress & 0xFFFFFF); }
    i32 MessageLength() const {  // of the body once it is decompressed
        return BodySize > 0 && GetCompressType() == LZ4 ? GetUnCompressLength() : BodySize;
    }

    static PacketHeader Read(const u8* from);
    void Write(u8* to) const;
};

struct VRN_PacketUtil {
    // Client and servers hold the same bytes. The host application's configuration may name others.
    static inline std::array<u8, 30> EncryptKey = {0xA6, 0x4D, 0x13, 0xCB, 0x72, 0x38, 0xE9, 0x5F, 0x04, 0xB1,
                                                   0x8E, 0x67, 0xD2, 0x29, 0xF5, 0x90, 0x3C, 0x7B, 0xC4, 0x1A,
                                                   0x56, 0xED, 0x81, 0x2F, 0xB8, 0x63, 0x0D, 0xDA, 0x97, 0x45};
    static void ReadKey();  // "EncryptKey": 60 hexadecimal digits

    // Reverses the bytes and changes each by the key, in place.
    static void Encrypt(std::span<u8> bytes);
    static void Decrypt(std::span<u8> bytes);
    static u8 CheckSum(u8 randSeed, std::span<const u8> bytes);

    // Plain LZ4 blocks. A failure is logged and gives nothing.
    static std::vector<u8> compress_lz4(std::span<const u8> source);
    static i32 uncompress_lz4(std::span<const u8> source, std::span<u8> dest);  // the bytes produced
};

// A packet on its way to the server.
class SendBuffer final : public VRN_RecycleObject {
public:
    static constexpr i32 COMPRESS_THRESHOLD = 128;

    void OnUse(const engine::Value&) override { sendlen = 0; }
    // Throws std::length_error for a body that no message buffer can hold.
    void Init(i16 cmd, i16 index, std::span<const u8> body);
    std::span<const u8> Bytes() const { return {msg.data(), static_cast<std::size_t>(sendlen)}; }
    i32 Length() const { return sendlen; }

private:
    // An incompressible body grows a little.
    std::array<u8, PacketHeader::Length + NetWriteBuffer::kSize + NetWriteBuffer::kSize / 255 + 16> msg;
    i32 sendlen = 0;
};

// A message from the server, its body plain.
class RecvBuffer final : public VRN_RecycleObject {
public:
    static constexpr i32 MaxLength = 131072;

    void OnUse(const engine::Value&) override { cmd = 0, length = link = 0, tick = 0; }
    std::span<u8> Resize(i32 bytes) {
        length = bytes;
        // The storage only grows: small messages must not cost the memory of the largest.
        if (data.size() < static_cast<std::size_t>(bytes)) data.resize(std::max(bytes, 512));
        return {data.data(), static_cast<std::size_t>(bytes)};
    }
    std::span<const u8> Body() const { return {data.data(), static_cast<std::size_t>(length)}; }
    std::size_t Memory() const { return sizeof *this + data.capacity(); }

    i16 cmd = 0;
    i32 length = 0;
    i32 link = 0;  // the connection it came over
    i64 tick = 0;  // wall clock of its arrival, in 100 ns

private:
    std::vector<u8> data;
};

// The server sent what can't be a packet: nothing after it can be read either.
struct PacketError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Cuts a stream of bytes into messages:
//
//     cutter.Added(socket.Read(cutter.Room()));
//     while (cutter.HasPacket()) cutter.Take(message);
class PacketCutter {
public:
    static constexpr i32 MinPacketSize = 16;
    static constexpr i32 MaxPacketSize = 524288;

    std::span<u8> Room();  // where the next bytes go; never empty once HasPacket said no
    void Added(std::size_t count) { end += count; }

    bool HasPacket();  // a whole one; throws PacketError
    // Reads the packet into `message` and drops it; false when its body is damaged.
    bool Take(RecvBuffer& message);

private:
    static constexpr std::size_t kSize = 1048576;
    // Left as it comes: most connections never use the whole of it.
    std::unique_ptr<u8[]> memory = std::make_unique_for_overwrite<u8[]>(kSize);
    std::span<u8> bytes{memory.get(), kSize};
    std::size_t begin = 0, end = 0;  // what came and isn't cut yet
    PacketHeader header;             // of the first packet, once HasPacket said yes
};
