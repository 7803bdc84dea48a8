#include "assets/packet_list.h"

#include "engine/services/files.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "kit/temp_folder.h"

namespace {

PacketPtr Packet(int version, int level, int id, std::vector<std::string> files = {}) {
    auto packet = std::make_shared<VRN_ABPacketData>(version, level, id);
    packet->Files = std::move(files);
    packet->PacketSize = 5'000'000'000 + id;
    return packet;
}

std::string Describe(const std::vector<PacketPtr>& packets) {
    std::string text;
    for (const auto& p : packets) {
        text +=
            engine::Format("{0} {1} {2} {3} {4}", p->PacketName, p->Version, p->Level, p->PacketId, p->PacketSize);
        for (const auto& file : p->Files) text += "," + file;
        text += "\n";
    }
    return text;
}

}  // namespace

TEST(PacketList, BothFileFormatsKeepEverythingInOrder) {
    kit::TempFolder folder;
    VRN_ABPacket written(folder.Path());
    written.UpdatePacketData(
        {Packet(0, 1, 1, {"a/b", "a/\xE4\xBD\xA0"}), Packet(2, 0, 5), Packet(3, 1, 1), Packet(3, 0, 9)});
    written.SaveDataToBytes();
    written.SaveDataToText();

    const std::string expected =
        "update-3-0-9.zip 3 0 9 5000000009\nupdate-3-1-1.zip 3 1 1 5000000001\n"
        "update-2-0-5.zip 2 0 5 5000000005\nbase-0-1-1.zip 0 1 1 5000000001,a/b,a/\xE4\xBD\xA0\n";
    VRN_ABPacket read(folder.Path());
    read.LoadDataFromBytes();
    EXPECT_EQ(Describe(read.GetPacketData()), expected);
    read.LoadDataFromText();
    EXPECT_EQ(Describe(read.GetPacketData()), expected);
}

TEST(PacketList, FileFormatsAreExact) {
    kit::TempFolder folder;
    VRN_ABPacket list(folder.Path());
    list.SaveDataToBytes();
    EXPECT_EQ(engine::ReadFile(list.BytesFilePath()), std::string(4, '\0'));

    auto packet = Packet(1, 0, 2, {"a/x", "a/y"});
    packet->PacketSize = 1024;
    list.UpdatePacketData({packet});
    list.SaveDataToText();
    EXPECT_EQ(engine::ReadFile(list.TextFilePath()),
              "Version:1;Level:0;PacketId:2;PacketSize:1024;Files:a/x,a/y;\n");
    list.SaveDataToBytes();
    const char expected[] =
        "\1\0\0\0"
        "\1\0\0\0"
        "\0\0\0\0"
        "\2\0\0\0"
        "\0\4\0\0\0\0\0\0"
        "\2\0\0\0"
        "\3\0a/x"
        "\3\0a/y";
    EXPECT_EQ(engine::ReadFile(list.BytesFilePath()), std::string(expected, sizeof expected - 1));
}

TEST(PacketList, DamagedFilesThrowAndNeverAllocateByTheirCounts) {
    kit::TempFolder folder;
    VRN_ABPacket list(folder.Path());
    list.UpdatePacketData({Packet(0, 0, 1, {"a"})});
    list.SaveDataToBytes();
    const std::string whole = *engine::ReadFile(list.BytesFilePath());
    for (std::size_t length = 0; length < whole.size(); ++length) {
        engine::WriteFileAtomically(list.BytesFilePath(), std::string_view(whole).substr(0, length));
        EXPECT_ANY_THROW(list.LoadDataFromBytes()) << length;
    }
    for (const char* count : {"\xFF\xFF\xFF\x7F", "\xFF\xFF\xFF\xFF"}) {
        engine::WriteFileAtomically(list.BytesFilePath(), std::string(count) + whole.substr(4));
        EXPECT_ANY_THROW(list.LoadDataFromBytes());
    }
}

TEST(PacketList, RepeatedPacketsAndFilesAreDroppedAndLogged) {
    engine::ResetLogCounts();
    VRN_ABPacket list("unused");
    auto packet = Packet(0, 1, 1);
    packet->AddFile("a");
    packet->AddFile("a");
    list.AppendPacketData(packet);
    list.AppendPacketData(Packet(0, 1, 1));
    EXPECT_EQ(list.GetPacketData().size(), 1u);
    EXPECT_EQ(packet->FileCount(), 1);
    EXPECT_EQ(engine::LogCount(engine::LogKind::Error), 2);
    engine::ResetLogCounts();
}
