/*
 * Checks when doors open, close or vanish, and which grid cells they block meanwhile. A test
 * writes rows of door and map settings, loads the scene data so that they take effect, then moves
 * the player or fires events and lets time pass with Step. The outcome is read from the door's
 * state, from single points of the grid and from the place that the player reaches.
 */
#include "actor/player_data.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/map_actors.h"
#include "navigation/movers/move_base.h"
#include "world/things/door_object.h"

using engine::Vec3;

namespace {

struct Doors : MapActors {
    // Loads the map again, with a door at (5, 8) whose half size is 4 x 0.5.
    CDoorObject& Load(const std::string& fields) {
        // The test's fields come last, so that a size given there replaces the default: a door
        // with size_y = 2 is expected to block cells up to 2 metres from its middle line.
        Row("GetDoorCfg", 1, "pos_x = 5, pos_y = 8, size_x = 4, size_y = 0.5, action_type = 1, " + fields);
        Row("GetMapCfg", 1, "path = 'grid', type = 1, doors = '1'");
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        return *DoorObjectMgr::Instance()->GetDoor(1);
    }
    static void Set(DoorState state) {
        Fire(GE_DOOR_TRIGGER_STATE, [&](EventParameter& p) {
            p.intParameter = 1;
            p.intParameter1 = int(state);
        });
    }
    static bool IsBlocked(Vec3 at) { return VRN_SceneDataMgr::Instance()->IsBlocked(at); }
    // The direction is given again before each step, like a stick that is held, about 50 times for
    // each second. StopMove ends the walk, so that later steps don't carry it on.
    void Steer(Vec3 direction, double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.02) {
            player->MoveToDir(direction);
            Step();
        }
        player->StopMove(true);
    }
};

TEST_F(Doors, BlockAllCellsThatTheyTouch) {
    ShipFile("Effect/bars.sceneobject", R"({"tag": "bars"})");
    for (const auto& [angle, depth] :
         {std::pair(0, 0.5f), {15, 0.5f}, {45, 0.5f}, {75, 0.5f}, {90, 0.5f}, {200, 0.5f}, {0, 2}, {45, 2}}) {
        SCOPED_TRACE(engine::Format("{0} {1}", angle, depth));
        const CDoorObject& door = Load(engine::Format(
            "effect = 'Effect/bars', angle = {0}, size_y = {1}, scale_x = 2, scale_y = 3, scale_z = 4", angle,
            depth));
        EXPECT_EQ(door.node()->localScale(), Vec3(2, 3, 4));
        for (const auto state : {DoorState::Close, DoorState::Open, DoorState::Close}) {
            Set(state);
            const auto bars = engine::FindAllTagged("bars");
            EXPECT_EQ(bars.size(), state == DoorState::Close ? 1u : 0u);
            for (const auto& effect : bars) EXPECT_NEAR(effect->node()->eulerAngles().y, angle, 0.1f);
            // Steps of an eighth have no rounding error, so the edges are sampled too: 65 points
            // from -4 to 4. Each point turns about (5, 8) together with the door.
            for (float x = -4; x <= 4; x += 0.125f)
                for (float z = -depth; z <= depth; z += 0.125f) {
                    const Vec3 at = Vec3(5, 0, 8) + engine::FromEuler({0, float(angle), 0}) * Vec3(x, 0, z);
                    ASSERT_EQ(IsBlocked(at), state == DoorState::Close) << at.x << " " << at.z;
                }
            // A cell that is its own diagonal away from the door doesn't touch it.
            for (float x = -4; x <= 4; x += 0.125f) {
                const Vec3 at =
                    Vec3(5, 0, 8) + engine::FromEuler({0, float(angle), 0}) * Vec3(x, 0, depth + 1.42f);
                // Points from x 10 on are left out, as other things may block them. The deep door
                // at 45 degrees can get there: 5 + (4 + 2 + 1.42) * 0.707 is about 10.2.
                ASSERT_FALSE(IsBlocked(at) && at.x < 10) << at.x << " " << at.z;
            }
        }
    }
}

