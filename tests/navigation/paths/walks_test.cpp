// Walks of the local player through a village: each ends where it should.
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "features/growth/tranform_mgr.h"
#include "kit/village.h"
#include "messages/scene.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "world/entity_mgr.h"
#include "world/things/collection_object.h"
#include "world/things/portal_object.h"

using engine::Vec3;

namespace {

struct Walks : Village {
    void SetUp() override {
        Village::SetUp();
        LuaMgr::DoString("ConfigData.ConstsConfig.NameToValue = {mountDistance = {val1 = 100}}");
        RoleData::Instance()->serverID = player->serverID;
    }
    float DistanceTo(Vec3 place) const { return VRN_IMoveBase::XZDistance(player->GetPosition(), place); }
};

TEST_F(Walks, ToAQuestEndBesideItsTargetOnEachSideOfAHouse) {
    for (const char target : {'e', 'w', 'n', 's', 'e'}) {
        SCOPED_TRACE(target);
        TaskMgr::Instance()->MoveToPos(At(target), 0);
        Step(12, 0.05);
        EXPECT_LT(DistanceTo(At(target)), 2.9f);
        EXPECT_EQ(player->curActorState(), AS_STAND);
    }
}

TEST_F(Walks, OfTheScriptsEndWithinTheirDistance) {
    std::vector<int> results;
    for (const char target : {'e', 'w', 'n', 's', '8', 'e'}) {
        CoreEntry::gAutoPathFindMgr()->AutoMoveToPos(
            At(target), 0, [&](int type, EventParameterPtr) { results.push_back(type); }, nullptr, 1.5f, false);
        Step(12, 0.05);
        EXPECT_LT(DistanceTo(At(target)), 1.5f) << target;
    }
    EXPECT_EQ(results, std::vector(6, 0));

    PlayerData::Instance()->RoleID = player->serverID;
    for (const int map : {0, MapMgr::Instance()->EnterMapId}) {  // 0: the current map
        const char target = map ? 'n' : 'w';
        EXPECT_TRUE(PlayerData::Instance()->MoveToPos(At(target), map, 0));
        Step(12, 0.05);
        EXPECT_LT(DistanceTo(At(target)), 1.5f) << target;
        EXPECT_EQ(PlayerData::Instance()->PathTarget, At(target)) << "scripts read it";
    }
    EXPECT_FALSE(PlayerData::Instance()->MoveToPos(At('s') + Vec3(0, 0, 1), 0, 0)) << "into a house";

    const Vec3 yard = At('s') + Vec3(0, 0, 3), place = player->GetPosition();  // in the middle of the house
    VRN_SceneDataMgr::Instance()->SceneGrid()->GetNodeByPosition(yard).canWalk = true;
    PlayerData::Instance()->MoveToPos(yard, 0, 0);
    Step(1);
    EXPECT_EQ(player->GetPosition(), place) << "no path leads there";
}

// The first leg of a path may lead away from its goal.
TEST_F(Walks, FaceWhereTheyLead) {
    for (const char target : {'e', 'w', '4', 's', 'n'}) {
        player->MoveToPos(At(target), true);
        while (player->AutoPathFind()) {
            const Vec3 from = player->GetPosition();
            Step();
            const Vec3 way = VRN_IMoveBase::XZProjector(player->GetPosition() - from);
            const bool isCorner = glm::length(way) < 0.07f;
            EXPECT_TRUE(isCorner || glm::dot(engine::Normalized(way), player->node()->forward()) > 0.8f) << target;
        }
    }
}

TEST_F(Walks, ToTheTreasureBossEndBesideItOrWhenAScriptStopsThem) {
    ShipFile("Data/MapData/6.xml", R"(<root><First><monster>
        <item id="7" wave_index="0" index="1" x="12" y="0" z="0.5"/></monster></First></root>)");
    Row("GetMapCfg", 6, "path = 'village', type = 1");
    MapMgr::Instance()->EnterMapId = 6;
    VRN_SceneDataMgr::Instance()->LoadSceneData();
    PlayerData::Instance()->RoleID = player->serverID;
    for (const bool stops : {true, false}) {
        player->SetPosition(Vec3(1, 0, 0.5f));
        LuaMgr::DoString("TreasureFuBenDataMgr.Instance:MoveToMonster(7)");
        Step(1);
        EXPECT_NEAR(player->GetPosition().x, 5, 0.3f);
        if (stops) LuaMgr::DoString("PlayerData.Instance:StopMove()");
        Step(3);
        EXPECT_EQ(player->curActorState(), AS_STAND);
        EXPECT_NEAR(player->GetPosition().x, stops ? 5 : 11, 0.5f);
    }
}

// Merchants may stand in the middle of a stall that is blocked as a whole.
TEST_F(Walks, ToAPlaceInsideAHouseEndAtItsWall) {
    const Vec3 inside = At('s') + Vec3(0, 0, 1);
    TaskMgr::Instance()->MoveToPos(inside, 0);
    Step(12, 0.05);
    EXPECT_LT(DistanceTo(inside), 3);
    player->SetPosition(At('w'));
    int result = -1;
    CoreEntry::gAutoPathFindMgr()->AutoMoveToPos(
        inside, 0, [&](int type, EventParameterPtr) { result = type; }, nullptr, 3, false);
    Step(12, 0.05);
    EXPECT_EQ(result, 0);
}

// Otherwise the player would ignore portals beside the old path.
TEST_F(Walks, AreForgottenWhenThePlayerSteers) {
    player->MoveToPos(At('e'), true);
    EXPECT_GT(player->GetRestPathPos().size(), 2);
    player->MoveToDir(engine::kRight);
    EXPECT_EQ(player->GetRestPathPos().size(), 1);
    EXPECT_FALSE(player->AutoPathFind());
    player->MoveToPos(At('e'), true);
    player->StopMove(true);
    EXPECT_TRUE(player->GetRestPathPos().empty());
}

// Beside a wall, the player slides along it, slowly and without twitching.
TEST_F(Walks, AlongAWallAreSteady) {
    constexpr int kWidth = 60;
    const auto enter = [&](int map, float slope) {  // in cells of half a metre
        std::vector<std::string> rows(30, std::string(kWidth, '.'));
        for (int z = 0; z < 30; ++z)
            for (int x = 0; x < kWidth; ++x)
                if (float(29 - z) > 25 - float(x) * slope) rows[std::size_t(z)][std::size_t(x)] = '#';
        const std::string name = engine::Format("wall{0}", map);
        ShipFile("Data/MapData/" + name + ".bytes", DrawnMap(rows, {}, 0.5f).grid);
        ShipFile(engine::Format("Data/MapData/{0}.xml", map), "<root/>");
        Row("GetMapCfg", map, engine::Format("path = '{0}', type = 1", name));
        MapMgr::Instance()->EnterMapId = map;
        VRN_SceneDataMgr::Instance()->LoadSceneData();
    };
    int turns = 0;
    const auto slide = [&](float speed, int degrees) {  // returns how far the player gets to the right
        PlayerData::Instance()->BaseAttr.SetSpeed(speed);
        player->StopMove(true);
        player->SetPosition(Vec3(10, 0, 8));
        const Vec3 direction = engine::FromEuler({0, float(degrees), 0}) * Vec3(0, 0, 1);
        float yaw = float(degrees);
        turns = 0;
        for (int frame = 0; frame < 150; ++frame) {
            player->MoveToDir(direction);
            Step(0.03, 0.03);
            const float now = player->node()->eulerAngles().y;
            turns += std::abs(std::remainder(now - std::exchange(yaw, now), 360.0f)) > 30;
        }
        return player->GetPosition().x - 10;
    };
    enter(4, 0);
    for (const int degrees : {0, 15, 30, 45, 60}) {
        const float way = slide(4, degrees);
        EXPECT_GT(way, 4) << degrees;
        EXPECT_LT(way, degrees == 0 ? 9 : 18);
        EXPECT_LE(turns, 4) << degrees;
    }
    slide(4, 0);
    const Vec3 atWall = player->GetPosition();
    for (int frames = 1; frames < 6; ++frames) {  // then a walk begins, which isn't slow
        player->SetPosition(atWall);
        for (int i = 0; i < frames; ++i) {
            player->MoveToDir({0, 0, 1});
            Step(0.03, 0.03);
        }
        const Vec3 from = player->GetPosition();
        player->MoveToPos({10, 0, 5}, true);
        Step(1, 0.05);
        EXPECT_NEAR(engine::Distance(from, player->GetPosition()), 4, 0.3f);
    }
    enter(5, 1 / 3.0f);
    for (const int degrees : {15, 30, 45}) EXPECT_GT(slide(8, degrees), 3) << degrees;
}

TEST_F(Walks, GoOnInAnotherShape) {
    CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds
    Row("GetChangeCfg", 9, engine::Format("model_id = {0}", int(AT_MONSTER)));
    const auto change = [&] {
        const auto begin = std::make_shared<MsgData_sChangeBegin>();
        begin->ID = player->serverID;
        begin->ChangeID = 9;
        CoreEntry::gMorphMgr()->OnChangeBegin(begin);
        EXPECT_NE(player, CoreEntry::gActorMgr()->MainPlayer.Get());
        player = CoreEntry::gActorMgr()->MainPlayer.Get();
    };
    player->MoveToPos(At('4'), true);
    Step(1, 0.05);
    change();
    EXPECT_EQ(player->m_resID, int(AT_MONSTER));
    EXPECT_EQ(player->curActorState(), AS_RUN);
    Step(12, 0.05);
    EXPECT_LT(DistanceTo(At('4')), 1.5f);
    CoreEntry::gMorphMgr()->DoMorphingFinish(player->serverID);

    // A player who runs to a plant still gathers it.
    Row("GetCollectCfg", 1, "distance = 2, cast_time = 5000");
    auto* herb = engine::NewObject("herb")->Add<VRN_CCollectionObject>();
    herb->m_ConfigID = 1;
    herb->node()->SetPosition(At('2'));
    const StateRequest gather = NewState(AS_RUN_TO_COLLECT);
    gather->EntityObj = herb;
    ASSERT_TRUE(player->RequestChangeState(gather));
    Step(0.5, 0.05);
    change();
    EXPECT_GT(DistanceTo(At('2')), 2);
    Step(4, 0.05);
    EXPECT_EQ(player->curActorState(), AS_COLLECT);
}

TEST_F(Walks, OverABridgeEndOnTheGround) {
    player->MoveToPos(At('5'), true);
    float highest = 0;
    for (int i = 0; i < 300; ++i) {
        Step(0.05, 0.05);
        const Vec3 at = player->GetPosition();
        EXPECT_EQ(at.y, CommonTools::GetTerrainHeight(at)) << at.x << ", " << at.z;
        highest = std::max(highest, at.y);
    }
    EXPECT_EQ(highest, 3);
    EXPECT_LT(DistanceTo(At('5')), 1.5f);
}

TEST_F(Walks, ToASelectedMonsterLeadAroundCorners) {
    Row("GetSkillTable", 1, "min_dis = 2, skillDisplayID = 1");
    player->m_SelectTargetObject = NewActor(AT_MONSTER, At('e'));
    int paths = 0;
    CoreEntry::gEventMgr()->AddListener(GE_AUTO_PATH_FIND_STATE,
                                        [&](GameEvent, EventArg) { paths += player->AutoPathFind(); });
    ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
    Step(2);
    EXPECT_LE(paths, 11);  // each is a message to the server
    Step(8);
    EXPECT_LT(DistanceTo(At('e')), 2.1f);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
}

// On the last leg, the way point at the gate is the nearest one again: a new path would lead back there.
TEST_F(Walks, ToASelectedMonsterDoNotTurnBackBesideAGate) {
    const std::string wall = "..##......", gate = "..........";
    const DrawnMap map({wall, "p.##..m...", wall, wall, wall, wall, wall, wall,  //
                        gate, gate, gate, "...1......", gate, gate, gate, gate},
                       {});
    ShipFile("Data/MapData/gate.bytes", map.grid);
    ShipFile("Data/MapData/3.xml", "<root><First>" + map.entities + "</First></root>");
    Row("GetMapCfg", 3, "path = 'gate', type = 1");
    MapMgr::Instance()->EnterMapId = 3;
    VRN_SceneDataMgr::Instance()->LoadSceneData();
    Row("GetSkillTable", 1, "min_dis = 2, skillDisplayID = 1");
    player->SetPosition(map.marks.at('p'));
    player->m_SelectTargetObject = NewActor(AT_MONSTER, map.marks.at('m'));
    ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
    Step(10, 0.05);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
}

TEST_F(Walks, ToAMonsterThatCannotBeReachedEnd) {
    Row("GetSkillTable", 1, "min_dis = 2, skillDisplayID = 1");
    player->m_SelectTargetObject = NewActor(AT_MONSTER, {7, 0, 5});  // inside the house
    ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
    Step(2);
    EXPECT_EQ(player->curActorState(), AS_STAND);
}

TEST_F(Walks, PassPortalsThatTheyDoNotLeadTo) {
    Row("GetPortalCfg", 1, "type = 1, trigger_dist = 2");
    std::vector<std::int64_t> used;
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT,
                                        [&](GameEvent, EventArg event) { used.push_back(event->longParameter); });
    for (const char place : {'n', '2'}) {
        auto* portal = engine::NewObject("portal")->Add<VRN_CPortalObject>();
        portal->node()->SetPosition(At(place));
        portal->Init(0, 1, place, "");
    }
    TaskMgr::Instance()->MoveToPos(At('2'), 0);
    Step(12, 0.05);
    EXPECT_EQ(used, std::vector<std::int64_t>{'2'});
    player->MoveToPos(At('1'), true);  // for example after a tap on the ground
    Step(3, 0.05);
    EXPECT_EQ(used, (std::vector<std::int64_t>{'2', 'n'}));

