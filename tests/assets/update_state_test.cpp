#include "assets/update_state.h"

#include "kit/temp_folder.h"

namespace {
struct UpdateState : testing::Test {
    void TearDown() override { engine::ResetSingles(); }
    VRN_ABStateMgr& states = *VRN_ABStateMgr::Instance();
    VRN_ABSizeCalc& sizes = *VRN_ABSizeCalc::Instance();
};
PacketPtr Packet(int version, int level, int id, std::int64_t size = 0, std::vector<std::string> files = {}) {
    auto packet = std::make_shared<VRN_ABPacketData>(version, level, id);
    packet->PacketSize = size;
    packet->Files = std::move(files);
    return packet;
}
}  // namespace

TEST_F(UpdateState, NewestPacketOwnsAPackageFile) {
    // The packet list begins with the newest packet, but the comparison adds its packets in reverse order.
    for (auto& packet : {Packet(0, 1, 1, 0, {"a", "b"}), Packet(2, 1, 4, 0, {"a"}), Packet(2, 0, 1, 0, {"a"})})
        states.AddConfig(packet);
    EXPECT_EQ(states.GetABFileName("a"), "update-2-0-1.zip");
    EXPECT_EQ(states.GetABFileName("b"), "base-0-1-1.zip");
    EXPECT_EQ(states.GetABFileName("c"), "");
}

TEST_F(UpdateState, AddingAPacketAgainKeepsItsState) {
    states.AddConfig(Packet(0, 1, 1));
    states.SetState("base-0-1-1.zip", FileState::DOWNLOADED);
    states.AddConfig(Packet(0, 1, 1));
    EXPECT_EQ(states.GetState("base-0-1-1.zip"), FileState::DOWNLOADED);
    EXPECT_EQ(states.GetState("unknown"), FileState::NONE);
}

TEST_F(UpdateState, EachPacketCountsOnceInItsPhase) {
    for (int times = 0; times < 2; ++times)
        for (auto& packet : {Packet(0, 0, 1, 1000), Packet(0, 3, 1, 5000), Packet(1, 3, 1, 572864)})
            sizes.AddPacket(packet);
    EXPECT_TRUE(sizes.SetCurrentType(DownLoadType::FIRST_PHASE));
    EXPECT_EQ(sizes.TotalNum(), 2);
    EXPECT_EQ(sizes.TotalSize(), 573864);
    EXPECT_EQ(sizes.AllFileSize(), "0.55");
    auto list = sizes.GetCurrentList();
    ASSERT_EQ(list.size(), 2u);
    sizes.OnAssetDownLoad(*list[0]);
    EXPECT_EQ(sizes.TotalDownloadSize(), 1000);
    EXPECT_EQ(sizes.CurrentDownLoadFileSize(), "0.01");

    EXPECT_TRUE(sizes.SetCurrentType(DownLoadType::BACKGROUND_PHASE));
    EXPECT_EQ(sizes.TotalNum(), 1);
    EXPECT_EQ(sizes.TotalDownloadNum(), 0);
    EXPECT_FALSE(sizes.SetCurrentType(DownLoadType::FIRST_PHASE));
}

TEST_F(UpdateState, NamesAreAppendedToOneLine) {
    kit::TempFolder folder;
    EXPECT_TRUE(VRN_CSVTool::LoadCSVHashSet(folder / "list").empty());
    VRN_CSVTool::SaveCSV(folder / "list", "base-0-1-1.zip");
    VRN_CSVTool::SaveCSV(folder / "list", "update-2-0-3.zip");
    EXPECT_EQ(engine::ReadFile(folder / "list"), "base-0-1-1.zip,update-2-0-3.zip");
    EXPECT_EQ(VRN_CSVTool::LoadCSVHashSet(folder / "list").count("update-2-0-3.zip"), 1u);
    VRN_CSVTool::SaveCSV(folder / "pairs", "a", "1");
    VRN_CSVTool::SaveCSV(folder / "pairs", "b", "2=3");
    EXPECT_EQ(VRN_CSVTool::LoadCSVDict(folder / "pairs"),
              (std::map<std::string, std::string>{{"a", "1"}, {"b", "2=3"}}));
}
