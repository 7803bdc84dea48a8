#include <cstdlib>
#include <mutex>
#include <set>

#include "activities/arena/arena_mgr.h"
#include "client/plays_on.h"
#include "core/common_tools.h"
#include "engine/services/tcp_socket.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "net/manager.h"
#include "net/server_list.h"
#include "platform/sdk_mgr.h"
#include "sample_servers/listener.h"
#include "script/lua_mgr.h"

namespace {

// A player who leaves the game through the menu can enter it again.
TEST_F(PlaysOn, AfterLeavingThroughTheMenu) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 60))
        << Lines();
    LeaveTheGame();
    ASSERT_TRUE(Until([&] { return Told("Plays ") && IsInMap(kQingyun); }, 60)) << Lines();
}

// A player takes a minute and a half to choose a role, and the connection is lost meanwhile.
TEST_F(PlaysOn, AtTheRoleSelectionAfterALostConnection) {
    Replace("Lua/Login/UIRoleSelect.lua", "    if roles.RoleNum == 0 ",
            "    if thinks then return end\n    if roles.RoleNum == 0 ");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    LuaMgr::DoString("thinks = true");
    LeaveTheGame();
    const auto isChoosing = [] { return MapMgr::Instance()->CurMapType() == MapMgr::Map_SelectRole; };
    ASSERT_TRUE(Until([&] { return isChoosing() && !MapMgr::Instance()->IsLoading; }, 60)) << Lines();
    world.server.Cut();
    Wait(90);
    EXPECT_TRUE(isChoosing()) << Lines();
    EXPECT_EQ(world.server.Count(MsgData_cReconnect::kId), 1);
    EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), 1);
    ExpectErrorsOfLostLinks();
}

// With OPEN_NEW_RECONNECT = 0, the client shows a dialog while the connection is lost.
TEST_F(PlaysOn, InTheOldReconnectMode) {
    Replace("Data/CommonSetting.text", "OPEN_NEW_RECONNECT = 1", "OPEN_NEW_RECONNECT = 0");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    LuaMgr::DoString("ModelManager.Answers.Update = function() end");  // the sample player taps no dialogs
    const auto isTold = [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); };
    const int lost = Me().connection;
    world.server.Cut();
    ASSERT_TRUE(Until(isTold, 60)) << Lines();
    ASSERT_TRUE(Until([&] { return !isTold() && Me().connection != lost && IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), 1);  // the login was resumed

    // Somebody else logs in with the account, and the player stays without a connection.
    MsgData_sCloseLink taken;
    taken.m_i4reason = 1;
    Tell(taken);
    ASSERT_TRUE(Until(isTold, 20)) << Lines();
    MainPanelMgr::Instance()
        ->GetDialog("UICommonTk")
        ->node()
        ->DeepFindChild("Cancel")
        ->Get<engine::Button>()
        ->Click();
    Wait(20);
    EXPECT_FALSE(isTold());
    EXPECT_EQ(world.server.Connections(), 2);
    ExpectErrorsOfLostLinks();
}

