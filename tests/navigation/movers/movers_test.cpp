// The movers of actors, and the moves that are reported to the server.
#include "activities/quests/task_mgr.h"
#include "actor/base_attr.h"
#include "actor/role_data.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/physics/capsule_mover.h"
#include "engine/physics/nav_agent.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/growth/ride_data.h"
#include "handlers/net_logic_game.h"
#include "kit/map_actors.h"
#include "kit/wait.h"
#include "messages/appearance.h"
#include "messages/scene.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/movers/main_player_move.h"
#include "navigation/movers/map_move.h"
#include "navigation/movers/monster_move.h"
#include "navigation/movers/move_animation.h"
#include "navigation/movers/player_auto_move.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "navigation/paths/path_walk.h"
#include "net/manager.h"
#include "sample_servers/game_server.h"
#include "view/controls/game_pad_mgr.h"
#include "world/move_msg_hub.h"

using engine::Vec3;

namespace {

// Connects the player to a server that records all requests.
class Movers : public MapActors {
protected:
    void SetUp() override {
        MapActors::SetUp();
        LuaMgr::DoString("Net = {OnRegisterMsgType = function() end, OnDispatchMsg = function() end}");
        CoreEntry::netMgr()->connect(NetMgr::game, "127.0.0.1", server.Port());
        engine::Clock::SetScale(0);  // the game's time stands still, or the connection could time out
        ASSERT_TRUE(kit::WaitFor([&] {
            Step(0.1, 0.1);
            return CoreEntry::netMgr()->IsNetConnectted() && server.Connections() > 0;
        }));
        engine::Clock::SetScale(1);
        Step(0.1, 0.1);  // the threads start
        Sent();
    }

    // Returns the moves that the server has received since the last call.
    std::string Sent() {
        using Last = MsgData_cQueryMonsterByPosition;
        NetLogicGame::Instance()->SendQueryMonsterByPosition(0, 0);
        const int last = ++looks;
        EXPECT_TRUE(kit::WaitFor([&] { return server.Count(Last::kId) >= last; }));
        std::string moves;
        const auto requests = server.Requests();
        for (; seen < requests.size(); ++seen) {
            const sample::GameRequest& request = requests[seen];
            if (request.cmd == MsgData_cMoveTo::kId) {
                const auto m = sample::Unpack<MsgData_cMoveTo>(request.body);
                moves += engine::Format("{0},{1}>{2},{3} ", m.SrcX, m.SrcY, m.DestX, m.DestY);
            } else if (request.cmd == MsgData_cMoveStop::kId) {
                const auto m = sample::Unpack<MsgData_cMoveStop>(request.body);
                moves += engine::Format("stop {0},{1} ", m.StopX, m.StopY);
            }
        }
        return moves;
    }
    void Correct(engine::Vec2 place) {
        MsgData_sChangePos message;
        message.RoleID = player->serverID;
        message.PosX = place.x, message.PosY = place.y;
        Fire(GE_CHANGE_POS, std::make_shared<MsgData_sChangePos>(message));
    }
    void LoadMapWithAWayRoundTheWall() {
        ShipFile("Data/MapData/2.xml", R"(<root><First><point>
            <p id="0" wave_index="0" index="1" x="1.5" y="0" z="18.5" pointRalations="2"/>
            <p id="0" wave_index="0" index="2" x="15.5" y="0" z="18.5" pointRalations="1"/></point></First></root>)");
        Row("GetMapCfg", 2, "path = 'grid', type = 1");
        MapMgr::Instance()->EnterMapId = 2;
        VRN_SceneDataMgr::Instance()->LoadSceneData();
    }
    // Pushes the joystick for a while.
    void Push(Vec3 direction, double seconds) {
        for (; seconds > 0; seconds -= 0.02) {
            player->MoveToDir(direction);
            Step();
            EXPECT_FALSE(VRN_SceneDataMgr::Instance()->IsBlocked(player->GetPosition()));
        }
    }

