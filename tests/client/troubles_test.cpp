#include "client/mix.h"
#include "client/plays_on.h"
#include "engine/services/tcp_socket.h"
#include "handlers/net_logic_game.h"
#include "kit/disk.h"
#include "messages/account.h"
#include "net/manager.h"
#include "platform/sdk_mgr.h"
#include "sample_servers/listener.h"
#include "script/lua_mgr.h"

namespace {

// Mixes troubles at random moments. Then everything works again: the player must get back into the game, and have
// the newest content at the next login.
class Troubles : public Mixed<Downloaded> {
protected:
    static const std::vector<Trouble<Troubles>> kTroubles;

    void SetUp() override {
        first.Connect("127.0.0.1", off.port());
        Downloaded::SetUp();
    }

    // ---- the game server

    void LoseConnection() { world.server.Cut(); }
    // After its restart the server doesn't know the logins any more.
    void RestartServer() {
        MsgData_sReconnect refusal;
        refusal.Result = i8(1 + Pick(3));
        world.server.HandleNext(MsgData_cReconnect::kId, [this, refusal](const sample::GameRequest& request) {
            world.server.SendTo(request.connection, refusal.kId, refusal);
        });
        world.server.Cut();
    }
    void EndLogin(i32 reason) {
        MsgData_sCloseLink close;
        close.m_i4reason = reason;
        world.server.Send(close.kId, close);
    }
    void EndLogin() { EndLogin(5); }
    void UseAccountElsewhere() { EndLogin(1); }
    void StallServer() { world.server.Stall(true); }
    void RefuseLogins() {
        world.server.Handle(VRNMsgData_cLogin::kId, [this](const sample::GameRequest& login) {
            MsgData_sLogin refusal;
            refusal.ResultCode = 7;
            world.server.SendTo(login.connection, refusal.kId, refusal);
        });
    }
    void IgnoreLogins() {
        world.server.Handle(VRNMsgData_cLogin::kId, [](const sample::GameRequest&) {});
    }
    void LoseMessages() {
        losesMessages = true;
        world.server.Disturb([count = std::make_shared<std::atomic<int>>(0)](i16) {
            return ++*count % 7 ? sample::GameServer::Fate::Arrives : sample::GameServer::Fate::GetsLost;
        });
    }
    void VisitOtherServer() {
        if (IsPlaying()) NetLogicGame::Instance()->ConnectCross("127.0.0.1", other.Port());
    }

    // ---- the list of game servers

    void ChangeServers() {
        const std::string port = "port=\"" + std::to_string(world.server.Port());
        const std::pair<std::string, std::string> kChanges[] = {
            {"show=\"1\"", "show=\"0\""},                      // maintenance
            {"<item id=\"1\"", "<!-- <item id=\"1\""},         // an invalid document
            {port, "port=\"1"},                                // the server has moved
            {port, "port=\"" + std::to_string(off.port())},    // its new machine is off
            {"127.0.0.1", "no such host"},                     // a mistake
            {"id=\"1\" name=\"This", "id=\"3\" name=\"This"},  // the server was replaced
        };
        std::string servers = Servers();
        const auto& [from, to] = kChanges[Pick(std::size(kChanges))];
        ASSERT_NE(servers.rfind(from), servers.npos) << from;
        WriteServers(servers.replace(servers.rfind(from), from.size(), to));
    }
    void RemoveAllServers() { WriteServers("<Root></Root>"); }
    std::string Servers() { return engine::ReadFile(folder / "newer/Data/ServerList.xml").value(); }
    void WriteServers(const std::string& servers) {
        engine::WriteFileAtomically(folder / "server/ServerList.xml", servers);
    }

    // ---- the content server

    void Answer(const sample::HttpReply& reply) {
        for (const char* file : kFiles)
            if (Pick(2)) content.Handle(file, reply);
    }
    void RefuseDownloads() { Answer({.status = 503}); }
    void StallDownloads() { Answer({.body = "x", .stallAfter = 0}); }
    void AskForLoginToNetwork() { Answer({.body = "<html>#</html>"}); }
    void PublishContent() {
        kit::SetDiskRoom(RLIM_INFINITY);  // the test needs the disk, too
        Remove("older");
        fs::copy(folder / "server", folder / "older", fs::copy_options::recursive);
        ChangeContent("Lua/Config/t_map.lua", '"' + name + '"', '"' + name + "!\"");
        name += "!";
        Publish();
        isWithdrawn = false;
    }
    // The scripts can't start with this content.
    void PublishFaultyScripts() {
        kit::SetDiskRoom(RLIM_INFINITY);
        if (!std::exchange(isFaulty, true)) ChangeContent("Lua/Panel.lua", kSound, kFaulty);
        PublishContent();
    }
    void WithdrawContent() {
        if (!fs::exists(folder / "older")) return;
        kit::SetDiskRoom(RLIM_INFINITY);
        Remove("server");
        fs::copy(folder / "older", folder / "server", fs::copy_options::recursive);
        isWithdrawn = true;
    }

    // ---- the phone and the player

    void DeleteDownloads() { Remove("data/1.0.0"); }
    void FillDisk() { kit::SetDiskRoom(std::array{0, 10, 1000, 20000}[Pick(4)]); }
    void RestartClient() { Restart(); }
    void PauseApplication() {
        engine::SetPaused(true);
        Wait(double(Pick(60)));
        engine::SetPaused(false);
    }
    // The player installs the application of another store, or the one without a store.
    void ChangeChannel() {
        const std::string setting = "useThirdPartyLogin = ";
        kit::SetDiskRoom(RLIM_INFINITY);
        Replace("Data/UpSetting.text", setting + (usesChannel ? "1" : "0"), setting + (usesChannel ? "0" : "1"));
        usesChannel = !usesChannel;
        Restart();
    }
    void DisturbChannelCall() {
        DisturbChannel(std::array{"doInit", "doLogin", "doLogout"}[Pick(3)], int(Pick(3)));
    }
    void LogOutOfChannel() {
        if (usesChannel) SDKMgr::Instance()->Logout();
    }
    void ChangeMaps() { SendToTheOtherMap(); }
    void Die() { Kill(); }
    void Leave() { LeaveTheGame(); }

