#include <cstdlib>
#include <cstring>
#include <mutex>
#include <set>
#include <tuple>

#include "activities/arena/arena_mgr.h"
#include "assets/resource_publisher.h"
#include "client/play.h"
#include "engine/interface/widgets.h"
#include "engine/services/tcp_socket.h"
#include "handlers/net_logic_game.h"
#include "net/manager.h"
#include "net/server_list.h"
#include "platform/sdk_mgr.h"
#include "sample_servers/http_server.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// After each failure, the player must be able to play on without restarting the client.
struct PlaysOn : Play {
    void LeaveTheGame() {
        ClearLog();
        PanelBase* main = MainPanelMgr::Instance()->GetPanel("UIMain");
        if (!main) return;
        main->node()->Child("Menu")->Get<engine::Button>()->Click();
        main->node()->Child("Menu/Entries/Leave")->Get<engine::Button>()->Click();
    }
    // Changes the list of game servers. The client reads the new one when it loads the list again.
    void PublishServers(std::string_view from, std::string_view to) {
        Replace("Data/ServerList.xml", from, to);
        engine::Assets::SetFolder(folder / "resources");  // clears the cache
    }
};

// A player who leaves the game through the menu can enter it again.
TEST_F(PlaysOn, AfterLeavingThroughTheMenu) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 60))
        << Lines();
    LeaveTheGame();
    ASSERT_TRUE(Until([&] { return Told("Plays Wanderer") && IsInMap(kQingyun); }, 60)) << Lines();
}

TEST_F(PlaysOn, InTheOldReconnectMode) {
    Replace("Data/CommonSetting.text", "OPEN_NEW_RECONNECT = 1", "OPEN_NEW_RECONNECT = 0");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    world.server.Cut();
    ASSERT_TRUE(Until([&] { return world.server.Connections() == 2 && IsInMap(kQingyun); }, 60)) << Lines();
    ExpectErrorsOfLostLinks();
}

TEST_F(PlaysOn, AfterMaintenanceAndWhenTheServerHasMoved) {
    const std::string port = std::to_string(world.server.Port());
    PublishServers("show=\"1\" state", "show=\"0\" state");
    ASSERT_TRUE(Until([&] { return Told("offers no game server"); }, 60)) << Lines();
    PublishServers("show=\"0\" state", "show=\"1\" state");
    PublishServers(port, "1");
    ASSERT_TRUE(Until([&] { return Told("connect game server failed"); }, 60)) << Lines();
    PublishServers("port=\"1\"", "port=\"" + port + "\"");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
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
    NetLogicGame& front = *NetLogicGame::Instance();
    const auto isLinked = [] { return CoreEntry::netMgr()->IsNetConnectted(); };
    const auto isHome = [&](int resumes) {
        return Until([&] { return world.server.Count(MsgData_cReconnect::kId) == resumes && IsInMap(kQingyun); },
                     60);
    };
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
    ASSERT_TRUE(Until([&] { return other.Connections() == 1 && isLinked(); }, 20)) << Lines();
    Wait(5);
    EXPECT_TRUE(front.IsCrossLinking);
    EXPECT_EQ(other.Connections(), 1);
    other.Cut();  // the client returns to the old server
    ASSERT_TRUE(isHome(2)) << Lines();

    // The scripts that return the player to the old server may forget to report the arrival.
    front.ConnectCross("127.0.0.1", other.Port());
    ASSERT_TRUE(Until([&] { return other.Connections() == 2 && isLinked(); }, 20)) << Lines();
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

// The player logs in through the phone's app store ("channel"). Each call of the channel stays unanswered, is
// refused, or fails.
class OverTheChannel : public PlaysOn {
protected:
    void SetUp() override {
        PlaysOn::SetUp();
        Replace("Data/UpSetting.text", "useThirdPartyLogin = 0", "useThirdPartyLogin = 1");
        host = dynamic_cast<engine::RecordingHost*>(&engine::Host());
    }
    // Disturbs the next call of `method`. `how`: 0 no answer, 1 refusal, 2 exception. Later calls are answered as
    // before.
    void Disturb(const std::string& method, int how) {
        disturbed = false;
        host->answers[method] = [this, method, how,
                                 accept = host->answers[method]](const engine::HostValues& args) {
            if (std::exchange(disturbed, true)) return accept(args);
            if (how == 2) throw std::runtime_error("the channel is busy");
            if (how == 1) engine::SendFromHost("ThirdPartyObj", kAnswers.at(method), R"({"re":0})");
            return engine::HostValue();
        };
    }
    const std::map<std::string, std::string> kAnswers{
        {"doInit", "InitCallback"}, {"doLogin", "LoginCallback"}, {"doLogout", "LogoutCallback"}};
    engine::RecordingHost* host = nullptr;
    bool disturbed = false;
};

TEST_F(OverTheChannel, ThePlayerLogsInWithoutTheFirstAnswer) {
    Disturb("doInit", 0);
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_TRUE(Told("The phone's channel has not started"));
    ExpectErrors(1);
}

TEST_F(OverTheChannel, ThePlayerLogsInAfterAnyFailedCall) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    for (const char* method : {"doLogin", "doLogout"})
        for (const int how : {0, 1, 2}) {
            SCOPED_TRACE(engine::Format("{0} {1}", method, how));
            Disturb(method, how);
            const int logins = world.server.Count(VRNMsgData_cLogin::kId);
            SDKMgr::Instance()->Logout();
            ASSERT_TRUE(Until(
                [&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins && IsInMap(kQingyun); }, 120))
                << Lines();
            EXPECT_TRUE(disturbed);
        }
    ExpectErrors(2);
}

