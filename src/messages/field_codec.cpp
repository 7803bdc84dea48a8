#include "messages/field_codec.h"

#include <stdexcept>

namespace {

// Returns `count` bytes of an array, from `index` on. Throws when the array doesn't contain them all.
template <class Byte>
std::span<Byte> Part(std::span<Byte> bytes, i64 index, i64 count) {
    const i64 size = static_cast<i64>(bytes.size());
    if (index < 0 || count < 0 || index > size || count > size - index) {
        throw std::out_of_range("the bytes are outside the array");
    }
    return bytes.subspan(index, count);
}

template <class T>
void Store(std::span<u8> dst, i32 index, T value) {
    std::memcpy(Part(dst, index, sizeof value).data(), &value, sizeof value);
}

}  // namespace

const std::shared_ptr<NetWriteBuffer>& NetWriteBuffer::CacheBuff() {
    static const auto shared = std::make_shared<NetWriteBuffer>();
    shared->Reset();
    shared->buff.resize(kSize);  // a script may have replaced it by a shorter list
    return shared;
}

u8* NetWriteBuffer::Claim(i64 count) {
    u8* at = Part(std::span<u8>(buff), pos, count).data();
    pos += static_cast<i32>(count);
    return at;
}

std::span<const u8> NetWriteBuffer::Body() const { return Part(std::span<const u8>(buff), 0, pos); }

void NetWriteBuffer::WriteBytes(std::span<const u8> bytes) {
    u8* at = Claim(static_cast<i64>(bytes.size()));
    std::copy(bytes.begin(), bytes.end(), at);
}

void NetWriteBuffer::WriteString(std::string_view text, i32 n) {
    const auto length = static_cast<i64>(text.size());
    if (n >= 1) {
        u8* at = Claim(n);
        at = std::copy_n(text.begin(), std::min<i64>(length, n), at);
        std::fill(at, buff.data() + pos, u8{0});
        return;
    }
    u8* at = Claim(length + 3);
    const auto count = static_cast<u16>(length);
    std::memcpy(at, &count, sizeof count);
    *std::copy(text.begin(), text.end(), at + sizeof count) = 0;
}

const std::shared_ptr<NetReadBuffer>& NetReadBuffer::CacheBuff() {
    static const auto shared = std::make_shared<NetReadBuffer>();
    shared->Reset();
    return shared;
}

void NetReadBuffer::Init(std::span<const u8> data, i32 /*index*/, i32 len) {
    buff = data;
    pos = 0;
    maxpos = len;
}

void NetReadBuffer::SetBuff(std::vector<u8> bytes) {
    own = std::make_shared<std::vector<u8>>(std::move(bytes));
    buff = *own;
}

void NetReadBuffer::SetByte(std::size_t index, u8 value) {
    if (!own || own->data() != buff.data()) SetBuff({buff.begin(), buff.end()});
    own->at(index) = value;
}

void NetReadBuffer::ReadBytes(std::span<u8> dest) {
    const u8* at = Take(static_cast<i64>(dest.size()));
    std::copy_n(at, dest.size(), dest.begin());
}

void NetReadBuffer::ReadBytes(std::vector<u8>& dest, i64 len) {
    if (len <= 0) return;
    const u8* at = Take(len);
    dest.insert(dest.end(), at, at + len);
}

std::string NetReadBuffer::ReadString(i32 n) {
    if (n >= 1) {
        const u8* at = Take(n);
        const u8* end = std::find(at, at + n, u8{0});
        return end == at + n ? std::string() : std::string(at, end);
    }
    const i32 start = pos;
    const i64 length = ReadUInt16();
    pos = start;  // so that an incomplete text leaves the position unchanged
    const u8* at = Take(length + 3) + sizeof(u16);
    return std::string(at, at + length);
}

void NetReadBuffer::Fail() { throw std::out_of_range("read past the end of the message"); }

void VRN_NetUtils::WriteUInt16(std::span<u8> dst, i32 index, u16 value) { Store(dst, index, value); }
void VRN_NetUtils::WriteUInt32(std::span<u8> dst, i32 index, u32 value) { Store(dst, index, value); }
void VRN_NetUtils::WriteUInt64(std::span<u8> dst, i32 index, u64 value) { Store(dst, index, value); }
void VRN_NetUtils::WriteFloat(std::span<u8> dst, i32 index, f32 value) { Store(dst, index, value); }
void VRN_NetUtils::WriteDouble(std::span<u8> dst, i32 index, f64 value) { Store(dst, index, value); }

void VRN_NetUtils::CopyTo(std::span<const u8> src, i32 srcindex, std::span<u8> dst, i32 dstindex, i32 len) {
    const auto from = Part(src, srcindex, len);
    std::copy(from.begin(), from.end(), Part(dst, dstindex, len).begin());
}
