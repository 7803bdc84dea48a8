/*
 * Follows the client from its first start through update, login and heartbeat to restarts and lost
 * connections. The fixture publishes a changed copy of the resources, and the tests run frames
 * through Until and judge the client mainly by the requests that two local servers have recorded.
 * The content server's record is cleared before a restart whose downloads are checked, while
 * connections to the game server are told apart by their number.
 */
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <thread>

#include "assets/content_builder.h"
#include "assets/resource_publisher.h"
#include "client/installed.h"
#include "engine/objects/scene.h"
#include "engine/objects/template_file.h"
#include "messages/account.h"
#include "navigation/maps/map_mgr.h"
#include "sample_servers/game_server.h"
#include "sample_servers/http_server.h"
#include "script/localize_document.h"

namespace {

// Starts a newly installed client with the sample resources. A content server offers newer content, and a game
// server answers the login. These tests run in real time, on free ports.
class ClientStart : public Installed {
protected:
    void SetUp() override {
        World::SetUp();
        // Must follow World::SetUp, because Until measures real time.
        engine::Clock::SetSources({}, {});
        content.emplace();
        game.emplace();
        // Changed before the copy is made, so the installed and the newer settings both point to
        // this content server. The changes below go to the newer copy only.
        Replace("Data/UpSetting.text", "http://127.0.0.1:18080/", content->Url());
        fs::copy(folder / "resources", folder / "newer", fs::copy_options::recursive);
        Replace("Data/CommonSetting.text", "HEART_BEAT_GAP = 5", "HEART_BEAT_GAP = 0.05", "newer");
        Replace("Data/CommonSetting.text", "HEART_BEAT_TIMEOUT = 3", "HEART_BEAT_TIMEOUT = 0.5", "newer");
        Replace("Data/ServerList.xml", "18081", std::to_string(game->Port()), "newer");
        // Publishing comes after all changes to the newer copy, and the client starts only when
        // the result can be served.
        ResourcePublisher{folder / "newer", folder / "packages", folder / "server", 16 << 10}.Publish();
        content->ServeFolder(folder / "server");
        Start("mei");
    }