TEST_F(OverTheChannel, ALogoutDuringALoadFollowsAfterIt) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    SendToTheOtherMap();
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    const int logins = world.server.Count(VRNMsgData_cLogin::kId);
    engine::SendFromHost("ThirdPartyObj", "LogoutCallback", R"({"re":1})");
    EXPECT_TRUE(Until([&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins; }, 60)) << Lines();
}

// The installed application has only settings, the first scenes and the panels. It must download everything else,
// so no shipped file can replace a missing download.
class Downloaded : public PlaysOn {
protected:
    static constexpr const char* kOut = "data/1.0.0/Out";

    void SetUp() override {
        PlaysOn::SetUp();
        Stop();
        fs::rename(folder / "resources", folder / "newer");
        for (const char* kept : {"Data/UpSetting.text", "Data/InterfaceTexts.json", "Data/CommonSetting.text",
                                 "Scene/VRN_SceneStart.scene", "Scene/allMap/ui", "UI"}) {
            fs::create_directories((folder / "resources" / kept).parent_path());
            fs::copy(folder / "newer" / kept, folder / "resources" / kept, fs::copy_options::recursive);
        }
        Replace("Data/UpSetting.text", "http://127.0.0.1:18080/", content.Url());
        Replace("Data/UpSetting.text", "IsTestMode = 1", "IsTestMode = 0");
        Publish();
        content.ServeFolder(folder / "server");
        Start();
    }
    void Publish() {
        ResourcePublisher{folder / "newer", folder / "packages", folder / "server", 16 << 10, duringPlay}
            .Publish();
        fs::copy(folder / "newer/Data/ServerList.xml", folder / "server/ServerList.xml",
                 fs::copy_options::overwrite_existing);
        engine::WriteFileAtomically(folder / "server/CDNFlag.txt", std::string_view());
    }
    void ChangeContent(const char* file, std::string_view from, std::string_view to) {
        std::string text = engine::ReadFile(folder / "newer" / file).value();
        ASSERT_NE(text.rfind(from), text.npos) << from;
        engine::WriteFileAtomically(folder / "newer" / file, text.replace(text.rfind(from), from.size(), to));
    }
    static std::string MapName() {
        return ConfigDataMgr::Instance()->Map().GetMapConfig(kQingyun).GetOr<std::string>("name");
    }
    // Deletes a folder. Tries again until it succeeds, because the running client may create files in it
    // meanwhile.
    void Remove(const fs::path& name) {
        for (std::error_code ignored; fs::exists(folder / name);) fs::remove_all(folder / name, ignored);
    }
    // Like `Play::Until`, but waits for at least 20 seconds of real time: on a busy machine, downloads are much
    // slower than the test's clock.
    template <class F>
    bool Until(F&& done, double seconds) {
        const auto patience = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        do {
            if (PlaysOn::Until(done, seconds)) return true;
        } while (std::chrono::steady_clock::now() < patience);
        return false;
    }
    bool Plays() {
        return Until([&] { return Body().map && IsInMap(Body().map); }, 200);
    }
    std::vector<fs::path> Packages() {
        std::vector<fs::path> files;
        for (const auto& entry : fs::recursive_directory_iterator(folder / kOut / "assets"))
            if (entry.is_regular_file()) files.push_back(entry.path());
        std::ranges::sort(files);
        return files;
    }
    void ExpectTold() { ExpectErrors(int(std::ranges::count_if(log, IsError))); }