TEST_F(PlaysOn, AfterMaintenanceAndWhenTheServerHasMoved) {
    const std::string port = std::to_string(world.server.Port());
    PublishServers("show=\"1\" state", "show=\"0\" state");
    ASSERT_TRUE(Until([&] { return Told("offers no game server"); }, 60)) << Lines();
    const engine::Node& login = *MainPanelMgr::Instance()->GetPanel("LoginPanel")->node();
    EXPECT_TRUE(login.DeepFindChild("ServerName")->Get<engine::Text>()->text.starts_with("The list offers no"));
    PublishServers("show=\"0\" state", "show=\"1\" state");
    PublishServers(port, "1");
    ASSERT_TRUE(Until([&] { return Told("connect game server failed"); }, 60)) << Lines();
    const engine::Node& hint = *MainPanelMgr::Instance()->GetDialog("UIHint")->node();
    EXPECT_EQ(hint.DeepFindChild("Note")->Get<engine::Text>()->text, "No connection to the server. Trying again");
    PublishServers("port=\"1\"", "port=\"" + port + "\"");
    PublishServers("127.0.0.1", "no such host");
    ASSERT_TRUE(Until([&] { return Told("no such host can't be found"); }, 60)) << Lines();
    PublishServers("no such host", "127.0.0.1");
    PublishServers("id=\"1\" name=\"This", "id=\"3\" name=\"This");  // the first server had no role of the player
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();

    Wait(15);  // the client loads the list at most every 15 seconds
    LuaMgr::DoString("ModelManager.Connection.server.port = 1");  // the address before the server has moved
    world.server.Cut();
    // The client notices the loss with its next message, at most 5 seconds later.
    EXPECT_TRUE(Until([&] { return world.server.Connections() == 2 && IsInMap(kQingyun); }, 10)) << Lines();
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

// The game server has moved, and nobody answers at its old address, because the machine is off. The new list
// arrives during an attempt to connect, which would take 20 seconds.
TEST_F(PlaysOn, WhenTheServersOldMachineIsOff) {
    const sample::Listener off(0, 0);
    engine::TcpSocket first;  // fills the listener's queue, so that it doesn't accept the client
    first.Connect("127.0.0.1", off.port());
    const std::string port = "port=\"" + std::to_string(world.server.Port());
    const std::string old = "port=\"" + std::to_string(off.port());
    const auto state = [] {
        return LuaMgr::DoString("return ModelManager and ModelManager.Connection.state")[0].As<std::string>();
    };
    const auto loadList = [] {
        ServerList::Instance()->Distrust();
        ServerList::Instance()->LoadServerList("");
    };
    for (const bool hasRole : {false, true}) {
        SCOPED_TRACE(hasRole);
        PublishServers(port, old);
        if (hasRole) {
            loadList();
            world.server.Cut();
        }
        ASSERT_TRUE(Until([&] { return state() == "connecting"; }, 60)) << Lines();
        Wait(1);
        PublishServers(old, port);
        if (!hasRole) PublishServers("id=\"1\" name=\"This", "id=\"3\" name=\"This");
        loadList();
        EXPECT_TRUE(Until([&] { return CoreEntry::netMgr()->IsNetConnectted(); }, 2)) << Lines();
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    }
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

// Each role belongs to one game server. New servers open, old ones accept no new players and are merged in the
// end. The client must choose the server that has the role.
TEST_F(PlaysOn, OnTheServerThatHasTheRole) {
    const auto lastServer = [&] {
        u32 id = 0;
        for (const sample::GameRequest& request : world.server.Requests())
            if (request.cmd == VRNMsgData_cLogin::kId)
                id = sample::Unpack<VRNMsgData_cLogin>(request.body).ServerID;
        return id;
    };
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const std::string port = std::to_string(world.server.Port());
    PublishServers("show=\"1\" state=\"1\" advice=\"1\"/>",
                   "show=\"0\"/><item id=\"2\" ip=\"127.0.0.1\" port=\"" + port + "\" show=\"1\" advice=\"1\"/>");
    Restart();
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_EQ(lastServer(), 1u);

    PublishServers("id=\"1\" name=\"This", "id=\"3\" name=\"This");
    LuaMgr::DoString("ModelManager.Connection.server.port = 1");  // the role's server can't be reached any more
    world.server.Cut();
    ASSERT_TRUE(Until([&] { return Told("isn't on the list of servers"); }, 60)) << Lines();
    Restart();
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_EQ(lastServer(), 2u);

    // The recommended server is full: it refuses newcomers at the login, or when they create a role.
    const auto refuse = [&](const auto& answer) {
        return [this, answer](const sample::GameRequest& request) {
            world.server.SendTo(request.connection, answer.kId, answer);
        };
    };
    MsgData_sLogin login;
    MsgData_sCreateRole role;
    login.ResultCode = role.Result = 7;
    world.server.Handle(VRNMsgData_cLogin::kId, refuse(login));
    world.server.Handle(MsgData_cCreateRole::kId, refuse(role));
    Stop();
    Start("newcomer");
    ASSERT_TRUE(Until([&] { return Told("The login was refused"); }, 60)) << Lines();
    PublishServers("id=\"2\"", "id=\"4\"");
    ASSERT_TRUE(Until([&] { return lastServer() == 4; }, 30)) << Lines();
    world.server.Handle(VRNMsgData_cLogin::kId, nullptr);
    ASSERT_TRUE(Until([&] { return Told("refused the new role"); }, 60)) << Lines();
    PublishServers("id=\"4\"", "id=\"5\"");
    ASSERT_TRUE(Until([&] { return lastServer() == 5; }, 60)) << Lines();
    world.server.Handle(MsgData_cCreateRole::kId, nullptr);
    EXPECT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
}

// Somebody else logs in with the same account. Only the player can decide which of the two clients continues, so a
// dialog asks.
TEST_F(PlaysOn, WhenTheAccountIsUsedElsewhere) {
    MsgData_sCloseLink taken;
    taken.m_i4reason = 1;
    const auto isAsked = [] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); };
    const auto button = [](const char* name) {
        return MainPanelMgr::Instance()->GetDialog("UICommonTk")->node()->DeepFindChild(name);
    };
    const auto logins = [&] { return world.server.Count(VRNMsgData_cLogin::kId); };

    // Before the player is in the game, the dialog offers only "Ok": there is no game to stay in.
    world.server.HandleNext(VRNMsgData_cLogin::kId, [&](const sample::GameRequest& request) {
        world.server.SendTo(request.connection, MsgData_sCloseLink::kId, taken);
    });
    ASSERT_TRUE(Until(isAsked, 60)) << Lines();
    EXPECT_FALSE(button("Cancel")->Owner()->Active());
    button("Ok")->Get<engine::Button>()->Click();
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();

    Tell(taken);
    ASSERT_TRUE(Until(isAsked, 20)) << Lines();
    EXPECT_TRUE(button("Cancel")->Owner()->Active());
    button("Ok")->Get<engine::Button>()->Click();
    ASSERT_TRUE(Until([&] { return logins() == 3 && IsInMap(kQingyun); }, 60)) << Lines();

    Tell(taken);
    ASSERT_TRUE(Until(isAsked, 20)) << Lines();
    button("Cancel")->Get<engine::Button>()->Click();
    Wait(40);
    EXPECT_FALSE(isAsked());
    engine::SetPaused(true);  // the player leaves the app and returns to it
    engine::SetPaused(false);
    ASSERT_TRUE(Until(isAsked, 20)) << Lines();
    EXPECT_EQ(logins(), 3);
    button("Ok")->Get<engine::Button>()->Click();
    ASSERT_TRUE(Until([&] { return logins() == 4 && IsInMap(kQingyun); }, 60)) << Lines();

    Tell(taken);
    ASSERT_TRUE(Until(isAsked, 20)) << Lines();
    button("Cancel")->Get<engine::Button>()->Click();
    Wait(2);
    LeaveTheGame();  // this works without a connection, too
    EXPECT_TRUE(Until([&] { return logins() == 5 && IsInMap(kQingyun); }, 60)) << Lines();
    ExpectErrorsOfLostLinks();
}