    // Runs frames until the condition holds, for at most 60 seconds. The short sleep leaves time
    // for the servers.
    template <class F>
    bool Until(F&& done) {
        using Steady = std::chrono::steady_clock;
        const auto start = Steady::now();
        for (auto last = start; Steady::now() - start < std::chrono::seconds(60);) {
            if (done()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            const auto now = Steady::now();
            // Each frame gets the time that has really passed, but no more than 0.33 seconds: a
            // stall of 2 seconds still makes one step of 0.33.
            engine::Frame(std::min(std::chrono::duration<double>(now - last).count(), 0.33));
            last = now;
        }
        return false;
    }
    // Counts the heartbeats on the given connection. The first connection is number 1.
    int HeartBeats(int connection) {
        int count = 0;
        for (const sample::GameRequest& request : game->Requests())
            count += request.connection == connection && request.cmd == MsgData_cHeartBeat::kId;
        return count;
    }
    // Joins the paths in the order of the requests, each followed by a space, so a test can
    // compare a whole sequence at once.
    std::string Requested() {
        std::string paths;
        for (const sample::HttpRequest& request : content->Requests()) paths += request.path + " ";
        return paths;
    }

    std::optional<sample::HttpServer> content;
    std::optional<sample::GameServer> game;
};

TEST_F(ClientStart, FromInstallationToHeartbeat) {
    // The installed settings send a heartbeat every 5 seconds, the newer content every 0.05 seconds. So quick
    // heartbeats prove that the client uses the new content.
    ASSERT_TRUE(Until([&] { return HeartBeats(1) >= 1; })) << Requested();
    // Four more heartbeats take at least 20 seconds with the installed gap of 5, but only 0.2
    // seconds with the new one. The limit of 15 lies clearly between them.
    const auto first = std::chrono::steady_clock::now();
    ASSERT_TRUE(Until([&] { return HeartBeats(1) >= 5; }));
    EXPECT_LT(std::chrono::steady_clock::now() - first, std::chrono::seconds(15));

    EXPECT_EQ(fs::status(folder / "data").permissions(), fs::perms::owner_all);  // it holds the account
    // Writes the preferences out, so that the file can be searched for the account.
    engine::Prefs::Flush();
    EXPECT_NE(engine::ReadFile(folder / "data/prefs").value_or("").find("mei"), std::string::npos);
    // A lock taken with flock belongs to the opened file, so this second opening conflicts with
    // the client's even within one process. LOCK_NB makes the call fail at once instead of
    // waiting.
    const int lock = ::open((folder / "data/.lock").c_str(), O_RDWR | O_CLOEXEC);
    EXPECT_EQ(::flock(lock, LOCK_EX | LOCK_NB), -1) << "a second client could overwrite these files";
    ::close(lock);

    const std::string paths = Requested();
    const std::string lists =
        "/CDNFlag.txt /Version.txt /Assets/Android/ABList_Compress "
        "/Assets/Android/VRN_ABPacketData.bytes_Compress ";
    EXPECT_EQ(paths.substr(0, lists.size()), lists);
    EXPECT_TRUE(paths.ends_with(".zip /ServerList.xml ")) << paths;
    int packets = 0;
    for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android"))
        if (entry.path().extension() == ".zip") {
            ++packets;
            EXPECT_EQ(content->Count("/Assets/Android/" + entry.path().filename().string()), 1) << entry.path();
        }
    // Besides the packets, there are the four files in lists and the server list, and nothing is
    // fetched twice.
    EXPECT_EQ(content->Requests().size(), std::size_t(packets) + 5);

    int index = 0;
    for (const sample::GameRequest& request : game->Requests()) {
        EXPECT_TRUE(request.sound);
        // The indices run from 1 without a gap, over requests of every kind.
        EXPECT_EQ(request.index, ++index);
        if (request.cmd != MsgData_cHeartBeat::kId) continue;
        ASSERT_EQ(request.body.size(), 8u);
        i64 time;
        // The body is the client's time as 8 bytes, in seconds since 1970. It is copied because
        // the bytes may not be aligned for an i64.
        std::memcpy(&time, request.body.data(), 8);
        EXPECT_NEAR(double(time), double(std::time(nullptr)), 60);
    }
    for (const engine::LogEntry& entry : log) EXPECT_NE(entry.kind, engine::LogKind::Warning) << entry.text;

    content->ForgetRequests();
    Restart();
    ASSERT_TRUE(Until([&] { return HeartBeats(2) >= 1; }));
    // The content is up to date, so neither the lists of packets nor any packet is fetched.
    EXPECT_EQ(Requested(), "/CDNFlag.txt /Version.txt /ServerList.xml ");

    // After another change, the client downloads only the packet with the changed file.
    Replace("Lua/Config/documents.lua", "return {", "return {\n    [77] = \"newest\",", "newer");
    ResourcePublisher{folder / "newer", folder / "packages", folder / "server"}.Publish();
    content->ForgetRequests();
    Restart();
    ASSERT_TRUE(Until([&] { return HeartBeats(3) >= 1; }));
    // The four files in lists, one packet and the server list.
    EXPECT_EQ(content->Requests().size(), 6u) << Requested();
    EXPECT_TRUE(Requested().starts_with(lists + "/Assets/Android/update-1-0-")) << Requested();
    EXPECT_EQ(LocalizeDocument::GetDoc(77), "newest");
}

// A component of the first scene replaces the client's code module before the update of the content.
TEST_F(ClientStart, InstallsANewCodeModuleFirst) {
    ASSERT_TRUE(engine::WriteFileAtomically(folder / "client_module.bin", std::string_view("code")));
    ContentBuilder{folder / "packages", folder / "server", ""}.AddCodeModule(folder / "client_module.bin", "2");
    // The fields of VRN_UIDllUpdate name their nodes by path, so these paths must match the names
    // of the children below.
    ASSERT_TRUE(engine::WriteFileAtomically(folder / "resources/Scene/VRN_SceneStart.scene", std::string_view(R"(
        {"children": [
          {"name": "GameInit", "components": [{"class": "VRN_GameInitEntry"}]},
          {"template": "UI/Templates/root/Canvas", "name": "CodeModule", "components": [
            {"class": "VRN_UIDllUpdate", "enabled": false, "fields": {
              "Progress": {"node": "CodeModule/Bar"},
              "TipText": {"node": "CodeModule/Text", "class": "Text"},
              "DialogGo": {"node": "CodeModule/Restart"},
              "OKButton": {"node": "CodeModule/Restart", "class": "Button"}}}], "children": [
            {"template": "UI/Templates/Parts/Bar", "name": "Bar"},
            {"template": "UI/Templates/Parts/Text", "name": "Text"},
            {"template": "UI/Templates/Parts/Button", "name": "Restart", "active": false}]}]})")));
    content->ForgetRequests();
    Restart();
    // The button is inactive in the scene, so finding it shows that the client has offered the
    // restart.
    ASSERT_TRUE(Until([] { return engine::Find("CodeModule/Restart") != nullptr; })) << Requested();
    // The client waits for the restart here and hasn't asked for any content yet.
    EXPECT_EQ(Requested(), "/Dll/DllVersion.txt /Dll/client_module.bin ");
    EXPECT_EQ(engine::ReadFile(folder / "data/private/client_module.bin"), "code");

    const int before = HeartBeats(1);  // the client may have logged in before the restart
    Restart();
    ASSERT_TRUE(Until([&] { return HeartBeats(before ? 2 : 1) >= 1; })) << Requested();
}

TEST_F(ClientStart, ReconnectsAfterAServerRestartAndALostConnection) {
    const auto isOnRoles = [] { return engine::ActiveScene() == "VRN_SceneRole"; };
    ASSERT_TRUE(Until([&] { return isOnRoles() && HeartBeats(1) >= 1; }));
    EXPECT_EQ(game->Count(MsgData_cReconnect::kId), 0);

    // The server restarts and has forgotten all logins. The scripts retry until it answers, and then the client
    // logs in again.
    const int port = game->Port();
    game.reset();
    ASSERT_TRUE(Until([&] { return Told("doesn't answer"); }));
    game.emplace(port);
    // The new server's record starts empty, so this login was made after the restart. The single
    // reconnection counted below was tried first, with a login that this server doesn't know.
    ASSERT_TRUE(Until([&] { return game->Count(VRNMsgData_cLogin::kId) >= 1 && isOnRoles(); }));
    EXPECT_EQ(game->Count(MsgData_cReconnect::kId), 1);

    // Only the connection is lost: the client resumes its old login.
    game->Cut();
    ASSERT_TRUE(Until([&] { return game->Count(MsgData_cReconnect::kId) == 2; }));
    // A copy, so the search isn't disturbed by requests that arrive in the meantime.
    const std::vector<sample::GameRequest> requests = game->Requests();
    const auto last = std::find_if(requests.rbegin(), requests.rend(), [](const sample::GameRequest& request) {
        return request.cmd == MsgData_cReconnect::kId;
    });
    ASSERT_EQ(last->body.size(), 64u + 64 + 1 + 4);
    // Two fields of 64 bytes come first, so byte 128 is the one after them: it tells the server on
    // which map the client is.
    EXPECT_EQ(last->body[128], MapMgr::Map_SelectRole);
    // The broken connections leave errors in the log, so whatever has been counted up to here is
    // declared as expected.
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

// Reads all scenes and templates without creating objects, so no component wakes.
TEST_F(ClientStart, ScenesAndTemplatesUseOnlyExistingClassesAndMembers) {
    // Counts the files, so the test can't pass merely because the folder was empty or the
    // extensions have changed.
    int files = 0;
    for (const auto& entry : fs::recursive_directory_iterator(folder / "resources")) {
        const std::string extension = entry.path().extension();
        if (extension != ".scene" && extension != ".sceneobject") continue;
        ++files;
        EXPECT_TRUE(engine::ReadTemplate(engine::ReadFile(entry.path()).value(), "read", entry.path().string()));
    }
    EXPECT_GT(files, 5);
}

}  // namespace