    // ---- afterwards

    void EndTroubles() {
        kit::SetDiskRoom(RLIM_INFINITY);
        for (const char* file : kFiles) content.Handle(file, sample::HttpServer::Handler());
        WriteServers(Servers());
        world.server.Handle(VRNMsgData_cLogin::kId, nullptr);
        world.server.Disturb({});
        world.server.Stall(false);
        if (std::exchange(losesMessages, false)) world.server.Cut();  // the server is started again
        if (isFaulty) ChangeContent("Lua/Panel.lua", kFaulty, kSound);
        if (std::exchange(isFaulty, false) || isWithdrawn) PublishContent();
    }
    // After a login elsewhere, the client asks whether to log in again. The server may also take a late request of
    // this client for such a login. The sample player soon declines, and then stays on the map without a
    // connection until the player returns to the application.
    void AnswerQuestion() {
        const auto state = LuaMgr::DoString("return ModelManager and ModelManager.Connection.state")[0];
        if (state.As<std::string>() == "declined") {
            engine::SetPaused(true);
            engine::SetPaused(false);
        }
        PanelBase* question = MainPanelMgr::Instance()->GetDialog("UICommonTk");
        if (question && question->IsShown()) question->node()->DeepFindChild("Ok")->Get<engine::Button>()->Click();
    }
    bool IsPlaying() { return Body().map && IsInMap(Body().map) && !NetLogicGame::Instance()->IsCrossLinking; }
    bool PlaysAgain() {
        return Until(
            [&] {
                AnswerQuestion();
                other.Cut();  // ends a visit to the other server
                return IsPlaying();
            },
            300);
    }

    static constexpr const char* kFiles[] = {"/Version.txt", "/CDNFlag.txt", "/ServerList.xml",
                                             "/Assets/Android/ABList_Compress",
                                             "/Assets/Android/VRN_ABPacketData.bytes_Compress"};
    static constexpr const char *kSound = "listeners = {}", *kFaulty = "listeners = {{";
    std::string name = "Qingyun";  // the name of a map in the newest content
    bool isWithdrawn = false;      // the content server offers the version before the newest one
    bool isFaulty = false;         // the newest content has a faulty script
    bool losesMessages = false;
    bool usesChannel = false;
    sample::GameServer other;
    sample::Listener off{0, 0};  // never accepts a connection
    engine::TcpSocket first;     // fills its queue
};

const std::vector<Trouble<Troubles>> Troubles::kTroubles{
    {"connection lost", &Troubles::LoseConnection},
    {"game server restarted", &Troubles::RestartServer},
    {"login ended by the server", &Troubles::EndLogin},
    {"account used elsewhere", &Troubles::UseAccountElsewhere},
    {"game server silent", &Troubles::StallServer},
    {"logins refused", &Troubles::RefuseLogins},
    {"logins unanswered", &Troubles::IgnoreLogins},
    {"messages lost", &Troubles::LoseMessages},
    {"visit to another server", &Troubles::VisitOtherServer},
    {"server list changed", &Troubles::ChangeServers},
    {"server list empty", &Troubles::RemoveAllServers},
    {"content server refuses", &Troubles::RefuseDownloads},
    {"content server silent", &Troubles::StallDownloads},
    {"login page of a public network", &Troubles::AskForLoginToNetwork},
    {"new content", &Troubles::PublishContent},
    {"faulty scripts", &Troubles::PublishFaultyScripts},
    {"content withdrawn", &Troubles::WithdrawContent},
    {"downloads deleted", &Troubles::DeleteDownloads},
    {"disk full", &Troubles::FillDisk},
    {"client restarted", &Troubles::RestartClient},
    {"application paused", &Troubles::PauseApplication},
    {"other channel", &Troubles::ChangeChannel},
    {"channel disturbed", &Troubles::DisturbChannelCall},
    {"logout from the channel", &Troubles::LogOutOfChannel},
    {"change of maps", &Troubles::ChangeMaps},
    {"death", &Troubles::Die},
    {"player leaves", &Troubles::Leave},
};

// SEEDS=1-500 in the environment tries 500 mixes, which takes some minutes.
TEST_F(Troubles, EndInTheGame) {
    const auto [first, last] = Seeds(2);
    for (int seed = first; seed <= last; ++seed) {
        BeginMix(seed);
        ASSERT_TRUE(PlaysAgain()) << mix << Lines();
        ClearLog();
        for (std::size_t left = 2 + Pick(5); left > 0; --left) {
            Disturb(kTroubles);
            Wait(Pick({0, 0.5, 3, 20}));
        }
        SCOPED_TRACE(mix);
        EndTroubles();
        ASSERT_TRUE(PlaysAgain()) << Lines();
        // The test's clock runs fast: on a busy machine the content server answers too late for some logins.
        int logins = 0;
        do {
            Wait(65);  // a version that couldn't be downloaded is tried again after a minute
            ASSERT_TRUE(PlaysAgain()) << Lines();  // a player who is changing maps can't log in again
            CoreEntry::netMgr()->Reconnect()->RequestToLogin();
            Wait(1);
            ASSERT_TRUE(PlaysAgain()) << Lines();
        } while (MapName() != name && ++logins < 3);
        ASSERT_EQ(MapName(), name) << Lines();
    }
    Stop();  // also deletes the errors that the log has by now
}

}  // namespace