// Another client logs in with the same account while this one enters the game. No other message arrives then.
TEST_F(PlaysOn, WhenTheAccountIsUsedElsewhereDuringALoad) {
    using Fate = sample::GameServer::Fate;
    MsgData_sCloseLink taken;
    taken.m_i4reason = 1;
    for (const i16 last : {MsgData_sEnterGame::kId, MsgData_sMeInfo::kId, MsgData_sEnterScene::kId,
                           MsgData_sMainPlayerEnterScene::kId}) {
        SCOPED_TRACE(int(last));
        std::atomic<bool> isOver = false;
        world.server.Disturb([&](i16 cmd) {
            if (isOver) return Fate::GetsLost;
            isOver = cmd == last;
            return Fate::Arrives;
        });
        ASSERT_TRUE(Until([&] { return bool(isOver); }, 60)) << Lines();
        world.server.Disturb({});
        world.server.Send(MsgData_sCloseLink::kId, taken);
        ASSERT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("UICommonTk"); }, 60)) << Lines();
        const engine::Node* dialog = MainPanelMgr::Instance()->GetDialog("UICommonTk")->node();
        dialog->DeepFindChild("Ok")->Get<engine::Button>()->Click();
    }
    EXPECT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    ClearLog();  // the lost messages cause errors in the log
}