TEST_F(Doors, OpenForPlayersWhoWalkAgainstThem) {
    for (const int angle : {0, 45}) {
        SCOPED_TRACE(angle);
        const CDoorObject& door = Load(engine::Format("trigger_type = 1, angle = {0}", angle));
        player->SetPosition({3.5f, 0, 2.5f});
        Step(0.4);
        EXPECT_EQ(door.State(), DoorState::Close);
        Steer({0, 0, 1}, 3);
        EXPECT_EQ(door.State(), DoorState::Open) << "it stays open while the player walks through";
        EXPECT_GT(player->GetPosition().z, 12);
    }
}

TEST_F(Doors, OpenBeforeAFastRiderRunsIntoThem) {
    // At a speed of 15, 0.7 seconds lead 10.5 metres, from z 2.5 to 13, so a halt of a tenth of a
    // second at the door would already miss the 12. The waits shift the run against the door's own
    // updates, so that the result doesn't hang on lucky timing.
    PlayerData::Instance()->BaseAttr.SetSpeed(15);
    for (const double wait : {0.1, 0.2, 0.3}) {
        Load("trigger_type = 1");
        player->SetPosition({3.5f, 0, 2.5f});
        Step(wait);
        Steer({0, 0, 1}, 0.7);
        EXPECT_GT(player->GetPosition().z, 12) << wait;
    }
}

// With a half width of 6 the door reaches from x -1 to 11 and leaves no way round, so MoveToPos
// succeeds just when the door counts as passable. Type 1 does so from the start, types 2 and 3
// after the condition "key".
TEST_F(Doors, OpenOnTheWayOfAnOrderedWalk) {
    const Vec3 start(3.5f, 0, 2.5f), goal(3.5f, 0, 14.5f);
    const auto condition = [] { Fire(GE_DOOR_CONDITION, [](EventParameter& p) { p.stringParameter = "key"; }); };
    for (const int trigger : {1, 2, 3}) {
        SCOPED_TRACE(trigger);
        Load(engine::Format("size_x = 6, trigger_type = {0}, trigger_param = 'key'", trigger));
        player->SetPosition(start);
        EXPECT_EQ(player->MoveToPos(goal, true), trigger == 1);
        EXPECT_TRUE(IsBlocked({5, 0, 8}));
        if (trigger != 1) condition();
        // The condition opens type 2 at once. Type 3 still blocks its cells and opens later, when
        // the player comes.
        EXPECT_EQ(IsBlocked({5, 0, 8}), trigger != 2);
        EXPECT_TRUE(player->MoveToPos(goal, true));
        Step(4, 0.05);
        EXPECT_LT(engine::Distance(player->GetPosition(), goal), 1);
        EXPECT_FALSE(IsBlocked({5, 0, 8}));
    }
}

// The way around the door is longer. A second door at the same place doesn't open for players.
TEST_F(Doors, OpenWhereTheWayThroughThemIsShorter) {
    // The two points lead around the wall at z 18.5. From (5.5, 5.5) to (15, 5) it is about 9.5
    // metres straight through the door, but about 29.5 over the points.
    ShipFile("Data/MapData/2.xml", R"(<root><First><point>
        <p id="0" wave_index="0" index="1" x="9.5" y="0" z="18.5" pointRalations="2"/>
        <p id="0" wave_index="0" index="2" x="11.5" y="0" z="18.5" pointRalations="1"/></point></First></root>)");
    MapMgr::Instance()->EnterMapId = 2;
    const char* door = "pos_x = 10.5, pos_y = 5.5, size_x = 0.4, size_y = 2, action_type = 1, trigger_type = ";
    for (const int id : {1, 2}) Row("GetDoorCfg", id, door + std::to_string(id));
    for (const std::string doors : {"1", "1#2", "2#1"}) {
        SCOPED_TRACE(doors);
        Row("GetMapCfg", 2, engine::Format("path = 'grid', type = 1, doors = '{0}'", doors));
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        player->SetPosition({5.5f, 0, 5.5f});
        EXPECT_TRUE(player->MoveToPos({15, 0, 5}, true));
        // One point left is the goal itself, straight through the door. Three are both way points
        // and the goal, because door 2 would stay shut. The order of the doors in the map's list
        // must not matter.
        EXPECT_EQ(player->m_move->GetRestPath().size(), doors == "1" ? 1u : 3u);
        EXPECT_TRUE(IsBlocked({10.5f, 0, 5.5f}));
    }
}