    // Makes the content server refuse the packets that clients download during play, or offer them again.
    void Hold(bool held) {
        for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android")) {
            const std::string packet = entry.path().filename();
            if (!packet.starts_with("base-0-1")) continue;
            if (held)
                content.Handle("/Assets/Android/" + packet, sample::HttpReply{.status = 503});
            else
                content.Handle("/Assets/Android/" + packet, sample::HttpServer::Handler());
        }
    }

    const char* duringPlay = "Scene/allMap/field/ridge";
    sample::HttpServer content;
};

TEST_F(Downloaded, MissingFilesAreRestoredAtTheStart) {
    ASSERT_TRUE(Plays()) << Lines();
    const auto files = Packages();
    EXPECT_GT(files.size(), 300u);
    // EVERY=1 tries all files, which takes some minutes.
    const char* every = std::getenv("EVERY");
    const std::size_t step = every ? std::size_t(std::atoi(every)) : 40;
    for (std::size_t i = 0; i < files.size(); i += step) {
        SCOPED_TRACE(files[i]);
        if (i / step % 2)
            fs::remove(files[i]);
        else
            fs::resize_file(files[i], 10);
        Restart();
        ASSERT_TRUE(Plays()) << Lines();
        // The old client may have read the file while it ended, and reported the fault itself. Then the new client
        // only announces the download.
        EXPECT_TRUE(Told("is missing or damaged") || Told("MB to download")) << Lines();
        const auto isBack = [&] { return fs::exists(files[i]) && fs::file_size(files[i]) > 10; };
        EXPECT_TRUE(Until(isBack, 60)) << Lines();  // some packets are downloaded only during play
    }
    ExpectTold();
}

// A package is damaged without a change of its length: in its content, or in one byte of its table of contents.
// Some assets may look odd afterwards, but the player can play.
TEST_F(Downloaded, PlayGoesOnWithFilesDamagedInside) {
    ASSERT_TRUE(Plays()) << Lines();
    const char* every = std::getenv("EVERY");
    const std::size_t step = every ? std::size_t(std::atoi(every)) : 30;
    const auto files = Packages();
    for (std::size_t i = 7; i < files.size(); i += step) {
        SCOPED_TRACE(files[i]);
        std::string bytes = engine::ReadFile(files[i]).value();
        if (i / step % 2)
            bytes[8 + i % 25] ^= 1;
        else
            for (std::size_t at = bytes.size() / 2; at < bytes.size(); at += 97) bytes[at] = '#';
        ASSERT_TRUE(engine::WriteFileAtomically(files[i], bytes));
        Restart();
        ASSERT_TRUE(Plays()) << Lines();
    }
    ExpectTold();
}