// While the client is connecting to another game server, it must not reconnect to the old one.
TEST_F(PlaysOn, DuringAndAfterAVisitToAnotherServer) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const auto isLinked = [] { return CoreEntry::netMgr()->IsNetConnectted(); };
    const auto isHome = [&](int resumes) {
        const auto resumed = [&] { return world.server.Count(MsgData_cReconnect::kId) == resumes; };
        return Until([&] { return isLinked() && resumed() && IsInMap(kQingyun); }, 60);
    };
    NetLogicGame& front = *NetLogicGame::Instance();
    {
        const sample::Listener silent(0, 0);
        engine::TcpSocket first;  // fills the listener's queue, so that it doesn't accept the client
        first.Connect("127.0.0.1", silent.port());
        front.ConnectCross("127.0.0.1", silent.port());
        Wait(15);
        EXPECT_EQ(front.GetNowConnectPort(), silent.port()) << "the client gave up this connection too early";
        ASSERT_TRUE(isHome(1)) << Lines();
        EXPECT_FALSE(front.IsCrossLinking);
    }
    sample::GameServer other;
    front.ConnectCross("127.0.0.1", other.Port());
    ASSERT_TRUE(Until([&] { return isLinked() && other.Connections() == 1; }, 20)) << Lines();
    Wait(5);
    EXPECT_TRUE(front.IsCrossLinking);
    EXPECT_EQ(other.Connections(), 1);
    other.Cut();  // the client returns to the old server
    ASSERT_TRUE(isHome(2)) << Lines();

    // The scripts that return the player to the old server may forget to report the arrival.
    front.ConnectCross("127.0.0.1", other.Port());
    ASSERT_TRUE(Until([&] { return isLinked() && other.Connections() == 2; }, 20)) << Lines();
    front.ConnectBackByCrossEnd("127.0.0.1", world.server.Port());
    ASSERT_TRUE(Until(isLinked, 20)) << Lines();
    EXPECT_FALSE(front.IsCrossLinking);
    world.server.Cut();
    EXPECT_TRUE(isHome(3)) << Lines();
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

// A message from the game server is lost at the login, during a map change, in the arena or after a death.
// Afterwards the player must still gain experience.
TEST_F(PlaysOn, AfterTheLossOfAnyMessage) {
    using Fate = sample::GameServer::Fate;
    std::mutex lock;
    std::set<i16> sent;
    world.server.Disturb([&](i16 cmd) {
        std::lock_guard guard(lock);
        sent.insert(cmd);
        return Fate::Arrives;
    });
    ASSERT_TRUE(Until([&] { return Me().level >= 4 && !Me().loads; }, 1200)) << Lines();
    const auto known = [&] {
        std::lock_guard guard(lock);
        return std::vector(sent.begin(), sent.end());
    }();
    EXPECT_GT(known.size(), 40u);

    const std::pair<const char*, std::function<void()>> kMoments[] = {
        {"at the login", [] { CoreEntry::netMgr()->Reconnect()->RequestToLogin(); }},
        {"during a map change", [&] { SendToTheOtherMap(); }},
        {"in the arena", [&] { ArenaMgr::Instance()->SendReqChallenge(1); }},
        {"while dead", [&] { Kill(); }},
    };
    const char* only = std::getenv("ONLY");
    const char* every = std::getenv("EVERY");  // EVERY=1 tries all messages, which takes some minutes
    const std::size_t step = every ? std::size_t(std::atoi(every)) : 23;
    std::size_t number = 0;
    for (const i16 cmd : known)
        for (const auto& [moment, begin] : kMoments) {
            if (number++ % step || (only && std::atoi(only) != cmd)) continue;
            SCOPED_TRACE(engine::Format("{0} {1}", int(cmd), moment));
            ClearLog();
            std::atomic<bool> isDue = true;
            world.server.Disturb(
                [&](i16 next) { return next == cmd && isDue.exchange(false) ? Fate::GetsLost : Fate::Arrives; });
            const auto wins = [&] { return Me().level * 1e6 + Me().exp; };
            const double before = wins();
            begin();
            const auto playsOn = [&] { return wins() > before && IsInMap(Body().map); };
            EXPECT_TRUE(Until(playsOn, 200) || (LeaveTheGame(), Until(playsOn, 200))) << Lines();
            world.server.Disturb({});
        }
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

// The message that sends the player to another map is lost.
TEST_F(PlaysOn, AfterTheLossOfAMapChange) {
    using Fate = sample::GameServer::Fate;
    const auto loseNextMap = [&] {
        world.server.Disturb([isDue = std::make_shared<std::atomic<bool>>(true)](i16 cmd) {
            return cmd == MsgData_sEnterScene::kId && isDue->exchange(false) ? Fate::GetsLost : Fate::Arrives;
        });
    };
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    Kill();
    ASSERT_TRUE(Until([&] { return Player()->IsDeath(); }, 5)) << Lines();
    loseNextMap();
    SendToTheOtherMap();
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge) && !Player()->IsDeath(); }, 60)) << Lines();

    ArenaMgr::Instance()->SendReqChallenge(1);
    ASSERT_TRUE(Until([&] { return IsInMap(kArena); }, 60)) << Lines();
    loseNextMap();
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge); }, 120)) << Lines();
}

