/*
 * Turns message bodies into encrypted packets for the server, and the server's byte stream back
 * into messages. `SendBuffer::Init` builds a packet in its own array: checksum first, then
 * compression for longer bodies, then encryption. On the way in, `PacketCutter` collects bytes,
 * `HasPacket` reads and checks the next header, and `Take` decrypts and unpacks the body. `Take`
 * relies on that header, so it may be called only after `HasPacket` returned true.
 */
#include "net/packet.h"

#include <lz4.h>

#include "core/log_mgr.h"
#include "engine/services/math.h"

// ---- header

PacketHeader PacketHeader::Read(const u8* from) {
    PacketHeader header;
    // Copies field by field, because the struct has padding between its members while the packet
    // has none: 2 + 4 + 1 + 1 + 4 + 2 + 2 bytes make 16. It also lets `from` be unaligned.
    auto next = [&from](auto& field) {
        std::memcpy(&field, from, sizeof field);
        from += sizeof field;
    };
    next(header.HeaderSign), next(header.BodySize), next(header.RandSeed), next(header.CheckSum);
    next(header.Compress), next(header.CMD), next(header.Index);
    return header;
}

void PacketHeader::Write(u8* to) const {
    auto next = [&to](const auto& field) {
        std::memcpy(to, &field, sizeof field);
        to += sizeof field;
    };
    // The order must match `Read`. `CMD` and `Index` have to stay last, because `SendBuffer::Init`
    // encrypts the final four bytes of the header.
    next(HeaderSign), next(BodySize), next(RandSeed), next(CheckSum), next(Compress), next(CMD), next(Index);
}

// ---- encryption

namespace {

// XORs the byte at position i with the key's byte at (length + i) mod 30.
void MixKey(std::span<u8> bytes) {
    const auto& key = VRN_PacketUtil::EncryptKey;
    // For 35 bytes the key starts at 35 mod 30 = 5: the first round uses its bytes 5 to 29, the
    // second its bytes 0 to 9.
    std::size_t at = bytes.size() % key.size();
    while (!bytes.empty()) {
        const std::size_t count = std::min(bytes.size(), key.size() - at);
        for (std::size_t i = 0; i < count; ++i) bytes[i] ^= key[at + i];
        bytes = bytes.subspan(count);
        at = 0;
    }
}

}  // namespace

void VRN_PacketUtil::Encrypt(std::span<u8> bytes) {
    std::reverse(bytes.begin(), bytes.end());
    MixKey(bytes);
}

// Undoes the steps of `Encrypt` in the opposite order; a second XOR with the same key restores the
// bytes. The span must cover exactly the bytes that were encrypted together, because the start in
// the key depends on the length.
void VRN_PacketUtil::Decrypt(std::span<u8> bytes) {
    MixKey(bytes);
    std::reverse(bytes.begin(), bytes.end());
}

u8 VRN_PacketUtil::CheckSum(u8 randSeed, std::span<const u8> bytes) {
    const std::size_t base = randSeed + bytes.size();
    u8 sum = 0;
    // Each byte selects an entry of the key. With seed 7 and the bytes 1 and 25, the base is 9,
    // and the entries 10 and 34 mod 30 = 4 are combined.
    for (u8 byte : bytes) sum ^= EncryptKey[(base + byte) % EncryptKey.size()];
    return sum;
}

// ---- compression

std::vector<u8> VRN_PacketUtil::compress_lz4(std::span<const u8> source) {
    // Capping the size at one above LZ4's limit keeps the cast to int from overflowing, and still
    // makes the compression fail for a source that is too large.
    const int size = static_cast<int>(std::min<std::size_t>(source.size(), LZ4_MAX_INPUT_SIZE + 1));
    std::vector<u8> out(LZ4_compressBound(size));  // 0 when the source is too large
    const int count =
        LZ4_compress_default(reinterpret_cast<const char*>(source.data()), reinterpret_cast<char*>(out.data()),
                             size, static_cast<int>(out.size()));
    if (count <= 0) LogMgr::LogError("compress_lz4: {0} bytes can't be compressed", source.size());
    // Cuts the worst-case buffer to the real length. After a failure it is empty, which
    // `SendBuffer::Init` tests for.
    out.resize(std::max(count, 0));
    return out;
}

i32 VRN_PacketUtil::uncompress_lz4(std::span<const u8> source, std::span<u8> dest) {
    const int count =
        LZ4_decompress_safe(reinterpret_cast<const char*>(source.data()), reinterpret_cast<char*>(dest.data()),
                            static_cast<int>(source.size()), static_cast<int>(dest.size()));
    if (count < 0) LogMgr::LogError("uncompress_lz4: damaged data, {0} bytes", source.size());
    return std::max(count, 0);
}

// ---- sending

