#pragma once
#include <array>
#include <span>
#include <stdexcept>
#include <vector>

#include "core/recycle_pool.h"
#include "messages/field_codec.h"

// Each message is sent as one packet: a header of 16 bytes, then the body. All values are little-endian.
struct PacketHeader {
    static constexpr i32 Length = 16;
    static constexpr i16 Sign = 0x52FA;
    static constexpr u8 LZ4 = 2;

    i16 HeaderSign = Sign;
    i32 BodySize = 0;  // length of the body as it is sent, so after compression
    u8 RandSeed = 0;
    u8 CheckSum = 0;
    u32 Compress = 0;  // high byte: compression method; low three bytes: length of the uncompressed body
    i16 CMD = 0;       // In packets to the server, CMD and Index are encrypted, too.
    i16 Index = 0;     // In packets to the client, only the body is.

    u8 GetCompressType() const { return static_cast<u8>(Compress >> 24); }
    i32 GetUnCompressLength() const { return static_cast<i32>(Compress & 0xFFFFFF); }
    i32 MessageLength() const {  // length of the body after decompression
        return BodySize > 0 && GetCompressType() == LZ4 ? GetUnCompressLength() : BodySize;
    }

    static PacketHeader Read(const u8* from);
    void Write(u8* to) const;
};

struct VRN_PacketUtil {
    // The servers must use the same key. The host application's configuration may replace it.
    static inline std::array<u8, 30> EncryptKey = {0xA6, 0x4D, 0x13, 0xCB, 0x72, 0x38, 0xE9, 0x5F, 0x04, 0xB1,
                                                   0x8E, 0x67, 0xD2, 0x29, 0xF5, 0x90, 0x3C, 0x7B, 0xC4, 0x1A,
                                                   0x56, 0xED, 0x81, 0x2F, 0xB8, 0x63, 0x0D, 0xDA, 0x97, 0x45};
    static void ReadKey();  // reads the host's setting "EncryptKey": 60 hexadecimal digits

    // `Encrypt` reverses the bytes and combines them with the key; `Decrypt` undoes this. Both work in place.
    static void Encrypt(std::span<u8> bytes);
    static void Decrypt(std::span<u8> bytes);
    static u8 CheckSum(u8 randSeed, std::span<const u8> bytes);

    // Raw LZ4 blocks. On failure, these log an error and return an empty vector or 0.
    static std::vector<u8> compress_lz4(std::span<const u8> source);
    static i32 uncompress_lz4(std::span<const u8> source, std::span<u8> dest);  // returns the length of the result
};

// A packet to the server.
class SendBuffer final : public VRN_RecycleObject {
public:
    static constexpr i32 COMPRESS_THRESHOLD = 128;

    void OnUse(const engine::Value&) override { sendlen = 0; }
    // Throws std::length_error when the body is longer than `NetWriteBuffer::kSize`.
    void Init(i16 cmd, i16 index, std::span<const u8> body);
    std::span<const u8> Bytes() const { return {msg.data(), static_cast<std::size_t>(sendlen)}; }
    i32 Length() const { return sendlen; }

private:
    // Leaves space for bodies that LZ4 can't compress: they become a little longer.
    std::array<u8, PacketHeader::Length + NetWriteBuffer::kSize + NetWriteBuffer::kSize / 255 + 16> msg;
    i32 sendlen = 0;
};

// A message from the server, decrypted and decompressed.
class RecvBuffer final : public VRN_RecycleObject {
public:
    static constexpr i32 MaxLength = 131072;

    void OnUse(const engine::Value&) override { cmd = 0, length = link = 0, tick = 0; }
    std::span<u8> Resize(i32 bytes) {
        length = bytes;
        // Starts small and only grows, because most messages are much shorter than `MaxLength`.
        if (data.size() < static_cast<std::size_t>(bytes)) data.resize(std::max(bytes, 512));
        return {data.data(), static_cast<std::size_t>(bytes)};
    }
    std::span<const u8> Body() const { return {data.data(), static_cast<std::size_t>(length)}; }
    std::size_t Memory() const { return sizeof *this + data.capacity(); }

    i16 cmd = 0;
    i32 length = 0;
    i32 link = 0;  // number of the connection that it came from
    i64 tick = 0;  // UTC time of its arrival, in units of 100 ns

private:
    std::vector<u8> data;
};

// Thrown when the server's data can't be a packet. Nothing after it can be read either.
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

    std::span<u8> Room();  // free space for the next bytes; never empty after HasPacket returned false
    void Added(std::size_t count) { end += count; }

    bool HasPacket();  // true when a packet has arrived completely; throws PacketError
    // Reads the next packet into `message`. Returns false, and skips the packet, when its body is damaged.
    bool Take(RecvBuffer& message);

private:
    static constexpr std::size_t kSize = 1048576;
    // Not filled with zeros, so that the system provides memory only for the part that is used. Most connections
    // use little.
    std::unique_ptr<u8[]> memory = std::make_unique_for_overwrite<u8[]>(kSize);
    std::span<u8> bytes{memory.get(), kSize};
    std::size_t begin = 0, end = 0;  // the range of `bytes` that was received but not read yet
    PacketHeader header;             // header of the next packet, valid after HasPacket returned true
};