// The player logs in through the phone's channel. Each of its calls stays unanswered, is refused, or fails.
struct OverTheChannel : PlaysOn {
    void SetUp() override {
        PlaysOn::SetUp();
        Replace("Data/UpSetting.text", "useThirdPartyLogin = 0", "useThirdPartyLogin = 1");
        // The sample player would upload a portrait within a second, but these tests have no server for it.
        Replace("Lua/Play/AutoPlay.lua", "AutoPlay:Update()", "AutoPlay:Rests()");
    }
    // The channel reports a login.
    static void LogInAs(const std::string& account) {
        engine::SendFromHost("ThirdPartyObj", "LoginCallback",
                             R"({"re":1,"uid":")" + account +
                                 R"(","token":"t","deviceId":"d","packageName":"p","uuid":"u","isShowCF":"0"})");
    }
    std::string Account() { return CommonTools::BytesToString(Me().account); }
};

TEST_F(OverTheChannel, ThePlayerLogsInWithoutTheFirstAnswer) {
    DisturbChannel("doInit", 0);
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_TRUE(Told("The phone's channel has not started"));
    ExpectErrors(1);
}

TEST_F(OverTheChannel, ThePlayerLogsInAfterAnyFailedCall) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    for (const char* method : {"doLogin", "doLogout"})
        for (const int how : {0, 1, 2}) {
            SCOPED_TRACE(engine::Format("{0} {1}", method, how));
            DisturbChannel(method, how);
            const int logins = world.server.Count(VRNMsgData_cLogin::kId);
            SDKMgr::Instance()->Logout();
            ASSERT_TRUE(Until(
                [&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins && IsInMap(kQingyun); }, 120))
                << Lines();
            EXPECT_TRUE(disturbed);
        }
    ExpectErrors(2);
}

// The channel's login screen covers the client, which is paused meanwhile. The player needs two minutes there, and
// the answer arrives some seconds after the client is back.
TEST_F(OverTheChannel, ThePlayerTakesTimeToLogIn) {
    int screens = 0;
    dynamic_cast<engine::AnsweringHost&>(engine::Host()).answers["doLogin"] = [&](const engine::HostValues&) {
        ++screens;
        return engine::HostValue();
    };
    ASSERT_TRUE(Until([&] { return screens > 0; }, 60)) << Lines();
    engine::SetPaused(true);
    Wait(120);
    engine::SetPaused(false);
    Wait(10);
    EXPECT_EQ(screens, 1);
    LogInAs("lin");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_EQ(screens, 1);
}

// Another account is reported during the game, without a logout before.
TEST_F(OverTheChannel, TheClientChangesToTheAccountThatTheChannelReports) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    const int logins = world.server.Count(VRNMsgData_cLogin::kId);
    LogInAs("lin");  // the same account
    Wait(5);
    EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), logins);
    LogInAs("eve");
    ASSERT_TRUE(Until([&] { return Account() == "eve" && IsInMap(kQingyun); }, 60)) << Lines();
    SendToTheOtherMap();
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    LogInAs("lin");
    EXPECT_TRUE(Until([&] { return Account() == "lin" && IsInMap(Body().map); }, 60)) << Lines();
}

// Each account returns to the server where it has played, although another one is recommended by then.
TEST_F(OverTheChannel, EachAccountHasItsOwnServer) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_EQ(RoleMgr::Instance()->ServerName, "This machine");
    // Adds a second server at the same address. It is recommended to new players.
    std::string servers = engine::ReadFile(folder / "resources/Data/ServerList.xml").value();
    std::string server = servers.substr(servers.rfind("<item"));
    server.resize(server.find('>') + 1);
    std::string other = server;
    other.replace(other.find("id=\"1\""), 6, "id=\"2\"");
    PublishServers(server, other + server);
    ServerList::Instance()->Distrust();
    for (const auto& [account, id] : {std::pair("eve", 2), {"lin", 1}, {"eve", 2}}) {
        LogInAs(account);
        ASSERT_TRUE(Until([&] { return Account() == account && IsInMap(kQingyun); }, 60)) << Lines();
        EXPECT_EQ(RoleMgr::Instance()->ServerId, id) << account;
    }
}

TEST_F(OverTheChannel, ALogoutDuringALoadFollowsAfterIt) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    SendToTheOtherMap();
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    const int logins = world.server.Count(VRNMsgData_cLogin::kId);
    engine::SendFromHost("ThirdPartyObj", "LogoutCallback", R"({"re":1})");
    EXPECT_TRUE(Until([&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins; }, 60)) << Lines();
}

}  // namespace
