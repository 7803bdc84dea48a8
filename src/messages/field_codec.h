#pragma once
#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/shared.h"

using i8 = std::int8_t;
using u8 = std::uint8_t;
using i16 = std::int16_t;
using u16 = std::uint16_t;
using i32 = std::int32_t;
using u32 = std::uint32_t;
using i64 = std::int64_t;
using u64 = std::uint64_t;
using f32 = float;
using f64 = double;

// The protocol is little-endian, without tags, padding or alignment. So values are copied from and to memory
// unchanged.
static_assert(std::endian::native == std::endian::little);

// Writes one message body. A write beyond the end of the buffer throws std::out_of_range and changes nothing.
class NetWriteBuffer final : public engine::Shared {
public:
    static constexpr i32 kSize = 5120;  // enough for all requests of the client
    explicit NetWriteBuffer(i32 size = kSize) : buff(size) {}

    // Scripts may set these fields to any value, so each access is checked.
    std::vector<u8> buff;
    i32 pos = 0;

    // The shared writer of the main thread. Each call empties it: to write a second message while the first isn't
    // finished, create another writer.
    static const std::shared_ptr<NetWriteBuffer>& CacheBuff();

    void Reset() { pos = 0; }
    const u8* Data() const { return buff.data(); }
    i32 Length() const { return pos; }
    std::span<const u8> Body() const;  // the written bytes; throws when a script has set `pos` outside the buffer

    template <class T>
    void Write(T value) {
        std::memcpy(Claim(sizeof value), &value, sizeof value);
    }
    void WriteInt8(i8 v) { Write(v); }
    void WriteUInt8(u8 v) { Write(v); }
    void WriteInt16(i16 v) { Write(v); }
    void WriteUInt16(u16 v) { Write(v); }
    void WriteInt32(i32 v) { Write(v); }
    void WriteUInt32(u32 v) { Write(v); }
    void WriteInt64(i64 v) { Write(v); }
    void WriteUInt64(u64 v) { Write(v); }
    void WriteFloat(f32 v) { Write(v); }
    void WriteDouble(f64 v) { Write(v); }
    void WriteBytes(std::span<const u8> bytes);
    // With n < 1, writes the length, the bytes and a terminating 0. Otherwise writes exactly n bytes: cuts the
    // text or fills up with zeros.
    void WriteString(std::string_view text, i32 n);

private:
    u8* Claim(i64 count);  // moves on by `count` bytes and returns where they start
};

// Reads one message body. A read beyond the valid bytes throws std::out_of_range and leaves the position
// unchanged.
class NetReadBuffer final : public engine::Shared, public std::enable_shared_from_this<NetReadBuffer> {
public:
    // Scripts may set these fields to any value, so each access is checked.
    std::span<const u8> buff;
    i32 pos = 0;
    i32 maxpos = 0;

    // The shared reader of the main thread. Each call resets it to an empty message.
    static const std::shared_ptr<NetReadBuffer>& CacheBuff();

    // Reads `data` without copying it. Always starts at the first byte and ignores `index`.
    void Init(std::span<const u8> data, i32 index, i32 len);
    void Reset() { Init({}, 0, 0); }
    void SetBuff(std::vector<u8> bytes);        // keeps the bytes itself
    void SetByte(std::size_t index, u8 value);  // copies the bytes first if they aren't its own

    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof value), sizeof value);
        return value;
    }
    i8 ReadInt8() { return Read<i8>(); }
    u8 ReadUInt8() { return Read<u8>(); }
    i16 ReadInt16() { return Read<i16>(); }
    u16 ReadUInt16() { return Read<u16>(); }
    i32 ReadInt32() { return Read<i32>(); }
    u32 ReadUInt32() { return Read<u32>(); }
    i64 ReadInt64() { return Read<i64>(); }
    u64 ReadUInt64() { return Read<u64>(); }
    f32 ReadFloat() { return Read<f32>(); }
    f64 ReadDouble() { return Read<f64>(); }
    void ReadBytes(std::span<u8> dest);              // fills `dest` completely
    void ReadBytes(std::vector<u8>& dest, i64 len);  // appends to `dest`; does nothing when `len` < 1
    std::string ReadString(i32 n);  // reads what `WriteString` writes; "" when n bytes contain no 0

    const u8* Take(i64 count) {  // moves on by `count` bytes and returns where they start
        if (count < 0 || pos < 0 || count > Left()) Fail();
        const u8* at = buff.data() + pos;
        pos += static_cast<i32>(count);
        return at;
    }

private:
    i64 Left() const { return std::min<i64>(maxpos, static_cast<i64>(buff.size())) - pos; }
    [[noreturn]] static void Fail();

    std::shared_ptr<std::vector<u8>> own;
};

// Writes a value at an index of a byte array. Throws std::out_of_range when it doesn't fit completely.
struct VRN_NetUtils {
    static void WriteUInt16(std::span<u8> dst, i32 index, u16 value);
    static void WriteUInt32(std::span<u8> dst, i32 index, u32 value);
    static void WriteUInt64(std::span<u8> dst, i32 index, u64 value);
    static void WriteFloat(std::span<u8> dst, i32 index, f32 value);
    static void WriteDouble(std::span<u8> dst, i32 index, f64 value);
    static void CopyTo(std::span<const u8> src, i32 srcindex, std::span<u8> dst, i32 dstindex, i32 len);
};