// Newer content is published while the player is in the game. The next login downloads it.
TEST_F(Downloaded, ContentIsUpdatedAtEachLogin) {
    ASSERT_TRUE(Plays()) << Lines();
    const auto logIn = [&] {
        const int logins = world.server.Count(VRNMsgData_cLogin::kId);
        CoreEntry::netMgr()->Reconnect()->RequestToLogin();
        return Until([&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins; }, 60) && Plays();
    };
    content.ForgetRequests();
    ASSERT_TRUE(logIn()) << Lines();
    EXPECT_EQ(content.Count("/Version.txt"), 1);  // the version hasn't changed, so no update follows
    EXPECT_EQ(content.Count("/CDNFlag.txt"), 0);
    // The update also replaces a panel script that couldn't be read.
    const auto canShowRole = [] {
        return LuaMgr::DoString("return Read('Lua/Role/UIRole').OnShow ~= nil")[0].As<bool>();
    };
    for (const bool isBroken : {true, false}) {
        const char *name = isBroken ? "Cloud" : "Mist", *whole = "local UIRole =", *broken = "local =";
        ChangeContent("Lua/Config/t_map.lua", isBroken ? "Qingyun" : "Cloud", name);
        ChangeContent("Lua/Role/UIRole.lua", isBroken ? whole : broken, isBroken ? broken : whole);
        Publish();
        if (isBroken) LuaMgr::DoString("Forget 'Lua/Role/UIRole'");  // as after a restart of the client
        ASSERT_TRUE(logIn()) << Lines();
        EXPECT_EQ(MapName(), name);
        EXPECT_EQ(canShowRole(), !isBroken);
    }
    content.ForgetRequests();
    for (const sample::HttpReply& odd :
         {sample::HttpReply{.body = "x", .stallAfter = 0}, sample::HttpReply{.body = "<html>#</html>"},
          sample::HttpReply{}, sample::HttpReply{.body = "1.0.0-of-yesterday"}}) {
        content.Handle("/Version.txt", odd);
        ASSERT_TRUE(logIn()) << Lines();
    }
    EXPECT_EQ(content.Count("/CDNFlag.txt"), 0);  // no update was started

    // If the lists of a new version are missing, the client tries the update once, and then plays with its old
    // content.
    content.Handle("/Version.txt", sample::HttpReply{.body = "1.0.99"});
    content.Handle("/Assets/Android/ABList_Compress", sample::HttpReply{.status = 404});
    for (int i = 0; i < 3; ++i) ASSERT_TRUE(logIn()) << Lines();
    EXPECT_EQ(content.Count("/CDNFlag.txt"), 1);
    ExpectTold();
}

// The game server closes for maintenance and opens again with newer content. Players who wait for it get this
// content, also if they start the client in the meantime.
TEST_F(Downloaded, ContentIsUpdatedAfterMaintenance) {
    const std::string port = std::to_string(world.server.Port());
    std::string name = "Qingyun";
    for (const bool restarts : {false, true}) {
        SCOPED_TRACE(restarts);
        ASSERT_TRUE(Plays()) << Lines();
        ClearLog();
        std::string servers = engine::ReadFile(folder / "newer/Data/ServerList.xml").value();
        engine::WriteFileAtomically(folder / "server/ServerList.xml",
                                    servers.replace(servers.find(port), port.size(), "1"));
        ServerList::Instance()->Distrust();
        MsgData_sCloseLink close;
        close.m_i4reason = 5;
        Tell(close);
        if (restarts) Restart();
        ASSERT_TRUE(Until([&] { return Told("connect game server failed"); }, 60)) << Lines();
        ChangeContent("Lua/Config/t_map.lua", name, name + "!");
        Publish();
        ASSERT_TRUE(Plays()) << Lines();
        EXPECT_EQ(MapName(), name += "!");
    }
    ExpectTold();
}

// The game server stays reachable and refuses each login. Players who wait get new content before it lets them in.
TEST_F(Downloaded, ContentIsUpdatedWhileLoginsAreRefused) {
    world.server.Handle(VRNMsgData_cLogin::kId, [&](const sample::GameRequest& login) {
        MsgData_sLogin refusal;
        refusal.ResultCode = 7;
        world.server.SendTo(login.connection, refusal.kId, refusal);
    });
    ASSERT_TRUE(Until([&] { return Told("The login was refused"); }, 60)) << Lines();
    // The next server list arrives some frames late. Until then the login panel has no connection.
    ServerList::Instance()->Distrust();
    content.Handle("/ServerList.xml", sample::HttpReply{.file = folder / "server/ServerList.xml", .delay = 0.05});
    ChangeContent("Lua/Config/t_map.lua", "Qingyun", "Cloud");
    Publish();
    ASSERT_TRUE(Until([&] { return Told("New content is available"); }, 20)) << Lines();
    ClearLog();
    ASSERT_TRUE(Until([&] { return Told("The login was refused"); }, 60)) << Lines();
    EXPECT_FALSE(Told("Connection lost")) << Lines();  // the update itself has closed the connection
    world.server.Handle(VRNMsgData_cLogin::kId, nullptr);
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_EQ(MapName(), "Cloud");
}