TEST_F(Doors, ReactToPlayersWithinTwoCells) {
    for (const float cell : {1.0f, 0.5f}) {
        ShipFile("Data/MapData/grid.bytes",
                 GridFile(20, 20, cell, std::string(std::size_t(400 / cell / cell), '\0')));
        const CDoorObject& door = Load("trigger_type = 1");
        for (const bool isNear : {false, true}) {
            // The distance counts from the door's edge at 8.5: with cells of 1 metre, z 10.4 opens
            // it and 10.6 doesn't. The far place must come first, because a door that has opened
            // stays open when the player leaves.
            player->SetPosition({5, 0, 8.5f + cell * (isNear ? 1.9f : 2.1f)});
            Step(0.4);
            EXPECT_EQ(door.State() == DoorState::Open, isNear) << cell;
        }
    }
}

// An open door closes when the player enters it again.
TEST_F(Doors, ReactToEachVisit) {
    const CDoorObject& door = Load("trigger_type = 1");
    // Each pair is a place along z and whether the door is open there. The visit from 6.2 to 9.9
    // opens it, and it is still open at 13. The next visit finds it open, so it closes at 8, when
    // the player enters, and stays closed until he has left for 13 and returns to 9.8.
    const std::pair<float, bool> visits[] = {{3, false},   {6.2f, true}, {8, true},  {9.9f, true}, {13, true},
                                             {8.9f, true}, {8, false},   {9, false}, {13, false},  {9.8f, true}};
    for (const auto& [z, isOpen] : visits) {
        player->SetPosition({5, 0, z});
        Step(0.4);
        EXPECT_EQ(door.State() == DoorState::Open, isOpen) << z;
    }
    // Makes a new visit that finds the door open and doesn't enter it, so the door is still open
    // when the script closes it.
    for (const float z : {13.0f, 9.8f}) {
        player->SetPosition({5, 0, z});
        Step(0.4);
    }
    Set(DoorState::Close);  // a script closes it while the player stands beside it
    for (const auto& [z, isOpen] : {std::pair(9.8f, false), {13, false}, {9.8f, true}}) {
        player->SetPosition({5, 0, z});
        Step(0.4);
        EXPECT_EQ(door.State() == DoorState::Open, isOpen) << z;
    }
}

// The player stands 1.5 metres behind the door, where arriving would open a closed one. So each
// part opens the door, puts the player there and then closes it, which leaves a closed door beside
// a player who hasn't just come.
TEST_F(Doors, ThatHaveClosedBesideThePlayerOpenWhenItWalksAgainstThem) {
    const CDoorObject& door = Load("trigger_type = 1, size_x = 6");
    const Fighter* wolf = NewActor(AT_MONSTER, {5, 0, 4});
    const Vec3 beside(8, 0, 10);
    for (const Vec3& direction : {Vec3(0, 0, 1), Vec3(-1, 0, 0), Vec3(0, 0, -1)}) {
        SCOPED_TRACE(engine::Format("{0} {1}", direction.x, direction.z));
        Set(DoorState::Open);
        player->SetPosition(beside);
        Set(DoorState::Close);
        EXPECT_TRUE(player->CanReach(*wolf)) << "a question, which opens nothing";
        Step(0.4);
        EXPECT_EQ(door.State(), DoorState::Close);
        const bool isAgainst = direction.z < 0;
        Steer(direction, 0.4);
        EXPECT_EQ(door.State() == DoorState::Open, isAgainst);

        Set(DoorState::Open);
        player->SetPosition(beside);
        Set(DoorState::Close);
        // 7.4 metres against the door lead to z 2.6, on its other side. The goals at 4.6 metres,
        // (8, 14.6) and (3.4, 10), lie on the player's own side.
        EXPECT_TRUE(player->MoveToPos(beside + direction * (isAgainst ? 7.4f : 4.6f), true));
        Step(0.4);
        EXPECT_EQ(door.State() == DoorState::Open, isAgainst) << "on an ordered walk";
        player->StopMove(true);
    }
}

