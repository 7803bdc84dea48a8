// sources: src/messages/field_codec.cpp
// Runs random operations at random positions on both buffers. Each must succeed or throw `std::out_of_range`.
#include <cstring>
#include <stdexcept>

#include "messages/field_codec.h"

namespace {

struct Input {
    std::span<const u8> bytes;
    template <class T>
    T Next() {
        T value{};
        const std::size_t n = std::min(sizeof value, bytes.size());
        if (n > 0) std::memcpy(&value, bytes.data(), n);
        bytes = bytes.subspan(n);
        return value;
    }
};

void Step(Input& input, NetReadBuffer& in, NetWriteBuffer& out) {
    switch (input.Next<u8>() % 14) {
        case 0:
            in.pos = input.Next<i32>();
            break;
        case 1:
            in.maxpos = input.Next<i32>();
            break;
        case 2:
            out.pos = input.Next<i32>();
            break;
        case 3:
            in.pos = input.Next<u8>();
            break;
        case 4:
            out.WriteUInt8(in.ReadUInt8());
            break;
        case 5:
            out.WriteInt64(in.ReadInt64());
            break;
        case 6:
            out.WriteDouble(in.ReadDouble());
            break;
        case 7:
            out.WriteString(in.ReadString(0), input.Next<i16>());
            break;
        case 8:
            out.WriteString(in.ReadString(input.Next<i32>()), 0);
            break;
        case 9: {
            std::vector<u8> run;
            in.ReadBytes(run, input.Next<i32>());
            out.WriteBytes(run);
            break;
        }
        case 10:
            in.SetBuff({out.Body().begin(), out.Body().end()});
            break;
        case 11:
            out.Reset();
            break;
        case 12:
            VRN_NetUtils::WriteUInt32(out.buff, input.Next<i32>(), 1);
            break;
        case 13: {
            const auto from = input.Next<i32>(), to = input.Next<i32>();
            VRN_NetUtils::CopyTo(in.buff, from, out.buff, to, input.Next<i32>());
            break;
        }
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const u8* data, std::size_t size) {
    Input input{{data, size}};
    NetReadBuffer in;
    NetWriteBuffer out;
    in.Init(input.bytes, 0, static_cast<i32>(size));
    while (!input.bytes.empty()) {
        try {
            Step(input, in, out);
        } catch (const std::out_of_range&) {
        }
    }
    return 0;
}