    // On the way to an enemy, auto-fight doesn't leave the map.
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    used.clear();
    for (const char place : {'1', 'n'}) {
        player->SetPosition(At(place));
        Step(0.5);
    }
    EXPECT_TRUE(used.empty());
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);

    // The target is so close behind a portal that the player stops within the portal's reach.
    used.clear();
    player->SetPosition(At('1'));
    Step(0.5);
    TaskMgr::Instance()->MoveToPos(At('n') + Vec3(3.5f, 0, 0), 0);
    Step(5, 0.05);
    EXPECT_LT(DistanceTo(At('n') + Vec3(3.5f, 0, 0)), 2.9f);
    EXPECT_TRUE(used.empty());
}

// The player may have arrived there, or the server may have refused to take him the first time.
TEST_F(Walks, ToAnotherMapMayBeginInsideTheirPortal) {
    Row("GetPortalCfg", 1, "type = 1, trigger_dist = 2, targetMap = 3");
    ShipFile("Data/MapData/2.xml",
             R"(<root><First><portal><p id="1" wave_index="0" index="1" x="1.5" y="0" z="5.5"/>
        </portal></First></root>)");
    auto* portal = engine::NewObject("portal")->Add<VRN_CPortalObject>();
    portal->node()->SetPosition(At('w'));
    portal->Init(0, 1, 7, "");
    CoreEntry::gEntityMgr()->AddPortal(portal);
    int used = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT, [&](GameEvent, EventArg) { ++used; });
    Step(2);
    EXPECT_EQ(used, 0);
    for (int journey = 1; journey <= 2; ++journey) {
        TaskMgr::Instance()->MoveToPos({5, 0, 5}, 3);
        Step(0.1);  // at once: a monster may be about to attack the player
        EXPECT_EQ(used, journey);
        Step(2);
        EXPECT_EQ(used, journey);
    }
}

