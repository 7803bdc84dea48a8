#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/map_world.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "world/move_msg_hub.h"

using engine::Vec3;

namespace {

// A player that only records where it is sent.
class Walker : public CPlayerObject {
public:
    void OnWake() override {}
    void OnActivate() override {}
    void OnBegin() override {}
    void OnTick() override {}
    void OnRemove() override {}
    bool MoveToPos(Vec3 position, bool) override {
        const bool isReached = canWalk && position != cutOff;
        if (isReached) way.push_back(position);
        SetFinds(isReached);
        return isReached;
    }
    void StopMove(bool) override { SetFinds(false); }
    std::vector<Vec3> GetRestPathPos() override { return way; }
    void ReqRideHorse() override {}
    void SetFinds(bool finds) {
        if (std::exchange(m_AutoPathFind, finds) != finds) Fire(GE_AUTO_PATH_FIND_STATE);
    }

    bool canWalk = true;
    std::optional<Vec3> cutOff;  // no path leads there
    std::vector<Vec3> way;
};

// Map 1 leads to 2 and 3, both lead to 4; 5 is an island.
class Routes : public MapWorld {
protected:
    void SetUp() override {
        MapWorld::SetUp();
        const auto portals = [&](int map, std::initializer_list<int> targets) {
            std::string entries;
            int x = map * 10;
            for (int target : targets)
                entries +=
                    engine::Format(R"(<p id="{0}" wave_index="0" index="0" x="{1}" y="0" z="0"/>)", target, x++);
            ShipFile(engine::Format("Data/MapData/{0}.xml", map),
                     "<root><First><portal>" + entries + "</portal></First></root>");
        };
        portals(1, {99, 2, 3, 2, 6});  // 99 has no row
        portals(2, {1, 4});
        portals(3, {4});
        portals(4, {1});
        LuaMgr::DoString("for id = 1, 5 do portals[id] = {targetMap = id} end");
        LuaMgr::DoString("portals[6] = {targetMap = 2, limitLv = 9}");  // the player's level is too low
        player = engine::NewObject("Player")->Add<Walker>();
        CoreEntry::gActorMgr()->MainPlayer = player;
        MapMgr::Instance()->EnterMapId = 1;
    }
    void TearDown() override {
        VRN_MoveMsgHub::bFly = false;
        MapWorld::TearDown();
    }
    // Loads a map. The player has walked on to the end of its way before.
    void Load(int map, bool arrives) {
        if (!player->way.empty()) player->node()->SetPosition(player->way.back());
        BeginLoad(map, arrives);
    }
    static void BeginLoad(int map, bool arrives) {
        MapMgr::Instance()->EnterMapId = map;
        MapMgr::Instance()->IsSwtichMap = arrives;
        Fire(GE_BEGIN_LOADSCENE);
        Fire(GE_LOADSCENE_FINISH);
        Fire(GE_LOADSCENE_FINISH);  // reported again when the player's data is initialised
    }
    static void Arrive() {
        MapMgr::Instance()->IsSwtichMap = false;
        Fire(GE_SWITCH_STATE_END, 0);
    }