// Players who wait for a server are told that only a new application can reach it.
TEST_F(Downloaded, WaitingPlayersAreToldToGetANewApplication) {
    const std::string port = std::to_string(world.server.Port());
    for (const auto& [from, to, told] :
         {std::tuple{"show=\"1\" state", "show=\"0\" state", "offers no game server"},
          std::tuple{port.c_str(), "1", "connect game server failed"}}) {
        SCOPED_TRACE(told);
        content.Handle("/Version.txt", sample::HttpServer::Handler());
        std::string servers = engine::ReadFile(folder / "newer/Data/ServerList.xml").value();
        engine::WriteFileAtomically(folder / "server/ServerList.xml",
                                    servers.replace(servers.find(from), std::strlen(from), to));
        Restart();
        ASSERT_TRUE(Until([&] { return Told(told); }, 60)) << Lines();
        content.Handle("/Version.txt", sample::HttpReply{.body = "1.0.1#2.0.0"});
        ASSERT_TRUE(Until([&] { return Told("requires version 2.0.0 of the client"); }, 30)) << Lines();
    }
    ExpectTold();
}

// The published content has an error in a script that the login needs. Clients that have downloaded it can still
// download the repaired script.
TEST_F(Downloaded, BrokenLoginScriptsAreReplaced) {
    ASSERT_TRUE(Plays()) << Lines();
    std::vector<std::string> files{
        "Connection",    "Login/Await", "Login/LoginPanel", "Login/UIRoleSelect", "Config/t_MainPanelUI",
        "Config/tables", "Panel"};
    if (std::getenv("EVERY")) {
        files.clear();
        for (const auto& entry : fs::recursive_directory_iterator(folder / "newer/Lua"))
            if (entry.is_regular_file())
                files.push_back(entry.path().lexically_relative(folder / "newer/Lua").replace_extension());
    }
    for (const std::string& name : files) {
        SCOPED_TRACE(name);
        const fs::path file = folder / "newer/Lua" / (name + ".lua");
        const std::string whole = engine::ReadFile(file).value();
        engine::WriteFileAtomically(file, "local =" + whole);
        Publish();
        Restart();
        Wait(8);
        engine::WriteFileAtomically(file, whole);
        Publish();
        EXPECT_TRUE(Plays()) << Lines();
    }
    ExpectTold();
}

// An update must be completed even if the game server closes the connection.
TEST_F(Downloaded, UpdatesContinueWithoutTheGameServer) {
    ASSERT_TRUE(Plays()) << Lines();
    ChangeContent("Lua/Config/t_map.lua", "Qingyun", "Cloud");
    Publish();
    const std::string list = "/Assets/Android/VRN_ABPacketData.bytes_Compress";
    content.Handle(list, sample::HttpReply{.body = "x", .stallAfter = 0});
    content.ForgetRequests();
    const int logins = world.server.Count(VRNMsgData_cLogin::kId);
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    ASSERT_TRUE(Until([&] { return content.Count(list) > 0; }, 60)) << Lines();
    MsgData_sCloseLink close;
    close.m_i4reason = 5;
    world.server.Send(close.kId, close);
    Wait(10);
    EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), logins);
    content.Handle(list, sample::HttpServer::Handler());
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_EQ(MapName(), "Cloud");
    ExpectTold();
}

