// Made-up players. The client places them and lets them walk around, so that a map looks busy.
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/kinds/robot_behavior.h"
#include "actor/kinds/robot_player.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/village.h"

namespace {

using engine::Vec3;

// Checks the made-up players that appear once a map has loaded. The fixture ships a small map 3
// with NPCs, plus the models and Lua rows that robots are built from. Each test then sets its own
// map data, fires GE_AFTER_LOADSCENE and reads the robots back from the actor manager. Map data
// must be in place before the event, since the robots are placed in response to it.
class Robots : public Village {
protected:
    void SetUp() override {
        Village::SetUp();
        ShipNpcs({{16, 0, 5}, {4, 0, 9}, {19, 0, 9}});
        for (const char* model : {"Model/hero/hero_pvp", "Model/part"})
            ShipFile(std::string(model) + ".sceneobject", engine::Format(R"({"template": "{0}"})", kModel));
        // Rows 0 to 2 match the robot count of 3, and their names differ (Yun0, Yun1, Yun2), which
        // the test for duplicates relies on.
        LuaMgr::DoString(R"(
            ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1
            for id = 101, 103 do Rows.GetModel[id] = {skl = 'Model/part'} end
            Rows.GetNewWingCfg[1001] = {modelID = 102}
            Rows.GetCommonCfg.t_spirit = {{model = 103}}
            ConfigData.PlayerInfoConfig.GetRobotCount = function() return 3 end
            for i = 0, 2 do
                Rows.GetRobotCfg[i] = {name = 'Yun' .. i, job = 1, modelID = '1#1', weaponID = '101', wingID = '1', magicID = '1'}
            end)");
        MapMgr::Instance()->EnterMapId = 3;
    }
    // Builds the complete NPC file of map 3, the map that SetUp enters. Only x and z are taken
    // from each place; y is written as 0.
    void ShipNpcs(const std::vector<Vec3>& places) {
        std::string npcs;
        for (const Vec3& place : places)
            npcs += engine::Format(R"(<item id="1" wave_index="0" index="1" x="{0}" y="0" z="{1}"/>)", place.x,
                                   place.z);
        ShipFile("Data/MapData/3.xml", "<root><First><npc>" + npcs + "</npc></First></root>");
    }
};

TEST_F(Robots, AppearBesideWallsAndNotInThem) {
    const Vec3 counter = At('e') - Vec3(1, 0, 0);
    ShipNpcs({At('n'), counter, At('s')});
    // The robots of all ten loads are counted together, so an average of two per load reaches the
    // 20 below.
    for (int map = 0; map < 10; ++map) Fire(GE_AFTER_LOADSCENE);
    const auto robots = CoreEntry::gActorMgr()->GetAllRobotActors();
    EXPECT_GE(robots.size(), 20u);
    for (const auto& robot : robots)
        EXPECT_FALSE(VRN_SceneDataMgr::Instance()->IsBlocked(robot->GetPosition())) << robot->GetPosition().x;
}

TEST_F(Robots, LookLikePlayersAndWalkAround) {
    Row("GetMapCfg", 3, "limitLv = 20, upperLv = 22");
    Fire(GE_AFTER_LOADSCENE);
    const auto robots = CoreEntry::gActorMgr()->GetAllRobotActors();
    // Stops the test here if robots are lacking: the loops would pass on an empty list, and
    // robots[0] is used at the end.
    ASSERT_GE(robots.size(), 2u);
    std::vector<Vec3> places;
    std::set<std::string> names;
    for (const auto& robot : robots) {
        places.push_back(robot->GetPosition());
        EXPECT_TRUE(robot->mRightWeapon && robot->mWing && robot->mFaBao);
        const auto isNear = [&](Vec3 npc) {
            const Vec3 away = robot->GetPosition() - npc;
            // The larger of the two offsets counts, so the area is a square: (18, 0, 7) is 2 away
            // from (16, 0, 5) and passes, though the straight line is about 2.8.
            return std::max(std::abs(away.x), std::abs(away.z)) <= 2;
        };
        EXPECT_TRUE(isNear({16, 0, 5}) || isNear({4, 0, 9}) || isNear({19, 0, 9}));
        EXPECT_EQ(robot->m_ActorType, AT_ROBOT);
        EXPECT_EQ(robot->m_BaseAttr->Prof(), 1);
        EXPECT_EQ(robot->curHp(), robot->maxHp());
        names.insert(robot->m_BaseAttr->Name);
        // 21 give or take 1 is the range 20 to 22 set for map 3 above.
        EXPECT_NEAR(robot->m_BaseAttr->Level(), 21, 1) << "players of other levels can't enter the map";
    }
    EXPECT_EQ(names.size(), robots.size()) << "none appears twice";
    std::set<std::size_t> walked;
    // Ends early once each robot has been far enough from its start. The set keeps an index after
    // the robot turns back, so they needn't all be away at the same time.
    for (int second = 0; second < 120 && walked.size() < robots.size(); ++second) {
        Step(1);
        for (std::size_t i = 0; i < robots.size(); ++i) {
            const Vec3 at = robots[i]->GetPosition();
            EXPECT_NEAR(at.y, CommonTools::GetTerrainHeight(at), 0.1);
            if (VRN_BaseTool::GetDistanceInXZ(at, places[i]) > 5) walked.insert(i);
        }
    }
    EXPECT_EQ(walked.size(), robots.size());
    // Holds the model by its own reference, so that it can still be examined after the robot has
    // been recycled.
    const engine::Ref<engine::SceneObject> model = robots[0]->object();
    robots[0]->RecycleObj();
    EXPECT_FALSE(model->Get<VRN_RobotBehavior>()) << "the next actor with this model would walk around, too";
}

}  // namespace