    VRN_CrossScenePathFinder& router() { return *VRN_CrossScenePathFinder::Instance(); }
    Walker* player = nullptr;
};

TEST_F(Routes, TakeTheFewestPortals) {
    const auto places = [&](int from, int to) {
        const auto portals = router().AnalysePath(from, to);
        std::vector<Vec3> places;
        for (const auto& portal : *portals) places.push_back(portal.place);
        return places;
    };
    EXPECT_EQ(places(1, 1), std::vector<Vec3>());
    EXPECT_EQ(places(1, 2), (std::vector<Vec3>{{11, 0, 0}, {13, 0, 0}, {14, 0, 0}}));
    EXPECT_EQ(places(1, 3), (std::vector<Vec3>{{12, 0, 0}}));
    EXPECT_EQ(places(2, 3), (std::vector<Vec3>{{20, 0, 0}}));
    EXPECT_EQ(places(2, 4), (std::vector<Vec3>{{21, 0, 0}}));
    EXPECT_EQ(router().AnalysePath(1, 5), std::nullopt);
    EXPECT_EQ(router().AnalysePath(5, 1), std::nullopt);
    ShipFile("Data/MapData/5.xml", "<root><First><portal><p id=\"?\"/></portal></First></root>");
    EXPECT_EQ(router().AnalysePath(5, 1), std::nullopt);
    ExpectErrors(1);
}

TEST_F(Routes, LeadToTheNearestPortalThatCanBeReached) {
    const Vec3 near{13, 0, 0}, far{11, 0, 0};  // both lead to map 2
    for (const bool isCutOff : {false, true}) {
        player->way.clear();
        player->cutOff = isCutOff ? std::optional(near) : std::nullopt;
        player->node()->SetPosition({40, 0, 0});
        MapMgr::Instance()->EnterMapId = 1;
        router().StartPathFinder(4, {7, 0, 7}, true);
        EXPECT_EQ(router().NextPortal(), isCutOff ? far : near);
        EXPECT_EQ(router().Goals(), std::vector{isCutOff ? far : near});
        Load(2, false);
        EXPECT_EQ(player->way, (std::vector<Vec3>{isCutOff ? far : near, {21, 0, 0}}));
    }
}

// Shipped maps have their portals in a scrambled file of their own.
TEST_F(Routes, LeadThroughShippedMaps) {
    LuaMgr::DoString("maps[6] = {path = 'grid'}");
    CommonTools::textEncode = true;
    std::string portals(
        {3, 1, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 2, 0, 0, 0, char(0xE8), 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0});
    ShipFile("Data/MapData/6_portal.bytes", CommonTools::TextDecode(portals));
    const auto way = router().AnalysePath(6, 2);
    ASSERT_TRUE(way);
    EXPECT_EQ(way->at(0).place, Vec3(1, 0, 0));
}

TEST_F(Routes, LogAnUnreachableMapOnce) {
    router().StartPathFinder(4, {7, 0, 7}, true);
    for (int i = 0; i < 2; ++i) router().StartPathFinder(5, {7, 0, 7}, true);
    Load(2, false);
    EXPECT_EQ(player->way, (std::vector<Vec3>{{11, 0, 0}}));  // the first journey is over
    MapMgr::Instance()->EnterMapId = 1;
    constexpr const char* kLine = "Missing content: no portal leads from the map 1 to the map 5";
    EXPECT_EQ(std::ranges::count(log, kLine, &engine::LogEntry::text), 1);
}

TEST_F(Routes, ContinueAfterEachLoad) {
    for (bool arrives : {false, true}) {
        player->way.clear();
        MapMgr::Instance()->EnterMapId = 1;
        router().StartPathFinder(4, {7, 0, 7}, true);
        EXPECT_EQ(player->way.size(), 1u);
        Load(2, arrives);
        EXPECT_EQ(player->way.size(), arrives ? 1u : 2u);
        Arrive();
        EXPECT_EQ(player->way.size(), 2u);
        EXPECT_EQ(router().NextPortal(), Vec3(21, 0, 0));
        Load(4, arrives);
        Arrive();
        EXPECT_EQ(router().NextPortal(), std::nullopt);
        EXPECT_EQ(player->way, (std::vector<Vec3>{{11, 0, 0}, {21, 0, 0}, {7, 0, 7}}));
        Load(1, arrives);
        Arrive();
        EXPECT_EQ(player->way.size(), 3u);  // the journey is over
    }
}

TEST_F(Routes, EndWhenThePlayerDecidesOtherwise) {
    for (const bool steers : {true, false}) {
        player->way.clear();
        MapMgr::Instance()->EnterMapId = 1;
        router().StartPathFinder(4, {7, 0, 7}, true);
        steers ? Fire(GE_JOYSTICK_DOWN) : PlayerData::Instance()->StopMove();
        router().OnRefusal(false);  // of a portal that the player has passed
        Load(2, false);
        EXPECT_EQ(player->way.size(), 1u);
    }

    MapMgr::Instance()->EnterMapId = 1;
    PlayerData::Instance()->MovoToMap(2);
    Load(2, false);
    EXPECT_EQ(player->way.size(), 2u);  // goes to the map only, not to a position
    router().StartPathFinder(2, {}, false);
    EXPECT_EQ(player->way.size(), 2u);

    player->canWalk = false;
    router().StartPathFinder(4, {}, true);
    player->canWalk = true;
    Load(4, false);
    EXPECT_EQ(player->way.size(), 2u);

    MapMgr::Instance()->EnterMapId = 1;
    router().StartPathFinder(4, {7, 0, 7}, true);
    Fire(GE_CLEANUP_USER_DATA);
    Load(2, false);  // the next role enters this map
    EXPECT_EQ(player->way.size(), 3u);
}

// A fight, a death or a call by the server ends a journey: the player mustn't run off after a later load. The load
// of the map where the player already is repeats the last one, if the server doesn't know yet that the player is
// there.
TEST_F(Routes, EndWhenThePlayerLeavesTheMapInAnotherWay) {
    const struct {
        const char* name;
        Vec3 at;  // when the load begins
        int map;
        bool isConfirmed;
        std::size_t walks;
    } cases[] = {
        {"through the portal", {13, 0, 5}, 2, true, 2},
        {"through the portal, after a correction", {25, 0, 5}, 2, true, 2},
        {"called to the next map", {50, 0, 0}, 2, true, 1},
        {"called away beside the portal", {11, 0, 0}, 3, true, 1},
        {"called to the start of the map", {50, 0, 0}, 1, true, 1},
        {"the same load again", {50, 0, 0}, 1, false, 2},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        BeginLoad(1, false);
        if (c.isConfirmed) Fire(GE_SC_MAINPLAYER_ENTER_SCENE);
        player->way.clear();
        router().StartPathFinder(4, {7, 0, 7}, true);
        player->node()->SetPosition(c.at);
        BeginLoad(c.map, false);
        EXPECT_EQ(player->way.size(), c.walks);
    }
}

// The player has entered a portal and is then sent elsewhere, before the server's answer arrives.
TEST_F(Routes, BeginOnTheMapToWhichAPortalHasJustLed) {
    PlayerData::Instance()->SetIsInPortal(true);
    router().StartPathFinder(4, {7, 0, 7}, true);
    BeginLoad(3, false);
    EXPECT_EQ(player->way, (std::vector<Vec3>{{11, 0, 0}, {30, 0, 0}}));
    BeginLoad(1, false);  // called away
    EXPECT_EQ(player->way.size(), 2u);
}

// A player taps on a quest while the old map still shows, because the next one is about to load.
TEST_F(Routes, WaitForTheMapThatIsBeingEntered) {
    MapMgr& map = *MapMgr::Instance();
    for (const bool hasSameScene : {false, true}) {
        BeginLoad(1, false);
        Fire(GE_SC_MAINPLAYER_ENTER_SCENE);
        player->way.clear();
        map.EnterMapId = 2, map.IsLoading = !hasSameScene, map.IsSameMap = hasSameScene, map.hasArrived = false;
        router().StartPathFinder(4, {7, 0, 7}, true);
        EXPECT_TRUE(player->way.empty());
        Fire(GE_BEGIN_LOADSCENE);
        map.Arrive();
        map.IsLoading = false;
        Fire(GE_LOADSCENE_FINISH);
        EXPECT_EQ(player->way, (std::vector<Vec3>{{21, 0, 0}}));
    }
}

// ---- walks for the scripts

class AutoMove : public Routes {
protected:
    AutoPathFindMgr& finder() { return *CoreEntry::gAutoPathFindMgr(); }
    AutoPathFindMgr::FinishAction Note() {
        return [this](int type, EventParameterPtr data) {
            results.push_back(type);
            given = data;
        };
    }
    EventParameterPtr Data(int number) {
        EventParameterPtr data = EventParameter::Get(number);
        data->stringParameter = "shop";
        data->intParameter1 = 2, data->intParameter2 = 3;
        data->longParameter = 4, data->longParameter1 = 5, data->longParameter2 = 6;
        return data;
    }
    std::vector<int> results;
    EventParameterPtr given;
};

TEST_F(AutoMove, CallsBackWhenThePlayerArrives) {
    TaskMgr::Instance()->bRunAndTasking = true;  // on the way to a quest's goal
    EXPECT_TRUE(finder().AutoMoveToPos({50, 0, -50}, 0, Note(), Data(5), 3, false));
    EXPECT_FALSE(TaskMgr::Instance()->bRunAndTasking);
    EXPECT_EQ(player->way, std::vector<Vec3>({{50, 0, -50}}));
    player->node()->SetPosition({40, 0, -50});
    Step();
    EXPECT_TRUE(results.empty());
    player->node()->SetPosition({47, 99, -50});
    MapMgr::Instance()->IsLoading = true;
    Step();
    EXPECT_TRUE(results.empty());
    MapMgr::Instance()->IsLoading = false;
    Step(0.1);
    EXPECT_EQ(results, std::vector{0});
    EXPECT_FALSE(player->AutoPathFind()) << "it stops at the distance that the script wants";
    EXPECT_EQ(given->intParameter, 5);
    EXPECT_EQ(given->stringParameter, "shop");
    EXPECT_EQ(std::tuple(given->intParameter1, given->intParameter2, given->longParameter, given->longParameter1),
              std::tuple(2, 3, 4, 5));

    // The scripts may pass the data of the last action with the next call.
    finder().AutoMoveToPos({0, 0, 0}, 0, Note(), given, 3, false);
    player->node()->SetPosition({});
    Step();
    EXPECT_EQ(given->stringParameter, "shop");
    EXPECT_EQ(given->longParameter2, 6);
}

TEST_F(AutoMove, CallsBackOnceEvenWhenTheActionThrows) {
    ExpectErrors(1);
    const auto fails = [this](int type, EventParameterPtr) {
        results.push_back(type);
        throw std::runtime_error("a script's error");
    };
    finder().AutoMoveToPos({50, 0, -50}, 0, AutoPathFindMgr::FinishAction(fails), nullptr, 3, false);
    player->node()->SetPosition({50, 0, -50});
    Step(0.1);
    EXPECT_EQ(results, std::vector{0});
}

TEST_F(AutoMove, CallsBackWhenTheWalkEndsElsewhere) {
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    finder().AutoMoveToPos({50, 0, 0}, 1, Note(), nullptr, 3, false);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight()) << "it would lead the player elsewhere";
    player->SetFinds(false);
    EXPECT_EQ(results, std::vector{1});

