#include <cstdlib>
#include <cstring>
#include <tuple>

#include "client/plays_on.h"
#include "core/log_mgr.h"
#include "core/ui_util.h"
#include "engine/services/device.h"
#include "handlers/net_logic_game.h"
#include "handlers/role_mgr.h"
#include "hud/bars/hp_bar_manager.h"
#include "messages/account.h"
#include "net/manager.h"
#include "net/server_list.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/localize_document.h"
#include "script/lua_mgr.h"

namespace {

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
    const auto hasNewBar = [&] {
        const HPBar* bar = HPBarManager::Instance()->GetCurObjBar(Me().id);
        return bar && bar->node()->Child("Crown");
    };
    for (const bool isBroken : {true, false}) {
        const char *name = isBroken ? "Cloud" : "Mist", *whole = "local UIRole =", *broken = "local =";
        for (const char* file : {"Lua/Config/t_map.lua", "UI/game.asset"})
            ChangeContent(file, isBroken ? "Qingyun" : "Cloud", name);
        const int first = isBroken ? 10102 : 10101, second = isBroken ? 10101 : 10102;  // of the plain attack
        ChangeContent("Lua/Config/t_playerinfo.lua", engine::Format("{{0}, {1}}", second, first),
                      engine::Format("{{0}, {1}}", first, second));
        ChangeContent("Lua/Config/documents.lua", isBroken ? "\"Notice\"" : "\"Cloud\"",
                      engine::Format("\"{0}\"", name));
        ChangeContent("Lua/Role/UIRole.lua", isBroken ? whole : broken, isBroken ? broken : whole);
        ChangeContent("Data/skill/SkillClassDisplayDesc.xml", isBroken ? "20041" : "29999",
                      isBroken ? "29999" : "20041");
        const char *bar = "{\"name\": \"Dialog\"", *newBar = "{\"name\": \"Crown\"}, {\"name\": \"Dialog\"";
        ChangeContent("UI/Templates/HPBar/ItemHPBarPlayer.sceneobject", isBroken ? bar : newBar,
                      isBroken ? newBar : bar);
        const char *plain = "\nIS_PT_ERROR", *talkative = "\nDebugInfo = 1\nIS_PT_ERROR";
        ChangeContent("Data/CommonSetting.text", isBroken ? plain : talkative, isBroken ? talkative : plain);
        Publish();
        if (isBroken) LuaMgr::DoString("Forget 'Lua/Role/UIRole'");  // as after a restart of the client
        ASSERT_TRUE(logIn()) << Lines();
        EXPECT_EQ(CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(29999) != nullptr, isBroken);
        EXPECT_EQ(MapName(), name);
        EXPECT_EQ(engine::Device().icon->name, name);
        EXPECT_EQ(LocalizeDocument::GetDoc(1), name);
        EXPECT_EQ(LogMgr::DebugInfo, isBroken);
        EXPECT_EQ(ConfigDataMgr::Instance()->Skill().GetNormalAttack(1)->front(), first);
        EXPECT_EQ(canShowRole(), !isBroken);
        EXPECT_TRUE(Until([&] { return hasNewBar() == isBroken; }, 5));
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
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("LoginPanel")) << "it would cover the progress of the update";
    ClearLog();
    ASSERT_TRUE(Until([&] { return Told("The login was refused"); }, 60)) << Lines();
    EXPECT_FALSE(Told("No connection")) << Lines();  // the update itself has closed the connection
    world.server.Handle(VRNMsgData_cLogin::kId, nullptr);
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_EQ(MapName(), "Cloud");
}