TEST_F(Walks, ToAnotherMapEndBesideAPortalInAWall) {
    Row("GetPortalCfg", 1, "type = 1, trigger_dist = 2, targetMap = 3");
    const Vec3 gate = At('s') + Vec3(0, 0, 1);
    ShipFile(
        "Data/MapData/2.xml",
        engine::Format(
            R"(<root><First><portal><p id="1" wave_index="0" index="1" x="{0}" y="0" z="{1}"/></portal></First></root>)",
            gate.x, gate.z));
    auto* portal = engine::NewObject("portal")->Add<VRN_CPortalObject>();
    portal->node()->SetPosition(gate);
    portal->Init(0, 1, 7, "");
    int used = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT, [&](GameEvent, EventArg) { ++used; });
    TaskMgr::Instance()->MoveToPos({5, 0, 5}, 3);
    Step(6, 0.05);
    EXPECT_EQ(used, 1);
}

// After a lost connection the server sends all portals again. The request to use one may have been lost.
TEST_F(Walks, IntoAPortalGoOnWhenItAppearsAgain) {
    Row("GetPortalCfg", 1, "type = 1, trigger_dist = 2");
    int used = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CS_SEND_COLLECT, [&](GameEvent, EventArg) { ++used; });
    VRN_CPortalObject* portal = nullptr;
    const auto appear = [&] {
        portal = engine::NewObject("portal")->Add<VRN_CPortalObject>();
        portal->node()->SetPosition(At('w'));
        portal->Init(0, 1, 7, "");
        Step(1);
    };
    const auto disappear = [&] { portal->RecycleObj(); };
    player->SetPosition(At('w'));
    appear();
    EXPECT_EQ(used, 0);  // the player has arrived in it, and stays
    disappear();
    appear();
    EXPECT_EQ(used, 0);

    player->SetPosition(At('e'));
    Step(1);
    player->SetPosition(At('w'));
    Step(1);
    EXPECT_EQ(used, 1);
    disappear();
    appear();
    EXPECT_EQ(used, 2);

    player->SetPosition(At('e'));  // the player is called away, and the portal is out of sight
    disappear();
    player->SetPosition(At('w'));
    appear();
    EXPECT_EQ(used, 2);
}

TEST_F(Walks, IntoPortalsThatNeedAHigherLevelEndWithATip) {
    // These scripts insert the parameter into the text themselves.
    LuaMgr::DoString(R"(
        Common.ShowTips = function(text) tip = text end
        Common.GetDoc = function(id, param) return id .. ': level ' .. param end)");
    Row("GetPortalCfg", 1, "type = 1, trigger_dist = 2, limitLv = 20");
    auto* portal = engine::NewObject("portal")->Add<VRN_CPortalObject>();
    portal->node()->SetPosition(At('2'));
    portal->Init(0, 1, 7, "");
    TaskMgr::Instance()->MoveToPos(At('2'), 0);
    Step(12, 0.05);
    EXPECT_EQ(ScriptGlobals().GetOr<std::string>("tip"), "1304: level 20");
}

}  // namespace