    finder().AutoMoveToPos({50, 0, 0}, 1, Note(), nullptr, 3, false);
    finder().AutoMoveToPos({60, 0, 0}, 1, Note(), nullptr, 3, false);  // also calls the action of the walk before
    EXPECT_EQ(results, (std::vector{1, 1}));
    finder().AutoMoveToPos({70, 0, 0}, 1, Note(), nullptr, 3, true);  // drops the action of the walk before
    EXPECT_EQ(results, (std::vector{1, 1}));
    Fire(GE_CLEANUP_USER_DATA);
    player->node()->SetPosition({70, 0, 0});  // the next role walks past the old target
    player->SetFinds(true);
    Step();
    EXPECT_EQ(results, (std::vector{1, 1}));
    EXPECT_TRUE(player->AutoPathFind());
}

// The player still stands on the old map, perhaps where the target is on the next one.
TEST_F(AutoMove, CallsBackAfterAWalkThatWasOrderedDuringAChangeOfMaps) {
    MapMgr& map = *MapMgr::Instance();
    for (const bool hasSameScene : {false, true}) {
        results.clear();
        map.IsLoading = !hasSameScene, map.IsSameMap = hasSameScene, map.hasArrived = false;
        player->node()->SetPosition({50, 0, 0});
        finder().AutoMoveToPos({50, 0, 0}, 1, Note(), nullptr, 3, false);
        Step(1);
        EXPECT_TRUE(results.empty());
        map.Arrive();
        map.IsLoading = false;
        player->node()->SetPosition({});
        Fire(GE_LOADSCENE_FINISH);
        Step(1);
        EXPECT_TRUE(results.empty());
        player->node()->SetPosition({50, 0, 0});
        Step();
        EXPECT_EQ(results, std::vector{0});
    }
}

