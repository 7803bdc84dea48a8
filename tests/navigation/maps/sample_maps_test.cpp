#include "core/core_entry.h"
#include "kit/map_world.h"
#include "kit/project_file.h"
#include "script/gamedb/game_db_mgr.h"

namespace {

// The maps that the client ships: whoever moves a wall or a wolf learns here what is out of reach.
class SampleMaps : public MapWorld, public testing::WithParamInterface<int> {
protected:
    void TearDown() override {
        engine::Assets::SetFolder(Folder());  // the scripts end with those that began
        MapWorld::TearDown();
    }
};

TEST_P(SampleMaps, PlayersReachAllThatStandsThere) {
    engine::Assets::SetFolder(kit::ProjectFile("resources"));
    LuaMgr::DoString(engine::Format("maps[{0}] = {path = '{0}_grid'}", GetParam()));
    MapMgr::Instance()->EnterMapId = GetParam();
    data().LoadSceneData();
    ASSERT_TRUE(data().SceneGrid());
    CoreEntry::gGameDBMgr()->loadWayPoints(GetParam());
    const engine::Vec3 spawn = CoreEntry::gGameDBMgr()->GetSpawnPlayerPos()[0]->pos;
    EXPECT_FALSE(data().IsBlocked(spawn));

    int places = 0;
    for (const auto& set : *CoreEntry::gGameDBMgr()->GetEnityConfigInfo(GetParam()))
        for (const auto& entity : set->entityList) {
            const engine::Vec3 at = entity->position;
            EXPECT_FALSE(data().IsBlocked(at)) << at.x << ", " << at.z;
            EXPECT_TRUE(at == spawn || !VRN_WayPointPathFinder().FindPath(spawn, at).empty())
                << at.x << ", " << at.z;
            ++places;
        }
    EXPECT_GT(places, 1);
}
INSTANTIATE_TEST_SUITE_P(All, SampleMaps, testing::Values(1001, 1002, 1003, 1004));

}  // namespace
