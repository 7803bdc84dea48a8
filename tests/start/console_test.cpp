/*
 * Checks what ConsolePlayer tells the operator of a server about connections, the start and the
 * list of servers. The fixture adds one such component and connects the client to the test server,
 * whose behaviour changes between two connections. TakeLines hands over the lines told so far and
 * removes them, so a check compares only what is new.
 */
#include "start/console_player.h"

#include "engine/objects/scene.h"
#include "kit/front_world.h"

namespace {

class Console : public FrontWorld {
protected:
    void SetUp() override {
        FrontWorld::SetUp();
        Settings("HEART_BEAT_CHECK = 1\nHEART_BEAT_GAP = 5\nHEART_BEAT_TIMEOUT = 10\nHEART_BEAT_LOST_MAX = 1");
        engine::NewObject("console")->Add<ConsolePlayer>();
    }
    void Connect() {
        // Counted before the call, so that WaitForLink can tell the new connection from earlier
        // ones in the same test.
        const int before = server.Connections();
        front().connectGame("127.0.0.1", server.Port());
        WaitForLink(before);
    }
    std::string Told() {  // the start of each line
        std::string told;
        // Cutting at 31 characters drops what varies, such as the time after "answers within ".
        for (const std::string& line : TakeLines())
            if (line.find("game server") != line.npos) told += line.substr(0, 31) + "|";
        return told;
    }
};

// An operator whose own server doesn't answer heartbeats must learn why connections end.
TEST_F(Console, TellsHowTheServerAnswers) {
    const std::string connects = "Connecting to the game server|", connected = "Connected to the game server 12|",
                      silent = "The game server answered no hea|", answers = "The game server answers within |",
                      lost = "The connection to the game serv|";
    server.answersHeartBeats = false;
    Connect();
    EXPECT_EQ(Told(), connects + connected);
    engine::Clock::SetScale(1);
    Step(12, 0.1);
    EXPECT_FALSE(Net().IsNetConnectted());
    engine::Clock::SetScale(0.02f);

    server.answersHeartBeats = true;
    // The silence isn't reported when the link ends but during the next attempt, which is why
    // silent stands between connects and connected below.
    std::string told = Told();
    EXPECT_EQ(told, "");
    Connect();
    EXPECT_TRUE(Until([&] { return (told += Told()).find(answers) != told.npos; }));
    EXPECT_EQ(told, connects + silent + connected + answers);

    server.Send(MsgData_sCloseLink::kId, MsgData_sCloseLink());
    EXPECT_TRUE(Until([&] { return !Net().IsNetConnectted(); }));
    EXPECT_EQ(Told(), lost);
}

// An operator sees in the log how far the client has come.
TEST_F(Console, TellsTheStepsOfTheStart) {
    const auto after = [&](const char* scene) {
        engine::RegisterScene(scene, [] {});
        // Loading a scene would destroy the console, so it is kept across the change.
        engine::Persist(engine::Find("console"));
        engine::LoadScene(scene);
        Step();
        return TakeLines();
    };
    using Lines = std::vector<std::string>;
    TakeLines();
    EXPECT_EQ(after("VRN_SceneLua"), Lines{"Starting the scripts"});
    EXPECT_EQ(after("VRN_SceneLogin"), Lines{"The scripts are ready; fetching the list of game servers"});
    EXPECT_EQ(after("VRN_SceneRole"), Lines{});
    for (const bool connected : {true, false}) {
        const auto result = EventParameter::Get();
        result->objParameter = connected;
        Fire(GE_ConnectedGame, result);
        const Lines told = TakeLines();
        ASSERT_EQ(told.size(), connected ? 0u : 1u);
        EXPECT_TRUE(connected || told[0].find("doesn't answer") != told[0].npos);
    }
}

// `client --seconds` ends with another exit code when the player has entered no map.
TEST_F(Console, KnowsWhetherThePlayerHasEnteredAMap) {
    for (int run = 0; run < 2; ++run) {
        // The flag is static and still true from the first round, so the new component has to
        // reset it.
        engine::NewObject("console")->Add<ConsolePlayer>();
        EXPECT_FALSE(ConsolePlayer::hasEnteredMap);
        Fire(GE_LOADSCENE_FINISH);
        EXPECT_TRUE(ConsolePlayer::hasEnteredMap);
    }
    TakeLines();
    Fire(GE_SERVERLIST_FINISH);
    // Three consoles exist by now, one from SetUp and two from the loop above, and each tells the
    // number once.
    EXPECT_EQ(TakeLines(), std::vector<std::string>(3, "Game servers on the list: 0"));
}

}  // namespace