TEST_F(AutoMove, CallsBackInTheNextFrameWhenTheWalkCannotStart) {
    player->canWalk = false;
    int tries = 0;
    const AutoPathFindMgr::FinishAction retry = [&](int type, EventParameterPtr) {
        results.push_back(type);
        if (++tries < 3) finder().AutoMoveToPos({50, 0, 0}, 1, retry, nullptr, 3, false);
    };
    EXPECT_TRUE(finder().AutoMoveToPos({50, 0, 0}, 1, retry, nullptr, 3, false));
    for (int frame = 0; frame < 5; ++frame) {
        EXPECT_EQ(results, std::vector(std::size_t(std::min(frame, 3)), 1));
        Step();
    }
}

// The scripts order new walks at any time, also from the action of another walk.
TEST_F(AutoMove, CallsTheActionOfEachWalkOnce) {
    const auto go = [&](float x, AutoPathFindMgr::FinishAction action) {
        finder().AutoMoveToPos({x, 0, 0}, 1, std::move(action), nullptr, 3, false);
    };
    std::string ended;
    const auto note = [&](char walk) {
        return [&, walk](int type, EventParameterPtr) { ended += std::string{walk} + std::to_string(type) + " "; };
    };
    go(50, [&](int type, EventParameterPtr) {
        note('a')(type, nullptr);
        go(60, note('b'));
    });
    player->node()->SetPosition({50, 0, 0});
    Step();
    EXPECT_EQ(ended, "a0 ");
    player->node()->SetPosition({60, 0, 0});
    Step();
    EXPECT_EQ(ended, "a0 b0 ");

    ended.clear();
    go(80, [&](int type, EventParameterPtr) {
        note('a')(type, nullptr);
        go(90, note('b'));
    });
    go(100, note('c'));  // ends the first walk, whose action orders another one
    player->node()->SetPosition({100, 0, 0});
    Step(0.1);
    EXPECT_EQ(ended, "a1 b1 c0 ");
}