void SendBuffer::Init(i16 cmd, i16 index, std::span<const u8> body) {
    // Checked before anything is written, because `msg` is sized for bodies up to this limit.
    if (body.size() > NetWriteBuffer::kSize) {
        throw std::length_error(engine::Format("message {0} is too long: {1} bytes", cmd, body.size()));
    }
    PacketHeader header;
    header.BodySize = static_cast<i32>(body.size());
    header.RandSeed = static_cast<u8>(engine::Random::Int(0, 255));
    header.CMD = cmd;
    header.Index = index;
    // This first write puts the id and the index in place for the checksum and the encryption. The
    // length, checksum and compression fields may still change, so the header is written again at
    // the end.
    header.Write(msg.data());
    u8* const bodyAt = msg.data() + PacketHeader::Length;
    std::copy(body.begin(), body.end(), bodyAt);

    // The checksum covers the id, the index and the plain body. These are also encrypted as one block, unless the
    // body is compressed: then it is encrypted separately.
    constexpr i32 kHead = 4;
    const std::span<u8> head(bodyAt - kHead, kHead);
    const std::span<u8> whole(head.data(), kHead + body.size());
    // Must come before the encryption, which changes these bytes in place.
    header.CheckSum = VRN_PacketUtil::CheckSum(header.RandSeed, whole);
    // A body of 128 bytes is still sent uncompressed; one of 129 is compressed.
    if (header.BodySize <= COMPRESS_THRESHOLD) {
        VRN_PacketUtil::Encrypt(whole);
    } else {
        std::vector<u8> packed = VRN_PacketUtil::compress_lz4(body);
        if (packed.empty()) throw std::runtime_error(engine::Format("message {0} can't be compressed", cmd));
        header.BodySize = static_cast<i32>(packed.size());
        // A body of 300 bytes gives 0x0200012C: method 2 in the high byte, length 0x12C below it.
        header.Compress = PacketHeader::LZ4 << 24 | static_cast<u32>(body.size());
        VRN_PacketUtil::Encrypt(head);
        VRN_PacketUtil::Encrypt(packed);
        std::copy(packed.begin(), packed.end(), bodyAt);
        LogMgr::Log("#### compress: {0}", cmd);
    }
    // The id and the index at the end of the header are already encrypted: write only the fields before them.
    std::array<u8, PacketHeader::Length> plain;
    header.Write(plain.data());
    std::copy_n(plain.begin(), PacketHeader::Length - kHead, msg.begin());
    // `BodySize` is the length as sent by now, so a compressed body counts with its packed length.
    sendlen = PacketHeader::Length + header.BodySize;
}

// ---- receiving

std::span<u8> PacketCutter::Room() {
    // Moves the unread bytes to the front, so that a packet cut off at the end of the buffer can
    // be completed. This makes spans from earlier calls useless.
    if (begin > 0) {
        std::copy(bytes.begin() + begin, bytes.begin() + end, bytes.begin());
        end -= begin;
        begin = 0;
    }
    return std::span(bytes).subspan(end);
}

bool PacketCutter::HasPacket() {
    if (end - begin < MinPacketSize) return false;
    header = PacketHeader::Read(bytes.data() + begin);
    // Checked as soon as the header is there, since a wrong length would spoil the wait for the
    // body and every later packet boundary. An uncompressed body may have at most 131072 bytes; a
    // compressed one may have 524288 as sent, but also only 131072 when unpacked.
    if (header.BodySize < 0 || header.BodySize > MaxPacketSize || header.MessageLength() > RecvBuffer::MaxLength) {
        throw PacketError(engine::Format("the server sent an invalid packet: {0} bytes for a message of {1} bytes",
                                         header.BodySize, header.MessageLength()));
    }
    return end - begin >= static_cast<std::size_t>(PacketHeader::Length + header.BodySize);
}

bool PacketCutter::Take(RecvBuffer& message) {
    const auto body = std::span(bytes).subspan(begin + PacketHeader::Length, header.BodySize);
    // Moves on before the body is unpacked, so that a damaged message is skipped and the next
    // packet starts at the right place.
    begin += PacketHeader::Length + body.size();
    message.cmd = header.CMD;
    VRN_PacketUtil::Decrypt(body);
    const auto dest = message.Resize(header.MessageLength());
    // An empty body takes this path even when it is marked as LZ4, and gives a message of length
    // 0.
    if (body.empty() || header.GetCompressType() != PacketHeader::LZ4) {
        std::copy(body.begin(), body.end(), dest.begin());
        return true;
    }
    // A result shorter than the header announced counts as damaged, too. `message` then already
    // has its id and length but no usable body, so the caller must not handle it.
    if (VRN_PacketUtil::uncompress_lz4(body, dest) == message.length) return true;
    LogMgr::ConsoleError(engine::Format("message {0} is damaged and dropped", header.CMD));
    return false;
}
