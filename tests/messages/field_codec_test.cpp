#include "messages/field_codec.h"

#include <gtest/gtest.h>

#include <limits>
#include <stdexcept>

namespace {

using Bytes = std::vector<u8>;

Bytes Written(const NetWriteBuffer& writer) { return {writer.Body().begin(), writer.Body().end()}; }

struct Reader : testing::Test {
    NetReadBuffer& Over(Bytes bytes) {
        reader.SetBuff(std::move(bytes));
        reader.pos = 0;
        reader.maxpos = static_cast<i32>(reader.buff.size());
        return reader;
    }
    NetReadBuffer reader;
};

TEST(FieldCodec, WritesLittleEndianWithoutPadding) {
    NetWriteBuffer out;
    out.WriteInt8(-1);
    out.WriteUInt32(258);
    out.WriteInt64(-2);
    out.WriteUInt16(0xABCD);
    out.WriteFloat(1.0f);
    out.WriteDouble(-2.0);
    const Bytes expected = {0xFF, 2, 1, 0,    0,    0xFE, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xCD,
                            0xAB, 0, 0, 0x80, 0x3F, 0,    0,    0,    0,    0,    0,    0,    0xC0};
    EXPECT_EQ(Written(out), expected);
}

TEST_F(Reader, ExtendsSigns) {
    Over({0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF});
    EXPECT_EQ(reader.ReadInt8(), -1);
    EXPECT_EQ(reader.ReadUInt8(), 255);
    EXPECT_EQ(reader.ReadUInt16(), 65535);
    EXPECT_EQ(reader.ReadInt16(), -1);
}

TEST_F(Reader, ReadsWhatWriteStringWrites) {
    struct Case {
        const char* text;
        i32 n;
        Bytes wire;
        const char* back;
    };
    const Case cases[] = {
        {"abc", 0, {3, 0, 'a', 'b', 'c', 0}, "abc"}, {"", 0, {0, 0, 0}, ""},
        {"abcdef", 4, {'a', 'b', 'c', 'd'}, ""},  // a field without a 0 counts as empty
        {"ab", 4, {'a', 'b', 0, 0}, "ab"},           {"", 2, {0, 0}, ""},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << '"' << c.text << "\", " << c.n);
        NetWriteBuffer out;
        std::ranges::fill(out.buff, u8{0xEE});  // bytes of an earlier message
        out.WriteString(c.text, c.n);
        EXPECT_EQ(Written(out), c.wire);
        Over(c.wire);
        EXPECT_EQ(reader.ReadString(c.n), c.back);
        EXPECT_EQ(reader.pos, reader.maxpos);
    }
    EXPECT_EQ(Over({0, 'a', 'b', 'c'}).ReadString(4), "");
}

TEST_F(Reader, KeepsItsPositionWhenAReadFails) {
    Over({1, 2, 3});
    EXPECT_THROW(reader.ReadInt32(), std::out_of_range);
    EXPECT_EQ(reader.pos, 0);
    Over({4, 0, 'a', 'b', 'c', 'd'});  // the terminator is missing
    EXPECT_THROW(reader.ReadString(0), std::out_of_range);
    EXPECT_EQ(reader.pos, 0);
    Bytes run;
    EXPECT_THROW(reader.ReadBytes(run, 7), std::out_of_range);
    EXPECT_TRUE(run.empty());
    reader.ReadBytes(run, -5);  // a negative length reads nothing and doesn't move the position back
    EXPECT_EQ(reader.pos, 0);
}

TEST_F(Reader, InitIgnoresItsIndexAndReadsStopAtTheEnd) {
    const Bytes data = {1, 2, 3, 4, 5, 6, 7, 8};
    reader.Init(data, 7, 2);
    EXPECT_EQ(reader.ReadInt16(), 0x0201);
    EXPECT_THROW(reader.ReadUInt8(), std::out_of_range);
}

TEST_F(Reader, ChecksPositionsThatScriptsSet) {
    const i32 extremes[] = {std::numeric_limits<i32>::min(), -1, 0, 3, 5, std::numeric_limits<i32>::max()};
    for (i32 pos : extremes) {
        for (i32 maxpos : extremes) {
            Over({1, 2, 3, 4});
            reader.pos = pos;
            reader.maxpos = maxpos;
            SCOPED_TRACE(testing::Message() << pos << " of " << maxpos);
            if (pos >= 0 && pos < std::min(maxpos, 4)) {
                EXPECT_EQ(reader.ReadUInt8(), pos + 1);
            } else {
                EXPECT_THROW(reader.ReadUInt8(), std::out_of_range);
            }
        }
    }
    NetWriteBuffer out;
    for (i32 pos :
         {std::numeric_limits<i32>::min(), -1, NetWriteBuffer::kSize + 1, std::numeric_limits<i32>::max()}) {
        out.pos = pos;
        EXPECT_THROW(out.WriteUInt8(1), std::out_of_range);
        EXPECT_THROW(out.Body(), std::out_of_range);
    }
}

TEST(FieldCodec, WritesNoMoreThanTheBufferHolds) {
    NetWriteBuffer out;
    out.WriteBytes(Bytes(NetWriteBuffer::kSize - 4, 7));
    EXPECT_THROW(out.WriteInt64(1), std::out_of_range);
    EXPECT_THROW(out.WriteString("abcd", 0), std::out_of_range);
    out.WriteInt32(1);
    EXPECT_EQ(out.Length(), NetWriteBuffer::kSize);
    EXPECT_THROW(out.WriteUInt8(1), std::out_of_range);
}

TEST(FieldCodec, SharedBuffersStartEmpty) {
    const auto writer = NetWriteBuffer::CacheBuff();
    writer->WriteInt32(1);
    EXPECT_EQ(NetWriteBuffer::CacheBuff(), writer);
    EXPECT_EQ(writer->Length(), 0);
    writer->buff = {1, 2};  // by a script
    EXPECT_NO_THROW(NetWriteBuffer::CacheBuff()->WriteInt32(1));

    const Bytes data = {1, 2};
    const auto reader = NetReadBuffer::CacheBuff();
    reader->Init(data, 0, 2);
    EXPECT_EQ(NetReadBuffer::CacheBuff(), reader);
    EXPECT_THROW(reader->ReadUInt8(), std::out_of_range);
}

TEST(FieldCodec, WritesCompleteValuesOrNothing) {
    Bytes array(5);
    VRN_NetUtils::WriteUInt32(array, 1, 0x04030201);
    EXPECT_EQ(array, Bytes({0, 1, 2, 3, 4}));
    EXPECT_THROW(VRN_NetUtils::WriteUInt32(array, 2, 0), std::out_of_range);
    EXPECT_THROW(VRN_NetUtils::WriteUInt16(array, -1, 0), std::out_of_range);
    EXPECT_THROW(VRN_NetUtils::CopyTo(array, 3, array, 0, 3), std::out_of_range);
    EXPECT_EQ(array, Bytes({0, 1, 2, 3, 4}));
    VRN_NetUtils::CopyTo(array, 3, array, 0, 2);
    EXPECT_EQ(array, Bytes({3, 4, 2, 3, 4}));
}

}  // namespace