// A server list that arrives while the login panel waits for its next attempt doesn't cancel that attempt.
TEST_F(Downloaded, PlayersLogInThoughTheServerListIsLate) {
    ASSERT_TRUE(Plays()) << Lines();
    Wait(5);
    world.server.Handle(VRNMsgData_cLogin::kId, [](const sample::GameRequest&) {});  // never answers
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    ASSERT_TRUE(Until([&] { return Told("Logs in as"); }, 60)) << Lines();
    Wait(3);
    MsgData_sCloseLink close;
    close.m_i4reason = 5;
    world.server.Send(close.kId, close);
    ASSERT_TRUE(Until([&] { return Told("Trying again in 1"); }, 60)) << Lines();
    Fire(GE_SERVERLIST_FINISH);
    world.server.Handle(VRNMsgData_cLogin::kId, nullptr);
    ASSERT_TRUE(Plays()) << Lines();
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

// Players download faulty scripts during the game. Once the scripts are repaired, the players can play on without
// a restart.
TEST_F(Downloaded, FaultyScriptsAreReplacedDuringTheGame) {
    const struct {
        const char *file, *from, *to;
        bool stopsTheGame;
    } kFaults[] = {
        {"Lua/Panel.lua", "listeners = {}", "listeners = {", true},
        {"Lua/Config/t_consts.lua", "\n}", "\n[99] = 5}", true},
        {"Lua/Config/tables.lua", "return {", "return {{", true},
        {"Lua/Config/tables.lua", "\"t_activity\"", "t_activity", false},
    };
    for (const auto& fault : kFaults) {
        SCOPED_TRACE(fault.to);
        ASSERT_TRUE(Plays()) << Lines();
        ClearLog();
        ChangeContent(fault.file, fault.from, fault.to);
        Publish();
        CoreEntry::netMgr()->Reconnect()->RequestToLogin();
        const char* told = fault.stopsTheGame ? "The game can't start without its scripts" : "a name is nil";
        ASSERT_TRUE(Until([&] { return Told(told); }, 60)) << Lines();
        if (!fault.stopsTheGame) {
            ASSERT_TRUE(Plays()) << Lines();
        }
        ChangeContent(fault.file, fault.to, fault.from);
        Publish();
    }
    ASSERT_TRUE(Plays()) << Lines();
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
    EXPECT_FALSE(Told("answered no heartbeat")) << Lines();  // the update ended the connection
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
    EXPECT_FALSE(CoreEntry::netMgr()->IsNetConnectted()) << "the player has left the game";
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
        ChangeContent("Lua/Config/t_map.lua", "\n}", "\n    [1009] = Map(1009, \"New\", \"ridge\", \"\"),\n}");
        for (const char* file : {"{0}.xml", "{0}_Info.xml", "{0}_grid.bytes"})
            fs::copy(folder / "newer/Data/MapData" / engine::Format(file, 1002),
                     folder / "newer/Data/MapData" / engine::Format(file, 1009));
        Publish();
    }
    static bool IsKnown() { return bool(ConfigDataMgr::Instance()->Map().GetMapConfig(1009)); }
    void EnterIt() {
        MsgData_sEnterScene enter;
        enter.MapID = 1009;
        enter.MapUID = 5;
        Tell(enter);
        ASSERT_TRUE(Until([&] { return Told("map 1009"); }, 20)) << Lines();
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

// The application was installed with the version that the server offers, but without one of its maps.
TEST_F(Downloaded, OnlyAnIncompleteInstallationIsCompleted) {
    Stop();
    Remove("data");
    fs::copy(folder / "newer", folder / "resources",
             fs::copy_options::recursive | fs::copy_options::skip_existing);
    ASSERT_TRUE(fs::remove(folder / "resources/Scene/allMap/field/ridge.scene"));
    Replace("Data/UpSetting.text", "resversion = 1.0.0",
            "resversion = " + engine::ReadFile(folder / "server/Version.txt").value());
    Start();
    const std::string list = "/Assets/Android/ABList_Compress";
    for (int start = 0; start < 3; ++start) {
        ASSERT_TRUE(Plays()) << Lines();
        Restart();
    }
    ASSERT_TRUE(Plays()) << Lines();
    EXPECT_EQ(content.Count(list), 0);
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 200)) << Lines();
    EXPECT_EQ(content.Count(list), 1);
    ExpectTold();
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
    // The dialog also comes back after the cutscene on this map has hidden it.
    const auto tellsFailure = [] {
        const PanelBase* dialog = MainPanelMgr::Instance()->GetDialog("UIResDownload");
        return dialog &&
               dialog->node()->DeepFindChild("Note")->Get<engine::Text>()->text == LocalizeDocument::GetDoc(1111);
    };
    EXPECT_TRUE(Until(tellsFailure, 60)) << Lines();
    EXPECT_EQ(world.server.Count(MsgData_cReconnect::kId), 0);

    Send(kCamp);  // the player no longer waits
    ASSERT_TRUE(Until([&] { return IsInMap(kCamp); }, 40)) << Lines();
    Wait(1);
    EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UIResDownload"));
    Send(kRidge);
    Hold(false);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 120)) << Lines();
    ExpectTold();
}

// While the player waits for a map, a new version replaces its packet on the content server.
TEST_F(Downloaded, MapsAreEnteredThoughTheirPacketIsGone) {
    Hold(true);
    ASSERT_TRUE(Plays()) << Lines();
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return Told("still being downloaded"); }, 20)) << Lines();
    ChangeContent("Scene/allMap/field/ridge.scene", "\"CliffSouth\"", "\"Cliff\"");
    Publish();
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge); }, 200)) << Lines();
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

    // Each login tells the server whether the player's map is ready.
    const int logins = world.server.Count(MsgData_cEnterGame::kId);
    CoreEntry::netMgr()->Reconnect()->RequestToLogin();
    ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cEnterGame::kId) > logins; }, 60)) << Lines();
    std::string ready;
    for (const sample::GameRequest& request : world.server.Requests())
        if (request.cmd == MsgData_cEnterGame::kId)
            ready = UiUtil::GetNetString(sample::Unpack<MsgData_cEnterGame>(request.body).Exts);
    EXPECT_EQ(ready, "1;");
    RoleMgr& roles = *RoleMgr::Instance();
    roles.RoleInfoList.push_back(std::make_shared<MsgData_sLoginRole>());  // of another role, whose map is ready
    roles.RoleInfoList.back()->MapID = kQingyun;
    EXPECT_FALSE(roles.SceneReady());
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