    sample::GameServer server;
    int looks = 0;
    std::size_t seen = 0;
};

TEST_F(Movers, AStraightPathIsReportedAtBothEnds) {
    ASSERT_TRUE(player->MoveToPos({5.5f, 0, 1.5f}, true));
    EXPECT_EQ(Sent(), "1500,1500>5000,1000 ");
    EXPECT_EQ(player->curActorState(), AS_RUN);
    EXPECT_TRUE(player->AutoPathFind());
    Step(0.5);
    EXPECT_NEAR(engine::Distance(player->GetPosition(), {1.5f, 0, 1.5f}), 2, 0.1f);
    Step(1);
    EXPECT_LT(engine::Distance(player->GetPosition(), {5, 0, 1}), 0.04f);
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_FALSE(player->AutoPathFind());
    EXPECT_TRUE(Sent().starts_with("stop "));
    const auto requests = server.Requests();
    const auto stop = std::ranges::find(requests, MsgData_cMoveStop::kId, &sample::GameRequest::cmd);
    ASSERT_NE(stop, requests.end());
    EXPECT_NEAR(sample::Unpack<MsgData_cMoveStop>(stop->body).Dir, 1713, 9) << "others see it face elsewhere";

    // A knock-back that has interrupted a walk doesn't count for the next one.
    ASSERT_TRUE(player->MoveToPos({1.5f, 0, 1.5f}, true));
    Step(0.1);
    player->SetPosition({3, 0, 3});
    Step();
    player->StopMove(false);
    Sent();
    ASSERT_TRUE(player->MoveToPos({5.5f, 0, 1.5f}, true));
    Step(0.1);
    EXPECT_EQ(std::ranges::count(Sent(), '>'), 1);
    player->StopMove(false);

    EXPECT_FALSE(player->MoveToPos({10.5f, 0, 5}, true));  // into the wall
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_TRUE(Sent().starts_with("stop "));
}

// The server walks the player in straight lines: without a report at each corner, other players would see it walk
// through the wall.
TEST_F(Movers, EachLegOfAPathIsReported) {
    LoadMapWithAWayRoundTheWall();
    for (const double frame : {0.05, 1.0}) {
        player->SetPosition({1.5f, 0, 1.5f});
        ASSERT_TRUE(player->MoveToPos({15.5f, 0, 8.5f}, true));
        Step(13, frame);
        std::string goals;
        for (const std::string& move : engine::Split(Sent(), ' '))
            goals += move.substr(std::min(move.find('>'), move.size()));
        EXPECT_EQ(goals, ">1500,18500>15500,18500>15000,8000") << frame;
        EXPECT_LT(engine::Distance(player->GetPosition(), {15, 0, 8}), 0.04f) << frame;
    }
}

TEST_F(Movers, ARunToAnAttackGoesOnWhileTheButtonIsHeld) {
    Row("GetSkillTable", 1, "min_dis = 3, min_dispk = 3");
    player->m_SelectTargetObject = NewActor(AT_MONSTER, {1.5f, 0, 15.5f});
    for (int i = 0; i < 20; ++i) {
        player->OnRunToAttack(1);
        Step(0.1);
    }
    EXPECT_EQ(Sent(), "1500,1500>1000,15000 ");
    EXPECT_NEAR(player->GetPosition().z, 9.5f, 0.2f);
}

// Each new path is a message to the server.
TEST_F(Movers, ARunToAnAttackFollowsATargetThatWalksAway) {
    Row("GetSkillTable", 1, "min_dis = 3, min_dispk = 3, skillDisplayID = 1");
    ShipClip("run", 1, true);
    Fighter* wolf = NewActor(AT_MONSTER, {1.5f, 0, 7.5f});
    player->m_SelectTargetObject = wolf;
    player->OnRunToAttack(1);
    for (double passed = 0; passed < 2; passed += 0.02) {
        wolf->SetPosition(wolf->GetPosition() + Vec3(0, 0, 0.05f));
        if (passed < 0.5) player->PlayerMoveToDir({1, 0, 0});  // the finger is still on the joystick
        Step();
        EXPECT_NEAR(player->GetPosition().x, 1.5f, 0.6f);
        EXPECT_TRUE(player->IsPlayingAction("run"));
    }
    const std::string moves = Sent();
    EXPECT_LE(std::ranges::count(moves, '>'), 6) << moves;
    Step(2);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
}

TEST_F(Movers, ALongWalkAsksForTheMountOnce) {
    LuaMgr::DoString("ConfigData.ConstsConfig.NameToValue = {mountDistance = {val1 = 10}}");
    RoleData::Instance()->serverID = player->serverID;
    const auto requests = [&] {
        Sent();
        return server.Count(MsgData_cChangeRideState::kId);
    };
    const Vec3 near(8, 0, 8), far(1.5f, 0, 18.5f);
    TaskMgr::Instance()->MoveToPos(near, 0);
    EXPECT_EQ(requests(), 0);
    TaskMgr::Instance()->MoveToPos(far, 0);
    EXPECT_EQ(requests(), 1);
    CoreEntry::gAutoPathFindMgr()->AutoMoveToPos(far, 0, {}, nullptr, 1, true);
    EXPECT_EQ(requests(), 2);
    Row("GetConsts", 405, "fval = 0.5");
    player->ChangeState(AS_COLLECT);
    player->ChangeState(AS_STAND);  // half a second later the fight is over
    TaskMgr::Instance()->MoveToPos(far, 0);
    EXPECT_EQ(requests(), 2);
    Step(0.6);
    EXPECT_EQ(requests(), 3);
    PlayerData::Instance()->RideData().RideState = 1;
    player->ChangeState(AS_COLLECT);
    EXPECT_EQ(requests(), 4) << "a gatherer dismounts, also for the other players";
}

TEST_F(Movers, ATapAsksForTheMountWhenItIsFar) {
    LuaMgr::DoString("ConfigData.ConstsConfig.NameToValue = {mountDistance = {val1 = 10}}");
    RoleData::Instance()->serverID = player->serverID;
    engine::SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    CoreEntry::gJoystickMgr()->SetIsShow(true);
    const Vec3 near(4.5f, 0, 4.5f), far(1.5f, 0, 18.5f);
    for (const Vec3& errand : {near, far})
        for (const Vec3& goal : {near, far}) {
            TaskMgr::Instance()->MoveToPos(errand, 0);
            player->StopMove(true);
            Sent();
            const int before = server.Count(MsgData_cChangeRideState::kId);
            Fire(GE_TOUCH_CLICK_OUT_UI, [&](EventParameter& p) {
                p.objParameter = engine::Value(goal), p.goParameter = engine::Find("Ground");
            });
            Sent();
            EXPECT_EQ(server.Count(MsgData_cChangeRideState::kId) - before, goal == far);
        }
}

TEST_F(Movers, ACastTurnsThePlayerOnTheServerToo) {
    Row("GetSkillTable", 1, "min_dis = 9, min_dispk = 9, skillDisplayID = 1");
    player->SelectTarget(NewActor(AT_MONSTER, {5.5f, 0, 1.5f}));
    player->OnCastSkill(1);
    Sent();
    const auto requests = server.Requests();
    const auto turn = std::ranges::find(requests, MsgData_cChangeDir::kId, &sample::GameRequest::cmd);
    ASSERT_NE(turn, requests.end());
    EXPECT_NEAR(sample::Unpack<MsgData_cChangeDir>(turn->body).Dir, 1.571, 0.001);
}

TEST_F(Movers, AutoFightAsksForMonstersAtTheSpawnPointsOfADungeon) {
    LuaMgr::DoString("ConfigData.MapConfig.DungeonType = {5}");
    ShipFile("Data/MapData/2.xml", R"(<root><First><monster>
        <p id="1" wave_index="0" index="1" x="7.5" y="0" z="16.5"/></monster></First></root>)");
    Row("GetMapCfg", 2, "path = 'grid', type = 5");
    MapMgr::Instance()->EnterMapId = 2;
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    Sent();
    std::vector<std::pair<int, int>> asked;
    for (const auto& request : server.Requests())
        if (request.cmd == MsgData_cQueryMonsterByPosition::kId) {
            const auto question = sample::Unpack<MsgData_cQueryMonsterByPosition>(request.body);
            if (question.x) asked.emplace_back(question.x, question.y);  // the others are from `Sent`
        }
    EXPECT_EQ(asked, (std::vector{std::pair(7500, 16500)}));
}

// The client also walks the opponent in an arena. The server would take these moves for the player's own.
TEST_F(Movers, OnlyThePlayersOwnMovesAreReported) {
    auto* opponent = NewActor<Fighter>(AT_REMOTE_PLAYER, {2, 0, 2});
    auto* mover = VRN_IMoveBase::On<VRN_MainPlayerMove>(*opponent->object());
    mover->DoInit(opponent);
    ASSERT_TRUE(mover->MovePosition({6.5f, 0, 2.5f}));
    mover->SendDirection2Server({1, 0, 0, 0});
    Step(3);
    EXPECT_LT(engine::Distance(opponent->GetPosition(), {6, 0, 2}), 0.04f);
    EXPECT_EQ(Sent(), "");
    EXPECT_EQ(server.Count(MsgData_cChangeDir::kId), 0);
}

TEST_F(Movers, FlightsToAWallEndBesideIt) {
    const auto goal = [&](Vec3 place, int map) {
        VRN_MoveMsgHub::bFly = false;
        CoreEntry::gAutoPathFindMgr()->AutoFlyToPos(place, map, {}, nullptr, 3);
        Sent();
        engine::Vec2 asked(0);
        for (const auto& request : server.Requests())
            if (request.cmd == MsgData_cTeleport::kId) {
                const auto flight = sample::Unpack<MsgData_cTeleport>(request.body);
                EXPECT_EQ(flight.Type, 1) << "servers may treat other kinds of flights differently";
                asked = engine::Vec2(flight.X, flight.Y);
            }
        return asked;
    };
    EXPECT_EQ(goal({8, 0, 8}, 0), engine::Vec2(8, 8));
    EXPECT_EQ(goal({10, 0, 8}, 0), engine::Vec2(9, 7));
    EXPECT_EQ(goal({10, 0, 8}, 2), engine::Vec2(10, 8)) << "there is no wall on that map";
    VRN_MoveMsgHub::bFly = false;
}

TEST_F(Movers, JoystickMovesAreReportedSparingly) {
    Push({1, 0, 0}, 1);
    EXPECT_NEAR(player->GetPosition().x, 5.5f, 0.2f);
    EXPECT_EQ(player->GetPosition().z, 1.5f);
    player->FaceTo({1.5f, 0, 1.5f});  // to a target behind it that it attacks
    Push({1, 0, 0}, 0.1);
    EXPECT_GT(player->node()->forward().x, 0.99f) << "it doesn't run backwards";
    const std::string straight = Sent();
    EXPECT_TRUE(straight.starts_with("1500,1500>")) << straight;
    EXPECT_GE(std::ranges::count(straight, '>'), 3) << "the server stops the player at the end of each move";
    EXPECT_LE(std::ranges::count(straight, '>'), 5) << straight;
    player->StopMove(true);
    EXPECT_TRUE(Sent().starts_with("stop "));
    EXPECT_EQ(player->curActorState(), AS_STAND);

    // The joystick turns in two full circles.
    for (int degrees = 0; degrees < 720; degrees += 15)
        Push(engine::FromEuler({0, float(degrees), 0}) * Vec3(0, 0, 1), 0.02);
    const std::string round = Sent();
    EXPECT_GE(std::ranges::count(round, '>'), 3) << round;
    EXPECT_LE(std::ranges::count(round, '>'), 6) << round;
}

// The old goal may be behind the player.
TEST_F(Movers, TheJoystickBeginsANewLegAfterAWalkAndADash) {
    Push({0, 0, 1}, 0.1);
    ASSERT_TRUE(player->MoveToPos({1.5f, 0, 15.5f}, true));
    Step(1);
    player->MoveToPos({7.5f, 0, 1.5f}, true);
    Step(0.1);
    for (const Vec3& dash : {Vec3(0), Vec3(0, 0, 4)}) {
        player->SetPosition(player->GetPosition() + dash);
        const Vec3 from = player->GetPosition();
        Push({0, 0, 1}, 0.5);
        const Vec3 way = player->GetPosition() - from;
        EXPECT_NEAR(way.x, 0, 0.01f);
        EXPECT_NEAR(way.z, 2, 0.1f);
    }
}

TEST_F(Movers, NobodyWalksThroughAWall) {
    Push({1, 0, 0}, 6);
    EXPECT_LT(player->GetPosition().x, 10);
    Push({0.8f, 0, 0.6f}, 8);  // along the wall, and round its end
    EXPECT_GT(player->GetPosition().x, 11);

    // A hit knocks the player back behind the wall round which it has just walked.
    LoadMapWithAWayRoundTheWall();
    player->SetPosition({9.5f, 0, 18.5f});
    ASSERT_TRUE(player->MoveToPos({15.5f, 0, 8.5f}, true));
    for (bool isHit = false; player->curActorState() == AS_RUN; Step()) {
        const Vec3 at = player->GetPosition();
        EXPECT_FALSE(VRN_SceneDataMgr::Instance()->IsBlocked(at));
        if (at.z < 18.45f && !std::exchange(isHit, true)) player->OnHitBack(player, 20, at.x - 8, at.z, 0.4f);
    }
    EXPECT_LT(engine::Distance(player->GetPosition(), {15, 0, 8}), 0.04f);
}

TEST_F(Movers, APlayerThatIsPutElsewhereGivesUpTheOldGoal) {
    Push({1, 0, 0}, 0.2);
    Sent();
    player->node()->SetPosition({3, 0, 19});
    player->MoveToDir({1, 0, 0});
    EXPECT_EQ(Sent(), "stop 3000,19000 ");
}

// The walk of a script must not seem to end, or its action would be called too early.
TEST_F(Movers, AWalkGoesOnAfterACorrection) {
    bool isOnTheWay = true;
    CoreEntry::gEventMgr()->AddListener(GE_AUTO_PATH_FIND_STATE,
                                        [&](GameEvent, EventArg) { isOnTheWay = player->AutoPathFind(); });
    ASSERT_TRUE(player->MoveToPos({1.5f, 0, 15.5f}, true));
    Step(1);
    Sent();
    Correct({3, 3});
    EXPECT_EQ(Sent(), "3000,3000>1000,15000 ");
    Step(1);
    EXPECT_TRUE(isOnTheWay);
    Step(2.5);
    EXPECT_LT(engine::Distance(player->GetPosition(), {1, 0, 15}), 0.04f);
    EXPECT_FALSE(isOnTheWay);
    EXPECT_TRUE(Sent().starts_with("stop "));
    Correct({3, 3});  // a report may have crossed with this message
    EXPECT_EQ(Sent(), "stop 3000,3000 ");
    Step(1);
    EXPECT_EQ(player->GetPosition(), Vec3(3, 0, 3));
}

TEST_F(Movers, AWalkEndsWhenTheServerSendsThePlayerElsewhere) {
    const auto walksOn = [&] {
        const Vec3 place = player->GetPosition();
        Step(0.2);
        return player->GetPosition() != place;
    };
    const Vec3 goal{1.5f, 0, 15.5f};
    player->MoveToPos(goal, true);
    VRN_MoveMsgHub::bFly = true;  // the answer to a teleport request
    Correct({3, 3});
    EXPECT_FALSE(walksOn());

    for (const bool isOnWay : {false, true}) {  // a fast mount may have taken the player that far
        player->SetPosition(Vec3(1.5f, 0, 1.5f));
        player->MoveToPos(goal, true);
        player->SetPosition(Vec3(1, 0, 40));
        Correct(isOnWay ? engine::Vec2(1.5f, 3) : engine::Vec2(6, 8));
        EXPECT_EQ(walksOn(), isOnWay);
    }
    player->SetPosition(Vec3(1, 0, 40));
    player->MoveToPos(goal, true);
    VRN_MoveMsgHub::Instance()->OnLoginResumed();  // without a connection, the player may have run that far
    Correct({3, 3});
    EXPECT_TRUE(walksOn());
    player->SetPosition(Vec3(1, 0, 40));
    player->MoveToPos(goal, true);
    VRN_MoveMsgHub::Instance()->OnLoginResumed();
    Step(5.5);  // the server doesn't repeat the place
    player->SetPosition(Vec3(1, 0, 40));
    Correct({3, 3});
    EXPECT_FALSE(walksOn());

    player->MoveToDir({1, 0, 0});
    Correct({3, 3});
    EXPECT_FALSE(walksOn());

    player->isRideAni = true;  // the order waits until the player sits on the mount
    player->TakeOrder([&] { return !player->isRideAni && player->MoveToPos(goal, true); });
    VRN_MoveMsgHub::bFly = true;
    Correct({3, 3});
    player->isRideAni = false;
    EXPECT_FALSE(walksOn());
}

// The server hasn't heard of a walk that ended after the connection broke.
TEST_F(Movers, ThePlayerWalksAgainWhenItHasArrivedWithoutAConnection) {
    const Vec3 goal{1, 0, 15};
    const auto isAtGoalAfterReconnect = [&](engine::Vec2 place) {
        VRN_MoveMsgHub::Instance()->OnLoginResumed();
        Correct(place);
        Step(5);
        return engine::Distance(player->GetPosition(), goal) < 0.04f;
    };
    player->MoveToPos(goal, true);
    Step(5);
    Sent();
    EXPECT_TRUE(isAtGoalAfterReconnect({1, 15}));
    EXPECT_TRUE(Sent().starts_with("stop")) << "the server agrees, so the player doesn't walk";
    EXPECT_TRUE(isAtGoalAfterReconnect({3, 3}));
    EXPECT_TRUE(isAtGoalAfterReconnect({1, 13}));
    Push({0, 0, -1}, 0.5);
    player->StopMove(true);
    EXPECT_FALSE(isAtGoalAfterReconnect({1, 14.5f})) << "the player has steered elsewhere since";
    player->SetPosition({1, 0, 1});
    player->MoveToPos(goal, true);
    Step(1);
    player->StopMove(true);
    EXPECT_FALSE(isAtGoalAfterReconnect({1, 2})) << "the player has stopped on the way";
}

TEST_F(Movers, ThePlayerStopsWhereTheServerHoldsItBack) {
    player->MoveToPos({1.5f, 0, 15.5f}, true);
    for (const float z :
         {2.0f, 3.2f, 4.4f, 5.6f, 5.9f, 6.2f, 6.5f}) {  // of a slow server that lets the player walk
        Step(0.5);
        Correct({1.5f, z});
        EXPECT_TRUE(player->AutoPathFind()) << z;
    }
    for (int i = 0; i < 5; ++i) {  // in a tunnel, where the server gets no report
        Step(0.5);
        VRN_MoveMsgHub::Instance()->OnLoginResumed();
        Correct({1.5f, 7});
        EXPECT_TRUE(player->AutoPathFind()) << i;
    }
    for (const auto& [z, goesOn] : {std::pair(3.0f, true), {4.4f, true}, {3.2f, false}}) {
        Step(0.5);
        for (int i = 0; i < 5; ++i) Correct({1.5f, z});  // after a stall, several messages arrive together
        EXPECT_EQ(player->AutoPathFind(), goesOn) << z;
    }
    EXPECT_EQ(player->curActorState(), AS_STAND);
    player->MoveToPos({1.5f, 0, 15.5f}, true);  // a new order counts anew
    for (const float z : {3.0f, 4.2f, 5.4f}) {
        Step(0.5);
        Correct({1.5f, z});
        EXPECT_TRUE(player->AutoPathFind()) << z;
    }
}

TEST_F(Movers, TheServerWaitsDuringAPauseOfTheApplication) {
    const auto pause = [] { engine::SetPaused(true), engine::SetPaused(false); };
    pause();
    EXPECT_EQ(Sent(), "");
    player->MoveToPos({5.5f, 0, 1.5f}, true);
    Sent();
    pause();
    EXPECT_EQ(Sent(), "stop 1500,1500 1500,1500>5000,1000 ");
}

// The game's clock lags behind when frames are long.
TEST_F(Movers, ALongFrameIsFollowedByANewReport) {
    player->MoveToPos({1.5f, 0, 15.5f}, true);
    Step(1);
    Sent();
    realTime += 1;
    Step(1);
    EXPECT_EQ(std::ranges::count(Sent(), '>'), 1);
}

TEST_F(Movers, OtherActorsFollowTheServer) {
    Fighter* wolf = NewActor(AT_MONSTER, {2, 0, 2});
    wolf->m_BaseAttr->SetSpeed(2);
    const auto send = [&](int x, int z) {
        MsgData_sMonsterMoveTo move;
        move.RoleID = wolf->serverID;
        move.DestX = x, move.DestY = z;
        Fire(GE_MONSTER_MOVE_TO, std::make_shared<MsgData_sMonsterMoveTo>(move));
    };
    send(2000, 9000);
    Step(1);
    EXPECT_EQ(wolf->curActorState(), AS_RUN);
    EXPECT_NEAR(wolf->GetPosition().z, 4.2f, 0.1f);  // a little faster than its own speed
    wolf->node()->SetPosition({5, 0, 9});            // something pushes it aside
    Step(3);
    EXPECT_EQ(wolf->GetPosition(), Vec3(2, 0, 9));
    EXPECT_EQ(wolf->curActorState(), AS_STAND);

    // Short ways in a row, as in a hunt: it runs on until no message has come for a while.
    for (const int z : {8000, 9000, 8000, 9000}) {
        send(2000, z);
        for (int i = 0; i < 5; ++i) {
            Step(0.1);
            EXPECT_EQ(wolf->curActorState(), AS_RUN) << z << " " << i;
        }
    }
    Step(0.2, 0.1);
    EXPECT_EQ(wolf->curActorState(), AS_STAND);

    MsgData_sOtherMoveStop stop;
    stop.RoleID = wolf->serverID;
    stop.StopX = 3000, stop.StopY = 9000, stop.Dir = 1571;
    Fire(GE_OTHER_MOVE_STOP, std::make_shared<MsgData_sOtherMoveStop>(stop));
    Step(0.1);
    EXPECT_GT(wolf->node()->forward().x, 0.99f) << "it doesn't glide sideways";
    Step(1);
    EXPECT_LT(engine::Distance(wolf->GetPosition(), {3, 0, 9}), 0.001f);
    EXPECT_NEAR(wolf->node()->eulerAngles().y, 90.01f, 0.01f);
    auto turn = std::make_shared<MsgData_sOtherChangeDir>();
    turn->GUID = wolf->serverID;
    turn->Dir = 1e37;  // not a valid direction
    Fire(GE_OTHER_CHANGE_DIR, turn);
    Step(1);
    EXPECT_NEAR(wolf->node()->eulerAngles().y, 90.01f, 0.01f);
    turn->Dir = 0.5;
    Fire(GE_OTHER_CHANGE_DIR, turn);
    Step(1);
    EXPECT_NEAR(wolf->node()->eulerAngles().y, 28.65f, 0.01f);

    send(9000, 9000);
    wolf->RequestChangeState(NewState(AS_DEATH));
    const float x = wolf->GetPosition().x;
    Step(1);
    EXPECT_EQ(wolf->GetPosition().x, x);
    EXPECT_EQ(Sent(), "");
}

TEST_F(Movers, TheServerEndsTheWalkOfACutscene) {
    Fighter* wolf = NewActor(AT_MONSTER, {2, 0, 2});
    auto* agent = wolf->object()->GetOrAdd<engine::NavAgent>();
    agent->speed = 3;
    agent->SetDestination({2, 0, 18});
    Step(1);
    EXPECT_GT(wolf->GetPosition().z, 4);
    auto move = std::make_shared<MsgData_sMonsterMoveTo>();
    move->RoleID = wolf->serverID, move->DestX = 2000, move->DestY = 3000;
    Fire(GE_MONSTER_MOVE_TO, move);
    Step(5);
    EXPECT_LT(engine::Distance(wolf->GetPosition(), {2, 0, 3}), 0.1f);
}

TEST_F(Movers, AnActorOnAUsedModelDoesntGoOnWithTheOldWalk) {
    Fighter* wolf = NewActor(AT_MONSTER, {2, 0, 2});
    auto move = std::make_shared<MsgData_sMonsterMoveTo>();
    move->RoleID = wolf->serverID, move->DestX = 2000, move->DestY = 9000;
    Fire(GE_MONSTER_MOVE_TO, move);
    Step(0.5);
    wolf->object()->SetActive(false);  // back in its pool
    wolf->SetPosition({5, 0, 5});
    wolf->object()->SetActive(true);
    wolf->m_move->DoInit(wolf);
    Step(1);
    EXPECT_EQ(wolf->GetPosition(), Vec3(5, 0, 5));
    Fire(GE_MONSTER_MOVE_TO, move);
    Step(0.2);
    wolf->m_move->SetServerPositionAndRotation({3000, 4000}, 1571);  // also ends the walk
    Step(0.5);
    EXPECT_LT(engine::Distance(wolf->GetPosition(), {3, 0, 4}), 0.001f);
    EXPECT_NEAR(wolf->node()->eulerAngles().y, 90.01f, 0.01f);
    EXPECT_TRUE(wolf->CanArrived({3, 0, 5}));
    EXPECT_FALSE(wolf->CanArrived({-500, 0, 5}));
}

TEST_F(Movers, AnActorThatIsAlreadyThereStandsAndTurns) {
    Fighter* other = NewActor<Fighter>(AT_REMOTE_PLAYER, {2, 0, 2});
    const auto stop = [&](int direction) {
        MsgData_sOtherMoveStop message;
        message.RoleID = other->serverID;
        message.StopX = 3123, message.StopY = 2000, message.Dir = direction;
        Fire(GE_OTHER_MOVE_STOP, std::make_shared<MsgData_sOtherMoveStop>(message));
    };
    other->SetPosition({3.123004f, 0, 2});  // as far away as rounding leaves it
    stop(1571);
    Step(0.1);
    EXPECT_EQ(other->curActorState(), AS_STAND);
    EXPECT_NEAR(other->node()->eulerAngles().y, 90.01f, 0.01f);

    auto move = std::make_shared<MsgData_sMonsterMoveTo>();
    move->RoleID = other->serverID, move->DestX = 3123, move->DestY = 2200;
    Fire(GE_MONSTER_MOVE_TO, move);
    Step(0.1);
    EXPECT_LT(engine::Distance(other->GetPosition(), {3.123f, 0, 2.2f}), 0.001f) << "waits for the next message";
    other->SetPosition({3.123f, 0, 2.6f});  // something pushes it meanwhile
    Step(1);
    EXPECT_LT(engine::Distance(other->GetPosition(), {3.123f, 0, 2.2f}), 0.001f);
    EXPECT_EQ(other->curActorState(), AS_STAND);

    move->DestY = 2400;
    Fire(GE_MONSTER_MOVE_TO, move);
    for (int i = 0; i < 20; ++i) {  // on a rising elevator
        Step();
        other->SetPosition(other->GetPosition() + Vec3(0, 0.1f, 0));
    }
    EXPECT_EQ(other->curActorState(), AS_STAND);
}

// The message arrives late. If the actor is behind, it hurries, but only as much as it has to.
TEST_F(Movers, OtherPlayersArriveTogetherWithTheRealOne) {
    Fighter* other = NewActor<Fighter>(AT_REMOTE_PLAYER, {2, 0, 2});
    other->m_BaseAttr->SetSpeed(2);
    for (const auto& [start, speed] : {std::pair(2.0f, 2.0f), {1.8f, 2.1f}, {1.0f, 2.2f}, {3.0f, 2.0f}}) {
        other->SetPosition(Vec3(2, 0, start));
        MsgData_sOtherMoveTo move;
        move.RoleID = other->serverID;
        move.SrcX = 2000, move.SrcY = 2000, move.DestX = 2000, move.DestY = 6000;
        Fire(GE_OTHER_MOVE_TO, std::make_shared<MsgData_sOtherMoveTo>(move));
        Step(1, 0.1);
        EXPECT_NEAR(other->GetPosition().z, start + speed, 0.01f) << start;
    }
}

// The server sends the next goal only at the end of the way.
TEST_F(Movers, OtherPlayersWhoMountOnTheWayGoFaster) {
    Fighter* other = NewActor<Fighter>(AT_REMOTE_PLAYER, {2, 0, 2});
    other->m_BaseAttr->SetSpeed(2);
    MsgData_sOtherMoveTo move;
    move.RoleID = other->serverID;
    move.SrcX = 2000, move.SrcY = 2000, move.DestX = 2000, move.DestY = 18000;
    Fire(GE_OTHER_MOVE_TO, std::make_shared<MsgData_sOtherMoveTo>(move));
    Step(1, 0.1);
    EXPECT_NEAR(other->GetPosition().z, 4, 0.01f);
    other->m_BaseAttr->SetSpeed(8);
    Step(1, 0.1);
    EXPECT_NEAR(other->GetPosition().z, 12, 0.01f);
}

TEST_F(Movers, MonstersThatBelongToASceneUseItsMesh) {
    std::vector<GameEvent> told;
    for (const GameEvent ge : {GE_ACTOR_MOVE_BEGIN, GE_ACTOR_MOVE_END, GE_PLAYER_MOVE_BEGIN})
        CoreEntry::gEventMgr()->AddListener(ge, [&](GameEvent heard, EventArg) { told.push_back(heard); });
    engine::SceneObject* floor = engine::NewObject("floor");
    floor->layer = engine::LayerOf("ground");
    floor->node()->SetPosition({0, -0.5f, 0});
    floor->Add<engine::BoxCollider>()->size = {20, 1, 20};

    engine::SceneObject* first = engine::NewObject("first");
    auto* move = first->Add<VRN_MonsterMove>();
    move->Init();
    move->MovePos({6, 0, 0});
    Step(0.5);
    EXPECT_NEAR(first->node()->position().x, 3, 0.2f);
    engine::Clock::SetScale(0);  // a script pauses the game
    Step(0.5);
    engine::Clock::SetScale(1);
    Step(1);
    EXPECT_NEAR(first->node()->position().x, 6, 0.02f);
    EXPECT_EQ(told, (std::vector{GE_ACTOR_MOVE_BEGIN, GE_ACTOR_MOVE_END}));
    move->MovePos({6, 0, 6});
    Step(0.5);
    move->SetSpeed(0);  // something holds it back
    Step();
    move->SetSpeed(6);
    Step(0.5);
    EXPECT_LT(engine::Distance(first->node()->position(), {6.5f, 0, 3}), 0.15f) << "it steps aside and gives up";

    told.clear();
    engine::SceneObject* second = engine::NewObject("second");
    second->Add<engine::NavAgent>();
    second->Add<VRN_MonsterMoveEx>()->MovePos({4, 0, 0});
    Step(1);
    EXPECT_NEAR(second->node()->position().x, 2, 0.1f);
    EXPECT_NEAR(second->node()->forward().x, 1, 0.01f);
    Step(1.1);
    EXPECT_NEAR(second->node()->position().x, 4, 0.01f);
    EXPECT_EQ(told, (std::vector{GE_ACTOR_MOVE_BEGIN, GE_ACTOR_MOVE_END}));
    engine::SceneObject* wall = engine::NewObject("wall");
    wall->layer = engine::LayerOf("wall");
    wall->node()->SetPosition({4, 0, -2});
    wall->Add<engine::BoxCollider>()->size = {4, 3, 0.1f};
    second->Get<VRN_MonsterMoveEx>()->MovePos({4, 0, -4});
    for (int i = 0; i < 250; ++i) {
        const Vec3 last = second->node()->position();
        Step();
        ASSERT_LT(engine::Distance(second->node()->position(), last), 0.05f) << "it doesn't jump at a corner";
    }
    EXPECT_LT(engine::Distance(second->node()->position(), {4, 0, -4}), 0.01f) << "it walks around the wall";
    engine::DestroyNow(wall);

    told.clear();
    engine::SceneObject* third = engine::NewObject("third");
    auto* automatic = PlayerAutoMove::Of(*third);
    automatic->MovePos({0, 0, 6});
    automatic->Stop(true);  // has no effect: its navigation agent walks on
    Step(1.2);
    EXPECT_NEAR(third->node()->position().z, 6, 0.1f);
    EXPECT_EQ(told, (std::vector{GE_PLAYER_MOVE_BEGIN}));

    // On a plateau, to a place of which a script knows only x and z.
    engine::DestroyNow(engine::Find("Ground"));
    engine::SceneObject* plateau = engine::Instantiate(floor);
    plateau->node()->SetPosition({100, 40, 100});
    third->node()->SetPosition({100, 40.5f, 100});
    automatic->SetAgentEnable(false);  // as after a death
    automatic->MovePos({100, 0, 106});
    Step(1.2);
    EXPECT_LT(engine::Distance(third->node()->position(), {100, 40.5f, 106}), 0.1f);
    automatic->SetMoveSpeed(2);
    automatic->MovePos({100, 0, 100});
    Step(1);
    EXPECT_NEAR(third->node()->position().z, 104, 0.2f);

    Fighter* wolf = NewActor(AT_MONSTER, {0, 0, 8});
    wolf->m_BaseAttr->SetSpeed(4);
    auto* walk = wolf->object()->Add<VRN_MonsterMove>();
    walk->Init();
    walk->MovePos({6, 0, 8});
    Step(0.5);
    EXPECT_NEAR(wolf->GetPosition().x, 2, 0.2f);
    CPlayerObject* fighter = NewMainPlayer({0, 0, 4});  // walks by itself in the arena
    fighter->setAutoMove();
    fighter->MoveToPos({6, 0, 4}, true);
    Step(0.3);
    EXPECT_GT(fighter->GetPosition().x, 1);
    for (CActorObject* walker : std::initializer_list<CActorObject*>{wolf, fighter}) {
        walker->ChangeState(AS_DEATH);
        Step();
        const Vec3 grave = walker->GetPosition();
        Step(0.5);
        EXPECT_EQ(walker->GetPosition(), grave);
    }
}

TEST_F(Movers, MonstersOutOfViewPauseTheirClips) {
    engine::SceneObject* wolf = engine::NewObject("wolf");
    const auto* clips = wolf->Add<engine::ClipPlayer>();
    auto* body = wolf->Add<engine::SkinnedRenderer>();
    wolf->Add<MoveAnimation>();
    for (const bool isInView : {true, false, true}) {
        body->visible = isInView;
        Step();
        EXPECT_EQ(clips->enabled(), isInView);
    }
}

TEST_F(Movers, PlayersThatBelongToASceneClimbHills) {
    std::vector<GameEvent> told;
    for (const GameEvent ge : {GE_PLAYER_MOVE_BEGIN, GE_PLAYER_MOVE_END})
        CoreEntry::gEventMgr()->AddListener(ge, [&](GameEvent heard, EventArg) { told.push_back(heard); });
    auto* hill = engine::NewObject("hill")->Add<engine::HeightCollider>();
    hill->object()->layer = engine::LayerOf("ground");
    hill->columns = 2;
    hill->cell = 20;
    hill->heights = {0, 0, 10, 10};
    ShipFile("Effect/skill/remain/fx_jiaodiguanghuan.sceneobject", R"({"name": "ring"})");
    MapMgr::Instance()->InMainCity = true;
    engine::SceneObject* walker = engine::NewObject("walker");
    walker->node()->SetPosition({5, 2, 2});
    walker->Add<engine::CapsuleMover>()->center = {0, 1.1f, 0};  // its lower end touches the slope
    auto* move = walker->Add<VRN_PlayerMove>();
    EXPECT_TRUE(walker->node()->Child("ring(Clone)")) << "the ring around the feet";
    const auto isAt = [&](Vec3 place) { return engine::Distance(walker->node()->position(), place) < 0.2f; };
    move->MovePos({5, 5, 10});
    Step(2);
    EXPECT_TRUE(isAt({5, 5, 10}));
    EXPECT_EQ(told, (std::vector{GE_PLAYER_MOVE_BEGIN, GE_PLAYER_MOVE_END}));
    for (int i = 0; i < 25; ++i) {
        move->MoveDir({1, 0, 0});
        Step();
        EXPECT_NEAR(walker->node()->eulerAngles().y, std::min(12 * (i + 1), 90), 0.1f) << "in degrees";
    }
    EXPECT_TRUE(isAt({8, 5, 10}));
    move->MovePos({12, 5, 10});
    Step(0.2);
    move->Stop(false);
    const Vec3 place = walker->node()->position();
    Step(0.5);
    EXPECT_EQ(walker->node()->position(), place);
}

TEST_F(Movers, ATapOnTheGroundMovesTheWalkerThere) {
    engine::SceneObject* eye = engine::NewObject("Main Camera");
    eye->tag = "MainCamera";
    auto* camera = eye->Add<engine::Camera>();
    eye->node()->SetPosition({0, 20, 0});
    eye->node()->SetEulerAngles({90, 0, 0});
    engine::SceneObject* walker = engine::NewObject("walker");
    auto* clips = walker->Add<engine::ClipPlayer>();
    for (const char* name : {"stand", "run"}) clips->Add(std::make_shared<engine::Clip>(), name);
    clips->SetWrap(engine::ClipWrap::Loop);
    walker->Add<MapMove>();
    engine::SceneObject* statue = engine::NewObject("statue");  // without clips
    statue->Add<MapMove>();
    statue->node()->SetPosition({3, 0, -1});
    const Vec3 goal(3, 0.5f, 4);
    engine::Find("Ground")->node()->SetPosition({0, goal.y, 0});
    const auto touch = [at = engine::Vec2(camera->WorldToScreen(goal))](engine::TouchPhase phase) {
        engine::Input::FeedTouch(0, phase, at);
    };
    touch(engine::TouchPhase::Began);
    Step(0.5);
    EXPECT_NEAR(engine::Length(walker->node()->position()), 3, 0.2f);
    EXPECT_NEAR(walker->node()->forward().x, 0.6f, 0.01f) << "it looks where it goes";
    EXPECT_GT(statue->node()->forward().z, 0.99f) << "it starts away from the origin";
    EXPECT_TRUE(clips->IsPlaying("run"));
    Step(1);
    touch(engine::TouchPhase::Ended);
    Step();
    touch(engine::TouchPhase::Began);  // a second tap, on the place where the walker already stands
    Step();
    EXPECT_LT(engine::Distance(walker->node()->position(), goal), 0.1f);
    EXPECT_LT(engine::Distance(statue->node()->position(), goal), 0.1f);
    EXPECT_EQ(walker->Get<MapMove>()->Status(), MoveStatus::Stopped);
    EXPECT_TRUE(clips->IsPlaying("stand"));
    walker->node()->SetPosition({1, 0, 1});  // a script puts the walker elsewhere
    Step(0.5);
    EXPECT_EQ(walker->node()->position(), Vec3(1, 0, 1));
}

}  // namespace