// A file of each kind is missing on the content server for a while, or its download stalls. Once the server sends
// it, the player gets into the game.
TEST_F(Downloaded, PlayBeginsOnceALateContentServerAnswers) {
    std::string packet;
    for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android"))
        if (entry.path().filename().string().starts_with("base-0-0")) packet = entry.path().filename();
    for (const std::string& path :
         {std::string("/CDNFlag.txt"), std::string("/Version.txt"), std::string("/Assets/Android/ABList_Compress"),
          std::string("/Assets/Android/VRN_ABPacketData.bytes_Compress"), "/Assets/Android/" + packet,
          std::string("/ServerList.xml")})
        for (const bool isSilent : {false, true}) {
            // Skipped, because the client would wait for half a minute of real time before it tries the packet
            // again.
            if (isSilent && path.ends_with(".zip")) continue;
            SCOPED_TRACE(path + (isSilent ? " stalls" : " is missing"));
            sample::HttpReply reply{.status = 404};
            if (isSilent) reply = {.body = "x", .stallAfter = 0};
            content.Handle(path, reply);
            Stop();
            Remove("data/1.0.0");
            content.ForgetRequests();
            Start();
            ASSERT_TRUE(Until([&] { return content.Count(path) > 0; }, 60)) << Lines();
            Wait(5);
            content.Handle(path, sample::HttpServer::Handler());
            ASSERT_TRUE(Plays()) << Lines();
        }
    ExpectTold();
}

// The phone deletes downloaded files. They are downloaded again, and the game goes on.
TEST_F(Downloaded, FilesAreRestoredInTheMiddleOfTheGame) {
    for (const char* gone : {"data/1.0.0/Out/assets", "data/1.0.0"}) {
        SCOPED_TRACE(gone);
        ASSERT_TRUE(Plays()) << Lines();
        const int logins = world.server.Count(VRNMsgData_cLogin::kId);
        ClearLog();
        Remove(gone);
        SendToTheOtherMap();
        ASSERT_TRUE(Until([&] { return Told("is missing or damaged"); }, 60)) << Lines();
        ASSERT_TRUE(Plays()) << Lines();
        EXPECT_LE(world.server.Count(VRNMsgData_cLogin::kId), logins + 1) << Lines();
    }
    ExpectTold();
}

// The phone deletes files again during the update that restores them.
TEST_F(Downloaded, FilesAreRestoredAfterALossDuringAnUpdate) {
    ASSERT_TRUE(Plays()) << Lines();
    content.ForgetRequests();
    Remove(fs::path(kOut) / "assets");
    SendToTheOtherMap();
    ASSERT_TRUE(Until([&] { return content.Count("/CDNFlag.txt") > 0; }, 60)) << Lines();
    LuaMgr::DoString("pcall(Common.ShowTips, 'whose panel is gone, too')");
    ASSERT_TRUE(Until([&] { return Told("Starting the download"); }, 60)) << Lines();
    fs::remove(folder / kOut / "ABList");
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_EQ(content.Count("/CDNFlag.txt"), 1);

    Restart();
    ASSERT_TRUE(Until([&] { return Told("The content is up to date"); }, 60)) << Lines();
    Remove(fs::path(kOut) / "assets/resources/lua/config");
    ASSERT_TRUE(Plays()) << Lines();
    ExpectTold();
}

// The server sends the player to a map that only the newest content contains.
struct WithANewMap : Downloaded {
    void PublishIt() {
        ChangeContent("Lua/Config/t_map.lua", "\n}", "\n    [1005] = Map(1005, \"New\", \"ridge\", \"\"),\n}");
        for (const char* file : {"{0}.xml", "{0}_Info.xml", "{0}_grid.bytes"})
            fs::copy(folder / "newer/Data/MapData" / engine::Format(file, 1002),
                     folder / "newer/Data/MapData" / engine::Format(file, 1005));
        Publish();
    }
    static bool IsKnown() { return bool(ConfigDataMgr::Instance()->Map().GetMapConfig(1005)); }
    void EnterIt() {
        MsgData_sEnterScene enter;
        enter.MapID = 1005;
        enter.MapUID = 5;
        Tell(enter);
        ASSERT_TRUE(Until([&] { return Told("map 1005"); }, 20)) << Lines();
        ASSERT_TRUE(Until(IsKnown, 60)) << Lines();
        ASSERT_TRUE(Plays()) << Lines();
        ExpectTold();
    }
};