// Every second time, the open door closes as the player enters it, or beside the player.
TEST_F(Doors, LetThePlayerThroughOnEachOrderedWalk) {
    for (const char* depth : {"0.5", "0.8", "1"}) {
        SCOPED_TRACE(depth);
        Load(engine::Format("trigger_type = 1, size_x = 6, size_y = {0}", depth));
        // The place beside the door is 2, 1.7 or 1.5 metres behind its edge, about the distance at
        // which doors notice players. So a walk back can begin during the same visit, in front of
        // a door that has closed meanwhile.
        const Vec3 start(3.5f, 0, 2.5f), beside(3.5f, 0, 10.5f);
        player->SetPosition(start);
        for (const Vec3& goal : {beside, start, beside, start, beside, start}) {
            EXPECT_TRUE(player->MoveToPos(goal, true));
            Step(3, 0.05);
            EXPECT_LT(engine::Distance(player->GetPosition(), goal), 1);
        }
    }
}

TEST_F(Doors, FollowTheirOwnOrders) {
    ShipFile("Effect/bars.sceneobject", R"({"tag": "bars"})");
    const auto door = [&](int id, const char* fields) {
        Row("GetDoorCfg", id,
            engine::Format("pos_x = 5, pos_y = {0}, size_x = 5, size_y = 0.4, trigger_param = 'key', "
                           "effect = 'Effect/bars', ",
                           id * 4) +
                fields);
    };
    // Doors 1 to 4 lie at z 4, 8, 12 and 16. With action_type 0 a door is destroyed once it has
    // been triggered, with 1 it stays and can change again. Door 4 starts open because of its
    // init_type.
    door(1, "trigger_type = 1, action_type = 0");
    door(2, "trigger_type = 2, action_type = 1");
    door(3, "trigger_type = 3, action_type = 0");
    door(4, "trigger_type = 2, action_type = 0, init_type = 1");
    Row("GetMapCfg", 1, "path = 'grid', type = 1, doors = '1#2#3#4'");
    VRN_SceneDataMgr::Instance()->LoadSceneData();
    // Writes two signs for each door: c for closed, o for open or - for destroyed, then # if the
    // cell at its centre is blocked. The number of effects must match the closed doors.
    const auto doors = [] {
        std::string text;
        for (int id = 1; id <= 4; ++id) {
            const CDoorObject* known = DoorObjectMgr::Instance()->GetDoor(id);
            text += !known ? '-' : known->State() == DoorState::Open ? 'o' : 'c';
            text += IsBlocked({5, 0, float(id) * 4}) ? '#' : ' ';
        }
        EXPECT_EQ(int(engine::FindAllTagged("bars").size()), std::ranges::count(text, 'c')) << text;
        return text;
    };
    EXPECT_EQ(doors(), "c#c#c#o ");
    Steer({0, 0, 1}, 1);
    EXPECT_EQ(doors(), "- c#c#o ");
    // A foreign condition changes nothing. With "key", door 2 opens, door 3 stays closed until the
    // player comes, and door 4, which was open, closes and is destroyed, so its cells stay
    // blocked. A second "key" doesn't turn door 2 back.
    for (const auto& [condition, after] :
         {std::pair("another", "- c#c#o "), {"key", "- o c#-#"}, {"key", "- o c#-#"}}) {
        Fire(GE_DOOR_CONDITION, [&](EventParameter& p) { p.stringParameter = condition; });
        EXPECT_EQ(doors(), after) << condition;
    }
    Steer({0, 0, 1}, 1.5);
    EXPECT_EQ(doors(), "- o - -#");
    for (const char* after : {"- c#- -#", "- o - -#"}) {
        Fire(GE_DOOR_TRIGGER_CHANGE, 2);
        EXPECT_EQ(doors(), after);
    }
    Steer({0, 0, -1}, 2.5);
    EXPECT_EQ(doors(), "- o - -#") << "destroyed doors don't close when the player returns";
}