TEST_F(AutoMove, CallsBackAfterAFlight) {
    const auto answer = [](int result) {
        VRN_MoveMsgHub::bFly = false;
        Fire(GE_TELEPORT, [&](EventParameter& p) { p.intParameter1 = result; });
    };
    EXPECT_TRUE(finder().AutoFlyToPos({80, 0, 0}, 2, Note(), nullptr, 3));
    EXPECT_TRUE(VRN_MoveMsgHub::bFly);  // the request has been sent
    EXPECT_FALSE(finder().AutoMoveToPos({80, 0, 0}, 1, Note(), nullptr, 3, true));
    EXPECT_FALSE(finder().AutoFlyToPos({80, 0, 0}, 1, Note(), nullptr, 3));
    Step(1);
    answer(0);
    Step(1);
    MapMgr::Instance()->IsLoading = true;
    Step(10);
    MapMgr::Instance()->IsLoading = false;
    EXPECT_TRUE(results.empty());  // the player isn't on the new map yet
    MapMgr::Instance()->EnterMapId = 2;
    player->node()->SetPosition({80, 0, 0});
    Step();
    EXPECT_EQ(results, std::vector{0});
    finder().AutoMoveToPos({50, 0, 0}, 2, Note(), nullptr, 3, false);
    player->SetFinds(false);  // the player stops this walk, which has nothing to do with the flight
    EXPECT_EQ(results, (std::vector{0, 1}));
    results.pop_back();

    finder().AutoFlyToPos({0, 0, 0}, 1, Note(), nullptr, 3);
    answer(-1);  // the server refuses
    Step();
    EXPECT_EQ(results, (std::vector{0, 1}));
    finder().AutoFlyToPos({76, 0, 0}, 2, Note(), nullptr, 3);
    answer(0);
    Step(10);  // the player was put elsewhere
    EXPECT_EQ(results, (std::vector{0, 1, 1}));
    finder().AutoFlyToPos({83.5f, 0, 0}, 2, Note(), nullptr, 3);  // too near: the client itself refuses
    Step();
    EXPECT_EQ(results, (std::vector{0, 1, 1, 1}));
}

}  // namespace