TEST_F(WithANewMap, TheClientUpdatesItsContent) {
    ASSERT_TRUE(Plays()) << Lines();
    PublishIt();
    EnterIt();
}

// A mirror of the content server already has the new version number, but still the old lists. A client that starts
// at this moment records the new version, although it has the old content.
TEST_F(WithANewMap, TheClientUpdatesEvenIfItRecordedTheNewVersion) {
    ASSERT_TRUE(Plays()) << Lines();
    const char* kLists[] = {"Assets/Android/ABList_Compress", "Assets/Android/VRN_ABPacketData.bytes_Compress"};
    for (const std::string list : kLists)
        content.Handle("/" + list, sample::HttpReply{.body = engine::ReadFile(folder / "server" / list).value()});
    PublishIt();
    Restart();
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_FALSE(IsKnown());
    for (const std::string list : kLists) content.Handle("/" + list, sample::HttpServer::Handler());
    Restart();
    ASSERT_TRUE(Plays()) << Lines();
    EnterIt();
}

TEST_F(Downloaded, MapsAreEnteredOnceTheirDownloadIsComplete) {
    Hold(true);
    ASSERT_TRUE(Plays()) << Lines();
    // The player has asked for a teleport. The server sends the map change first, and the result of the request
    // last.
    world.server.Handle(MsgData_cTeleport::kId, [&](const sample::GameRequest&) {
        SendToTheOtherMap();
        Tell(MsgData_sTeleportResult());
    });
    NetLogicGame::Instance()->DoTeleport(0, kRidge, 1, 1);
    ASSERT_TRUE(Until([&] { return Told("still being downloaded"); }, 20)) << Lines();
    EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UIResDownload"));
    Wait(40);  // the client waits for the download, however long it takes
    EXPECT_EQ(world.server.Count(MsgData_cReconnect::kId), 0);
    Hold(false);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 120)) << Lines();
    ExpectTold();
}

// While one map is loading, the server sends the player to another one, which isn't downloaded yet.
TEST_F(Downloaded, MapsNamedDuringALoadAreEnteredAfterTheirDownload) {
    Hold(true);
    ASSERT_TRUE(Plays()) << Lines();
    Send(kCamp);
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return Told("still being downloaded"); }, 40)) << Lines();
    Hold(false);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 120)) << Lines();
    ExpectTold();
}

// The client downloads even the first map only during play.
struct WithoutTheFirstMap : Downloaded {
    WithoutTheFirstMap() { duringPlay = "Scene/allMap/field/qingyun"; }
};

TEST_F(WithoutTheFirstMap, ThePlayerWaitsForIt) {
    Hold(true);
    ASSERT_TRUE(Until([&] { return Told("still being downloaded"); }, 60)) << Lines();
    Wait(70);
    EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), 1);
    Hold(false);
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_EQ(world.server.Count(VRNMsgData_cLogin::kId), 1);
    ExpectTold();
}

TEST_F(WithoutTheFirstMap, FilesThatItNeedsAreRestored) {
    Hold(true);
    ASSERT_TRUE(Until([&] { return Told("still being downloaded"); }, 60)) << Lines();
    ASSERT_TRUE(fs::remove(folder / kOut / "assets/resources/scene/props/tree.sceneobject"));
    Hold(false);
    ASSERT_TRUE(Plays()) << Lines();
    ExpectTold();
}

// The client downloads one model only during play. Until then the actor appears with another model.
struct WithoutModels : Downloaded {
    WithoutModels() { duringPlay = "Model/elder"; }
};

TEST_F(WithoutModels, ActorsAppearWithAnotherModel) {
    Hold(true);
    ASSERT_TRUE(Plays()) << Lines();
    const auto elder = [] { return CoreEntry::gActorMgr()->GetActorByConfigID(3001); };
    ASSERT_TRUE(Until([&] { return elder() != nullptr; }, 30)) << Lines();
    const std::string borrowed = elder()->object()->name;
    Hold(false);
    ASSERT_TRUE(Until([&] { return elder() && elder()->object()->name != borrowed; }, 120)) << Lines();
    ExpectTold();
}

}  // namespace