// Door 1 covers z 7.5 to 8.5 and door 2 covers 8.5 to 9.5. Opening door 1 frees the row of cells
// from 7 to 8, while the row from 8 to 9 is still held by door 2.
TEST_F(Doors, StayClosedWhereAnotherOneOpensBesideThem) {
    Row("GetDoorCfg", 2, "pos_x = 5, pos_y = 9, size_x = 4, size_y = 0.5, action_type = 1");
    Load("trigger_type = 2");
    Row("GetMapCfg", 1, "path = 'grid', type = 1, doors = '1#2'");
    VRN_SceneDataMgr::Instance()->LoadSceneData();
    Set(DoorState::Open);
    EXPECT_FALSE(IsBlocked({5, 0, 7.6f}));
    EXPECT_TRUE(IsBlocked({5, 0, 8.6f})) << "both doors touch this cell";
}

TEST_F(Doors, LetThePlayerOutWhenTheyCloseOnHim) {
    // With trigger_type 2 the door doesn't open for the player, so he has to find his way out of
    // blocked cells.
    Load("init_type = 1, trigger_type = 2, angle = 20");
    const Vec3 inside(5.1f, 0, 8.1f);
    for (const Vec3& goal : {Vec3(3.5f, 0, 3.5f), Vec3(3.5f, 0, 14.5f)}) {
        const auto trap = [&] {
            Set(DoorState::Open);
            player->SetPosition(inside);
            Set(DoorState::Close);
            ASSERT_TRUE(IsBlocked(player->GetPosition()));
        };
        trap();
        EXPECT_TRUE(player->MoveToPos(goal, true));
        Step(3);
        EXPECT_LT(engine::Distance(player->GetPosition(), goal), 1.5f);

        trap();
        const float side = goal.z < inside.z ? -1 : 1;
        Steer({0, 0, side}, 1.5);
        EXPECT_GT((player->GetPosition().z - inside.z) * side, 4);
    }
}

TEST_F(Doors, AreNotWalkedThroughWhenTheyCloseAhead) {
    ShipFile("Data/MapData/2.xml", R"(<root><First><point>
        <p id="0" wave_index="0" index="1" x="9.5" y="0" z="5.5" pointRalations="2"/>
        <p id="0" wave_index="0" index="2" x="9.5" y="0" z="12.5" pointRalations="1"/></point></First></root>)");
    Row("GetMapCfg", 2, "path = 'grid', type = 1, doors = '1'");
    MapMgr::Instance()->EnterMapId = 2;
    // With a half width of 3 the door ends at x 8, and the way points at x 9.5 lead past it. With
    // 6 it reaches x 11 and closes the whole passage, so the player has to stop before it.
    for (const bool hasGap : {false, true}) {
        SCOPED_TRACE(hasGap);
        Load(engine::Format("init_type = 1, trigger_type = 2, size_x = {0}", hasGap ? 3 : 6));
        const Vec3 goal(5.5f, 0, 14.5f);
        player->SetPosition({5.5f, 0, 1.5f});
        ASSERT_TRUE(player->MoveToPos(goal, true));
        Step(0.5);
        Set(DoorState::Close);
        for (int i = 0; i < 60; ++i) {
            Step(0.1);
            ASSERT_FALSE(IsBlocked(player->GetPosition()));
        }
        EXPECT_EQ(player->curActorState(), AS_STAND);
        EXPECT_EQ(engine::Distance(player->GetPosition(), goal) < 1.5f, hasGap);
    }
}

}  // namespace
