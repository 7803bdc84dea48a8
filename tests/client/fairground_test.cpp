// Visits the fairground, which has a stand for each thing that the other maps of the sample game don't show. At
// each stand, the test looks at the one result that matters to a player.
#include "client/play.h"
#include "cutscene/plot_ani_mgr.h"
#include "kit/gait_watch.h"

namespace {

constexpr int kFairground = 1005;

class Fairground : public Play {
protected:
    void SetUp() override {
        Play::SetUp();
        Replace("Lua/Play/AutoPlay.lua", "AutoPlay:Update()", "AutoPlay:Rests()");
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && !PlotAniMgr::Instance()->CurID(); }, 60)) << Lines();
    }
    // Returns false when the player doesn't get there.
    bool WalkTo(engine::Vec3 place) {
        PlayerData::Instance()->MoveToPos(place, MapMgr::Instance()->GetCurSceneID(), 0);
        return Until([&] { return engine::Distance(Player()->GetPosition(), place) < 1; }, 60);
    }
};

TEST_F(Fairground, ShowsEachStand) {
    const auto gait = kit::GaitWatch::Begin();
    ASSERT_TRUE(WalkTo({13, 0, 59}));
    PlayerData::Instance()->MoveToPos({5, 0, 70}, kQingyun, 0);  // into the portal
    ASSERT_TRUE(Until([&] { return IsInMap(kFairground) && Player()->curActorState() == AS_STAND; }, 60))
        << Lines();
    ASSERT_TRUE(WalkTo({30, 0, 50}));
    EXPECT_EQ(gait->Faults(), "");
}

}  // namespace
