#include <signal.h>
#include <sys/wait.h>
#include <time.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <random>
#include <set>
#include <thread>

#include "assets/archives.h"
#include "assets/content_builder.h"
#include "assets/packet_downloads.h"
#include "assets/resource_publisher.h"
#include "assets/update_driver.h"
#include "assets/update_settings.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/md5.h"
#include "engine/objects/frame.h"
#include "engine/objects/post.h"
#include "engine/services/assets.h"
#include "engine/services/paths.h"
#include "engine/services/string_table.h"
#include "engine/services/text.h"
#include "kit/disk.h"
#include "kit/temp_folder.h"
#include "kit/world.h"
#include "sample_servers/http_server.h"

namespace fs = std::filesystem;
using engine::Format;
using sample::HttpReply;
using sample::HttpRequest;

namespace {

std::string Noise(std::size_t size, unsigned seed) {
    std::minstd_rand random(seed + 1);
    std::string bytes(size, '\0');
    for (char& c : bytes) c = char(random());
    return bytes;
}

void Put(const fs::path& file, std::string_view content) {
    ASSERT_TRUE(engine::WriteFileAtomically(file, content));
}

std::map<std::string, std::string> Digests(const fs::path& folder) {
    std::map<std::string, std::string> files;
    if (fs::exists(folder))
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file())
                files[entry.path().lexically_relative(folder).string()] =
                    MD5SumTool::GetMD5(engine::ReadFileBytes(entry.path()).value());
    return files;
}

// Returns the digests of all files on the phone. Sorts the list of downloaded packets, because they may arrive in
// any order.
std::map<std::string, std::string> Content(const fs::path& phone) {
    auto files = Digests(phone / "1.0.0");
    auto names = VRN_CSVTool::LoadCSVHashSet(phone / "1.0.0/Out/LocalList");
    std::string sorted;
    for (const std::string& name : std::set<std::string>(names.begin(), names.end())) sorted += name + " ";
    files["Out/LocalList"] = sorted;
    return files;
}

constexpr const char* kAssets = "/Assets/Android/";
constexpr const char* kBundles = "/Assets/Android/ABList_Compress";
constexpr const char* kPackets = "/Assets/Android/VRN_ABPacketData.bytes_Compress";

// A client on an empty phone, and a content server. The test confirms and retries downloads like a player.
class Update : public World {
protected:
    void SetUp() override {
        World::SetUp();
        // The zip library needs the time zone on several threads. Unless TZ is set, the C library reads the time
        // zone each time, under a lock that the thread sanitizer doesn't see.
        ::setenv("TZ", "UTC", 0);
        ::tzset();
        BuildContent();
        server.ServeFolder(folder / "server");
        StartClient(server.Url(), folder / "phone");
    }
    void TearDown() override {
        engine::Assets::SetFolder("resources");
        engine::Paths() = {};
        int errors = 0;
        for (const auto& entry : log) errors += entry.kind == engine::LogKind::Error;
        ExpectErrors(errors);  // errors are expected in these tests, but a logged exception still fails them
        World::TearDown();
    }

    virtual void BuildContent() {
        const fs::path packages = folder / "packages";
        for (int i = 0; i < 6; ++i)
            Put(packages / Format("0-0/assets/first{0}.unity3d", i), Noise(60000, unsigned(i)));
        for (int i = 0; i < 6; ++i)
            Put(packages / Format("0-1/assets/maps/{0}.scene", i), Noise(50000, unsigned(i + 10)));
        Put(packages / "2-0/assets/first1.unity3d", "newer");
        ContentBuilder{packages, folder / "server", "1.0.2", 150000}.Build();
        firstPacket = kAssets + PacketOf("assets/first0.unity3d");
    }
    std::string PacketOf(const std::string& file) const {
        for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android"))
            if (entry.path().extension() == ".zip" && VRN_ZipCompTool::Digests(entry.path()).count(file))
                return entry.path().filename().string();
        ADD_FAILURE() << "no packet contains " << file;
        return {};
    }

    void StartClient(const std::string& url, const fs::path& phone) {
        std::string settings = Format("RootUrl = {0}\nresversion = 1.0.0\n", url);
        Put(folder / "resources/Data/UpSetting.txt", CommonTools::TextDecode(settings));
        engine::Assets::SetFolder(folder / "resources");
        engine::Paths().persistentData = phone;
        codes.clear();
        CoreEntry::gEventMgr()->AddListener(GE_DOWNLOAD_ASSET, [this](GameEvent, EventArg p) { OnStep(*p); });
        ABUpdateMgr::Instance();
    }
    void StopClient() {
        engine::ResetWorld();
        engine::ResetSingles();
        engine::DropPosted();
    }
    void RestartClient() {
        StopClient();
        StartClient(server.Url(), folder / "phone");
    }

    void OnStep(EventParameter& p) {
        const int code = p.intParameter;
        if (code == UpdateCode::Progress) {
            shown[p.stringParameter].insert(p.floatParameter);
            return;
        }
        codes.push_back(code);
        shownAt[code] = {p.stringParameter, p.floatParameter};
        if (code == UpdateCode::Confirm && !waitsToConfirm) ABUpdateMgr::Instance()->ConfirmUpdate();
        if (code == UpdateCode::PacketsFailed && retries-- > 0) p.objParameter.As<std::function<void()>>()();
        if (code == UpdateCode::VersionFailed && retries-- > 0) ABUpdateMgr::Instance()->BeginUpdate();
    }

    // Runs frames until the condition is true. A frame takes about a millisecond of real time, but 0.1 s of game
    // time.
    template <class Condition>
    bool RunUntil(Condition condition, double seconds = 30) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            engine::Frame(0.1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    bool Reached(int code) const { return std::count(codes.begin(), codes.end(), code) > 0; }
    bool IsRecorded() const { return fs::exists(engine::Paths().persistentData / "1.0.0/Version.txt"); }

    // Updates the content and enters the game. Returns false when the update wasn't complete.
    bool RunUpdate() {
        ABUpdateMgr::Instance()->BeginUpdate();
        EXPECT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
        CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
        return ABUpdateMgr::Instance()->HasCurrentLists() && RunUntil([&] { return IsRecorded(); });
    }

    // Returns the digests of the files that an undisturbed update leaves on another phone.
    std::map<std::string, std::string> Expected() {
        StopClient();
        StartClient(server.Url(), folder / "otherphone");
        EXPECT_TRUE(RunUpdate());
        auto content = Content(folder / "otherphone");
        StopClient();
        StartClient(server.Url(), folder / "phone");
        return content;
    }

    kit::TempFolder folder;
    sample::HttpServer server;
    std::string firstPacket;  // address of a packet of the first phase
    std::vector<int> codes;
    std::map<int, std::pair<std::string, float>> shownAt;  // the text and the progress at each code
    std::map<std::string, std::set<float>> shown;          // what the player reads, and the progress beside it
    int retries = 0;
    bool waitsToConfirm = false;  // the player doesn't confirm downloads yet
};

}  // namespace

TEST_F(Update, DownloadsNothingWhileTheInstalledVersionIsOffered) {
    Put(folder / "server/Version.txt", "1.0.0");
    for (const bool isScrambled : {true, false}) {
        std::string settings = Format("IS_Lua = {0}", int(isScrambled));
        Put(folder / "resources/Data/CommonSetting.text", CommonTools::TextDecode(settings));
        Put(folder / "resources" / (isScrambled ? "Bin/Lua/main.lua" : "Lua/main.lua"), "");
        for (int start = 0; start < 3; ++start) {
            RestartClient();
            EXPECT_TRUE(RunUpdate());
            EXPECT_FALSE(Reached(UpdateCode::Confirm)) << isScrambled << start;
        }
        fs::remove_all(folder / "resources/Bin");
    }
    RestartClient();
    // The content has turned out to be older than the game server.
    ABCommon::Instance()->WriteForceVersion("");
    EXPECT_TRUE(RunUpdate());
    EXPECT_TRUE(Reached(UpdateCode::Confirm));
    const fs::path file = folder / "phone/1.0.0/Out/assets/first0.unity3d";
    ASSERT_TRUE(fs::remove(file));
    RestartClient();
    EXPECT_TRUE(RunUpdate());
    EXPECT_TRUE(fs::exists(file));
}

TEST_F(Update, DownloadsAllPackagesInTwoPhases) {
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    EXPECT_EQ(codes, (std::vector<int>{UpdateCode::Confirm, UpdateCode::Complete}));
    EXPECT_EQ(shownAt[UpdateCode::Confirm].second, 0);
    EXPECT_EQ(shown[engine::InterfaceText("11")], std::set<float>{0});
    EXPECT_EQ(shownAt[UpdateCode::Complete].first, engine::InterfaceText("17"));
    for (const HttpRequest& request : server.Requests()) EXPECT_NE(request.query, "") << "a cache might answer";
    const fs::path out = folder / "phone/1.0.0/Out";
    EXPECT_EQ(engine::ReadFile(out / "assets/first1.unity3d"), "newer");
    EXPECT_EQ(engine::ReadFile(folder / "phone/1.0.0/Force.txt"), "1.0.2");
    EXPECT_FALSE(fs::exists(out / "assets/maps"));
    RunUntil([] { return false; }, 0.2);
    EXPECT_FALSE(fs::exists(out / "assets/maps"));  // these are downloaded only when the player is in the game

    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    ASSERT_TRUE(RunUntil([&] { return IsRecorded(); }));
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(engine::ReadFile(out / Format("assets/maps/{0}.scene", i)), Noise(50000, unsigned(i + 10)));
    const ABUpdateMgr& update = *ABUpdateMgr::Instance();
    EXPECT_EQ(update.GetCurrentDownloadSize(), update.GetTotalDownloadSize());

    server.ForgetRequests();
    RestartClient();
    shown.clear();
    EXPECT_TRUE(RunUpdate());
    EXPECT_EQ(codes, std::vector<int>{UpdateCode::Complete});
    EXPECT_EQ(server.Count(kBundles), 0);  // the phone is up to date, so the client needs no lists
    EXPECT_GT(shown[engine::InterfaceText("10")].size(), 2u);  // the files are compared
    EXPECT_EQ(*shown[engine::InterfaceText("10")].rbegin(), 1);

    fs::remove(out / "ABList");
    RestartClient();
    EXPECT_TRUE(RunUpdate());
    EXPECT_TRUE(fs::exists(out / "ABList"));
}

// Half of a file has arrived on a slow network.
TEST_F(Update, ShowsTheProgressOfEachFile) {
    const struct {
        const char *path, *text;
        float progress;
    } kFiles[] = {{"/CDNFlag.txt", "19", 0.5f},
                  {"/Version.txt", "19", 0.5f},
                  {kBundles, "9", 0.25f},
                  {kPackets, "9", 0.75f}};
    for (const auto& file : kFiles) {
        RestartClient();
        shown.clear();
        server.Handle(file.path, {.body = "1234", .stallAfter = 2});
        ABUpdateMgr::Instance()->BeginUpdate();
        EXPECT_TRUE(RunUntil([&] { return shown[engine::InterfaceText(file.text)].contains(file.progress); }))
            << file.path;
        server.Handle(file.path, nullptr);
    }
    RestartClient();
    server.Handle("/Version.txt", {.status = 404});
    ABUpdateMgr::Instance()->BeginUpdate();
    EXPECT_TRUE(RunUntil([&] { return Reached(UpdateCode::VersionFailed); }));
    EXPECT_EQ(shownAt[UpdateCode::VersionFailed], std::pair(engine::InterfaceText("14"), 0.0f));
}

// New content is published while the player is asked to confirm the download of the last one.
TEST_F(Update, AsksOnlyForPacketsThatAreStillOffered) {
    waitsToConfirm = true;
    std::vector<int> packets;
    for (const char* version : {"1.0.2", "1.0.3"}) {
        ContentBuilder{folder / "packages", folder / "server", version, 150000}.Build();
        codes.clear();
        ABUpdateMgr::Instance()->BeginUpdate();
        ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Confirm); }));
        packets.push_back(ABUpdateMgr::Instance()->GetTotalDownloadNum());
        fs::remove_all(folder / "packages/2-0");
    }
    EXPECT_EQ(packets[1], packets[0] - 1);
}

TEST_F(Update, QueuesFailedDownloadsEveryHalfMinute) {
    ABUpdateMgr::Instance()->SetPause();
    VRN_ABErrorTaskHandler& failed = *VRN_ABErrorTaskHandler::Instance();
    for (const int seconds : {29, 28, 28}) {
        failed.AddErrorTask(std::make_shared<VRN_ABPacketData>(0, 9, seconds));
        for (int second = 0; second < seconds; ++second) engine::Frame(1);
        EXPECT_EQ(failed.GetErrorNum(), 1);
        engine::Frame(1), engine::Frame(1);
        EXPECT_EQ(failed.GetErrorNum(), 0);
    }
}

TEST_F(Update, EndsWithTheSameFilesAfterAnyFaultyAnswer) {
    const auto expected = Expected();
    const std::string archive = *engine::ReadFile(folder / "server" / firstPacket.substr(1));
    struct Case {
        const char* name;
        std::string path;
        std::vector<HttpReply> replies;  // the first replies; later requests get the real file
    };
    const HttpReply cut{.body = archive, .cutAfter = 50000};
    const Case cases[] = {
        {"connection cut", firstPacket, {cut, cut}},
        {"whole file in place of the rest", firstPacket, {cut, {.body = archive, .ranges = false}}},
        {"rest refused", firstPacket, {cut, {.status = 416}}},
        {"packet missing", firstPacket, {{.status = 404, .body = "no"}, {.status = 500}}},
        {"garbage in place of a packet",
         firstPacket,
         {{.body = "<html>#</html>"}, {.body = Noise(200000, 7)}, {.body = ""}}},
        {"garbage after a cut", firstPacket, {cut, {.status = 206, .body = Noise(100000, 7)}}},
        {"more than the list says", firstPacket, {{.body = archive + Noise(500000, 7), .stallAfter = 400000}}},
        {"not HTTP at all", firstPacket, {{.raw = "garbage"}}},
        {"bundle list missing twice", kBundles, {{.status = 404}, {.status = 404}}},
        {"bundle list missing", kBundles, {{.status = 404}, {.status = 404}, {.status = 404}}},
        {"bundle list empty", kBundles, {{}, {}, {}}},
        {"bundle list garbage", kBundles, {{.body = "<html>"}, {.body = archive.substr(0, 1000)}, {.body = "PK"}}},
        {"packet list garbage", kPackets, {{.body = "<html>"}, {.status = 404}, {}}},
        {"packet list is another archive", kPackets, {{.body = archive}}},
        {"bundle list is another archive", kBundles, {{.body = archive}}},
        {"version missing", "/Version.txt", {{.status = 404}}},
        {"login page in place of the version", "/Version.txt", {{.body = "<html>\n<a href='#'>\n<a href='#'>"}}},
        {"login page in place of the flag", "/CDNFlag.txt", {{.body = "\n<html>"}}},
        {"flag with a line break", "/CDNFlag.txt", {{.body = "a=b&c\n"}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        StopClient();
        fs::remove_all(folder / "phone");
        StartClient(server.Url(), folder / "phone");
        retries = 10;
        auto left = std::make_shared<std::atomic<std::size_t>>(0);
        server.Handle(c.path, [this, &c, left](const HttpRequest& request) -> HttpReply {
            const std::size_t i = (*left)++;
            return i < c.replies.size() ? c.replies[i]
                                        : HttpReply{.file = folder / "server" / request.path.substr(1)};
        });
        if (!RunUpdate()) {
            RestartClient();
            EXPECT_TRUE(RunUpdate());
        }
        server.Handle(c.path, nullptr);
        EXPECT_EQ(Content(folder / "phone"), expected);
    }
}

TEST_F(Update, ContinuesPartlyDownloadedPackets) {
    server.Handle(firstPacket, [this](const HttpRequest& request) {
        HttpReply reply{.file = folder / "server" / request.path.substr(1)};
        if (request.Header("range").empty()) reply.cutAfter = 50000;
        return reply;
    });
    retries = 1;
    EXPECT_TRUE(RunUpdate());
    std::vector<std::string> ranges;
    for (const auto& request : server.Requests())
        if (request.path == firstPacket) ranges.push_back(request.Header("range"));
    EXPECT_EQ(ranges, (std::vector<std::string>{"", "bytes=50000-"}));
    EXPECT_EQ(codes, (std::vector<int>{UpdateCode::Confirm, UpdateCode::PacketsFailed, UpdateCode::Complete}));
}

// The archive on the server became smaller, and the part on the phone is already longer.
TEST_F(Update, BeginsAgainWhenTheRestOfAPacketIsRefused) {
    server.Handle(firstPacket, [this](const HttpRequest& request) {
        if (!request.Header("range").empty()) return HttpReply{.status = 416};
        HttpReply reply{.file = folder / "server" / request.path.substr(1)};
        if (server.Count(firstPacket) == 1) reply.cutAfter = 50000;
        return reply;
    });
    retries = 5;
    EXPECT_TRUE(RunUpdate());
}

TEST_F(Update, RecoversFromAFullDisk) {
    const auto expected = Expected();
    for (rlim_t room : {0, 10, 1000, 55000, 100000}) {
        SCOPED_TRACE(room);
        StopClient();
        fs::remove_all(folder / "phone");
        StartClient(server.Url(), folder / "phone");
        kit::SetDiskRoom(room);
        ABUpdateMgr::Instance()->BeginUpdate();
        // If not even the lists fit on the disk, there is no content to play with, and the update reports
        // VersionFailed.
        EXPECT_TRUE(
            RunUntil([&] { return Reached(UpdateCode::VersionFailed) || Reached(UpdateCode::PacketsFailed); }));
        kit::SetDiskRoom(RLIM_INFINITY);
        RestartClient();
        EXPECT_TRUE(RunUpdate());
        EXPECT_EQ(Content(folder / "phone"), expected);
    }
}

// Publishers may list a wrong size. A file with the right content isn't downloaded again.
TEST_F(Update, KeepsSoundFilesWhoseListedSizeIsWrong) {
    EXPECT_TRUE(RunUpdate());
    const fs::path list = folder / "phone/1.0.0/Out/ABList";
    std::string text = engine::ReadFile(list).value();
    const std::string size = "\"FileSize\":60000";
    ASSERT_NE(text.find(size), text.npos);
    for (auto at = text.find(size); at != text.npos; at = text.find(size)) text[at + size.size() - 1] = '7';
    Put(list, text);
    for (const bool isDamaged : {false, true, false}) {
        if (isDamaged) Put(folder / "phone/1.0.0/Out/assets/first0.unity3d", Noise(60000, 99));
        RestartClient();
        server.ForgetRequests();
        EXPECT_TRUE(RunUpdate());
        EXPECT_EQ(server.Count(firstPacket), isDamaged);
        EXPECT_EQ(std::ranges::count_if(server.Requests(),
                                        [](const HttpRequest& request) { return request.path.ends_with(".zip"); }),
                  isDamaged);
    }
}

// The packets were compressed again, and the packet list still has their old sizes.
TEST_F(Update, DownloadsPacketsWhoseListedSizeIsWrong) {
    VRN_ABPacket list(folder.Path());
    const auto packed = engine::ReadFileBytes(folder / "server" / (kPackets + 1)).value();
    VRN_ZipCompTool::UncompressBytes(packed, list.BytesFilePath());
    list.LoadDataFromBytes();
    for (const PacketPtr& packet : list.GetPacketData())
        packet->PacketSize = packet->PacketSize * (packet->PacketId % 2 ? 3 : 5) / 4;
    list.SaveDataToBytes();
    const auto bytes = VRN_ZipCompTool::CompressBytes(engine::ReadFileBytes(list.BytesFilePath()).value());
    Put(folder / "server" / (kPackets + 1), {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    EXPECT_TRUE(RunUpdate());
    EXPECT_FALSE(Reached(UpdateCode::PacketsFailed));
}

// A damaged entry script would prevent each start. The damage didn't change the file's length.
TEST_F(Update, RestoresDamagedScripts) {
    const std::string scripts[] = {"assets/resources/lua/main.lua.text", "assets/resources/bin/lua/main.lua.text"};
    for (const std::string& script : scripts) Put(folder / "packages/3-0" / script, "sound");
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    EXPECT_TRUE(RunUpdate());
    for (const std::string& script : scripts) {
        Put(folder / "phone/1.0.0/Out" / script, "wrong");
        RestartClient();
        EXPECT_TRUE(RunUpdate());
        EXPECT_EQ(engine::ReadFile(folder / "phone/1.0.0/Out" / script), "sound");
        EXPECT_TRUE(std::ranges::any_of(
            log, [&](const auto& e) { return e.text.starts_with(script + " is missing or damaged"); }));
    }
}

// To read all files of a large game would take minutes on a slow phone. A file that is changed here, with the same
// length, shows whether it was read.
TEST_F(Update, ReadsOnlyTheFilesThatDifferInTheNewVersion) {
    EXPECT_TRUE(RunUpdate());
    Put(folder / "packages/0-0/assets/first2.unity3d", Noise(60000, 50));
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    const fs::path unchanged = folder / "phone/1.0.0/Out/assets/first4.unity3d";
    Put(unchanged, Noise(60000, 51));
    RestartClient();
    EXPECT_TRUE(RunUpdate());
    EXPECT_EQ(engine::ReadFile(folder / "phone/1.0.0/Out/assets/first2.unity3d"), Noise(60000, 50));
    EXPECT_EQ(engine::ReadFile(unchanged), Noise(60000, 51));
}

// A mirror lags behind: it sends the old packet list once, together with the new bundle list. The files in the old
// packets don't match the new digests.
TEST_F(Update, DownloadsListsAgainWhenTheyDontMatch) {
    const std::string stale = engine::ReadFile(folder / "server" / (kPackets + 1)).value();
    for (int i = 0; i < 6; ++i) Put(folder / Format("packages/0-0/assets/first{0}.unity3d", i), Noise(60000, 50u));
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    std::atomic<bool> lags = true;
    server.Handle(kPackets, [&](const HttpRequest& request) -> HttpReply {
        if (lags.exchange(false)) return {.body = stale};
        return {.file = folder / "server" / request.path.substr(1)};
    });
    retries = 2;
    EXPECT_TRUE(RunUpdate());
    EXPECT_EQ(std::ranges::count(codes, int(UpdateCode::PacketsFailed)), 2);
}

// The operators put the last version back on the server, and publish a repaired version later. The changed files
// have the same length in all versions.
TEST_F(Update, CanReturnToTheLastVersion) {
    const fs::path out = folder / "phone/1.0.0/Out/assets", offered = folder / "server", last = folder / "last";
    const auto update = [&] {
        codes.clear();
        CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
        EXPECT_TRUE(RunUpdate());
        EXPECT_TRUE(RunUntil(
            [&] { return ABCommon::Instance()->LocalVersion() == engine::ReadFile(offered / "Version.txt"); }));
    };
    for (const bool restarts : {false, true}) {
        SCOPED_TRACE(restarts);
        const auto next = [&] {
            if (restarts) RestartClient();
            update();
        };
        next();
        const auto good = Digests(out);
        fs::remove_all(last);
        fs::copy(offered, last, fs::copy_options::recursive);
        for (const unsigned seed : {90u, 91u}) {
            Put(folder / "packages/3-0/assets/first0.unity3d", Noise(60000, seed + restarts));
            Put(folder / "packages/3-0/assets/maps/0.scene", Noise(50000, seed + restarts));
            ContentBuilder{folder / "packages", offered, Format("1.0.{0}", seed + restarts), 150000}.Build();
            next();
            EXPECT_EQ(engine::ReadFile(out / "first0.unity3d"), Noise(60000, seed + restarts));
            fs::remove_all(offered);
            fs::copy(last, offered, fs::copy_options::recursive);
            next();
            EXPECT_EQ(Digests(out), good);
        }
    }
}

// The server withdraws a version that the phone has downloaded only partly. The withdrawn packets are still on the
// server.
TEST_F(Update, CanReturnToTheLastVersionDuringADownload) {
    const fs::path offered = folder / "server", out = folder / "phone/1.0.0/Out/assets";
    const auto offer = [&](const char* version) {
        for (const std::string file : {"/Version.txt", kBundles, kPackets})
            fs::copy_file((folder / version).string() + file, offered.string() + file,
                          fs::copy_options::overwrite_existing);
    };
    EXPECT_TRUE(RunUpdate());
    const auto good = Digests(out);
    fs::copy(offered, folder / "good", fs::copy_options::recursive);
    Put(folder / "packages/3-0/assets/first0.unity3d", "broken");
    Put(folder / "packages/0-1/assets/maps/new.scene", "comes during play");
    ContentBuilder{folder / "packages", offered, "1.0.3", 150000}.Build();
    fs::copy(offered, folder / "broken", fs::copy_options::recursive);
    std::string packet;
    for (const auto& entry : fs::directory_iterator(offered / "Assets/Android"))
        if (entry.path().filename().string().starts_with("update-3"))
            packet = kAssets + entry.path().filename().string();

    for (const int reached : {UpdateCode::PacketsFailed, UpdateCode::Complete}) {
        SCOPED_TRACE(reached);
        offer("broken");
        if (reached == UpdateCode::PacketsFailed) server.Handle(packet, {.status = 404});
        RestartClient();
        ABUpdateMgr::Instance()->BeginUpdate();
        ASSERT_TRUE(RunUntil([&] { return Reached(reached); }));
        EXPECT_EQ(engine::ReadFile(out / "first0.unity3d") == "broken", reached == UpdateCode::Complete);
        server.Handle(packet, nullptr);

        offer("good");
        for (int i = 0; i < 2; ++i) {
            RestartClient();
            EXPECT_TRUE(RunUpdate());
            EXPECT_EQ(Digests(out), good);
        }
    }
}

// The phone keeps packets that the new list doesn't contain, and downloads nothing again.
TEST_F(Update, DownloadsNothingAgainForAnIncompletePacketList) {
    EXPECT_TRUE(RunUpdate());
    const auto before = Digests(folder / "phone/1.0.0/Out/assets");
    VRN_ABPacket list(folder / "phone/1.0.0/Out");
    list.LoadDataFromBytes();
    auto packets = list.GetPacketData();
    std::erase_if(packets, [](const PacketPtr& packet) { return packet->Version > 0; });
    ASSERT_LT(packets.size(), list.GetPacketData().size());
    VRN_ABPacket shorter(folder.Path());
    shorter.UpdatePacketData(packets);
    shorter.SaveDataToBytes();
    const auto bytes = VRN_ZipCompTool::CompressBytes(engine::ReadFileBytes(shorter.BytesFilePath()).value());
    Put(folder / "server" / (kPackets + 1), {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    for (const bool restarts : {false, true}) {
        Put(folder / "server/Version.txt", restarts ? "1.0.4" : "1.0.3");
        if (restarts) RestartClient();
        server.ForgetRequests();
        codes.clear();
        EXPECT_TRUE(RunUpdate());
        for (const HttpRequest& request : server.Requests()) EXPECT_FALSE(request.path.ends_with(".zip"));
        EXPECT_EQ(Digests(folder / "phone/1.0.0/Out/assets"), before);
    }
}

// The phone deletes downloaded files while the client runs and still remembers them as downloaded.
TEST_F(Update, RestoresDeletedFilesInTheSameRun) {
    const auto expected = Expected();
    EXPECT_TRUE(RunUpdate());
    for (const char* gone : {"1.0.0/Out/assets", "1.0.0"}) {
        SCOPED_TRACE(gone);
        fs::remove_all(folder / "phone" / gone);
        EXPECT_TRUE(ABUpdateMgr::Instance()->TellLost("assets/first0.unity3d"));
        codes.clear();
        CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
        EXPECT_TRUE(RunUpdate());
        const auto isComplete = [&] {
            try {
                return Content(folder / "phone") == expected;
            } catch (const std::exception&) {
                return false;  // an archive was deleted while the test read it
            }
        };
        EXPECT_TRUE(RunUntil(isComplete));
    }
}

TEST_F(Update, RestoresAFileThatIsDeletedBeforeTheDownload) {
    EXPECT_TRUE(RunUpdate());
    Put(folder / "packages/3-0/assets/new.unity3d", Noise(60000, 99));
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    RestartClient();
    waitsToConfirm = true;
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Confirm); }));
    const fs::path file = folder / "phone/1.0.0/Out/assets/first0.unity3d";
    fs::remove(file);
    EXPECT_TRUE(ABUpdateMgr::Instance()->TellLost("assets/first0.unity3d"));
    waitsToConfirm = false;
    ABUpdateMgr::Instance()->ConfirmUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    EXPECT_TRUE(fs::exists(file));  // the game may need it at once
}

TEST_F(Update, KeepsTheArchiveWhenTheDiskIsFull) {
    Put(folder / "packages/3-0/assets/large", std::string(1000000, 'x'));  // compresses to almost nothing
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    kit::SetDiskRoom(500000);
    ABUpdateMgr::Instance()->BeginUpdate();
    EXPECT_TRUE(RunUntil([&] { return Reached(UpdateCode::PacketsFailed); }));
    kit::SetDiskRoom(RLIM_INFINITY);
    RestartClient();
    EXPECT_TRUE(RunUpdate());
    EXPECT_EQ(server.Count(kAssets + PacketOf("assets/large")), 1);
}

// Beside the content, the disk has room for one new archive and its files, but not for five archives at once.
TEST_F(Update, FitsOnANearlyFullDisk) {
    const auto publish = [&](int version) {
        for (int i = 0; i < 8; ++i)
            Put(folder / Format("packages/{0}-0/assets/large{1}", version, i),
                Noise(400000, unsigned(version * 10 + i)));
        Put(folder / Format("packages/{0}-0/assets/small", version + 5), Format("{0}", version));
        ContentBuilder{folder / "packages", folder / "server", Format("1.0.{0}", version), 300000}.Build();
    };
    publish(3);
    StopClient();
    const kit::SmallDisk disk(folder / "phone", 5'000'000);
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    StartClient(server.Url(), folder / "phone");
    EXPECT_TRUE(RunUpdate());
    publish(4);
    // The application that was installed before this one has left a part of its first download.
    const fs::path replaced = folder / "phone/0.9.0";
    Put(replaced / "Out/base-0-0-1.zip", std::string(500'000, 'x'));
    const fs::path photos = folder / "phone/photos";
    fs::create_directory(photos);
    RestartClient();
    EXPECT_TRUE(RunUpdate());
    EXPECT_FALSE(Reached(UpdateCode::PacketsFailed));
    EXPECT_FALSE(fs::exists(replaced));
    EXPECT_TRUE(fs::exists(photos));
    StopClient();
}

TEST_F(Update, DownloadsSeveralPacketsAtOnceAgainWhenThePlayerHasFreedSpace) {
    for (int i = 0; i < 12; ++i)
        Put(folder / Format("packages/3-0/assets/large{0}", i), Noise(400000, unsigned(i)));
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 300000}.Build();
    StopClient();
    const kit::SmallDisk disk(folder / "phone", 40'000'000);
    if (!disk.IsThere()) GTEST_SKIP() << "only root can mount a small disk";
    Put(folder / "phone/photos", std::string(39'000'000, 'x'));
    StartClient(server.Url(), folder / "phone");
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::PacketsFailed); }));

    std::atomic<int> downloads = 0, most = 0;
    for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android"))
        server.Handle(kAssets + entry.path().filename().string(), [&, file = entry.path()](const HttpRequest&) {
            if (const int now = ++downloads; now > most) most = now;
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
            --downloads;
            return HttpReply{.file = file};
        });
    fs::remove(folder / "phone/photos");
    retries = 9;
    EXPECT_TRUE(RunUpdate());
    EXPECT_GT(most, 2);
    StopClient();
}

TEST_F(Update, DownloadsTimeOutWithoutProgressButNotDuringAPause) {
    DownLoadTask watch;
    const auto lasts = [&](int seconds, float progress) {
        for (int i = 0; i < seconds; ++i) {
            realTime += 1;
            if (watch.IsTimeout(progress)) return false;
        }
        return true;
    };
    for (const float progress : {0.0f, 0.2f, 0.4f, 0.5f}) EXPECT_TRUE(lasts(25, progress));
    realTime += 600;  // the phone is locked
    EXPECT_TRUE(lasts(5, 0.5f));
    EXPECT_FALSE(lasts(5, 0.5f));
}

// On a bad network a connection may stay open without any data.
TEST_F(Update, AsksAgainForListsThatStopArriving) {
    for (const char* list : {kBundles, kPackets})
        server.Handle(list, [this, list](const HttpRequest& request) {
            HttpReply reply{.file = folder / "server" / request.path.substr(1)};
            if (server.Count(list) == 1) reply.stallAfter = 10;
            return reply;
        });
    ABUpdateMgr::Instance()->BeginUpdate();
    for (const char* list : {kBundles, kPackets}) {
        ASSERT_TRUE(RunUntil([&] { return server.Count(list) == 1; }));
        ASSERT_TRUE(RunUntil([&] {
            realTime += 1;
            return server.Count(list) == 2;
        }));
    }
    EXPECT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
}

TEST_F(Update, UsesTheOldListsWhenNewOnesAreMissing) {
    Put(folder / "phone/1.0.0/Out/assets/gone.base-0-0-9.zip.part", "left by a killed run");
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    EXPECT_FALSE(fs::exists(folder / "phone/1.0.0/Out/assets/gone.base-0-0-9.zip.part"));

    const fs::path out = folder / "phone/1.0.0/Out", archive = out / fs::path(firstPacket).filename();
    const auto list = engine::ReadFile(out / "ABList");
    Put(archive, "left by a run that was killed after it had unpacked the packet");
    Put(out / "update-2-0-9.zip", "part of a packet that newer content has replaced");
    Put(folder / "packages/3-0/assets/first2.unity3d", "newest");
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    RestartClient();
    server.Handle(kPackets, {.status = 404});
    EXPECT_FALSE(RunUpdate());
    EXPECT_EQ(codes, std::vector<int>{UpdateCode::Complete});
    EXPECT_EQ(engine::ReadFile(out / "ABList"), list);
    EXPECT_FALSE(fs::exists(archive));
    EXPECT_FALSE(fs::exists(out / "update-2-0-9.zip"));
    const fs::path maps = folder / "phone/1.0.0/Out/assets/maps";
    EXPECT_TRUE(RunUntil([&] {
        for (int i = 0; i < 6; ++i)
            if (!fs::exists(maps / Format("{0}.scene", i))) return false;
        return true;
    }));
    RunUntil([] { return false; }, 0.2);
    EXPECT_FALSE(IsRecorded());
}

// A client that accepted damaged lists would record the new version without downloading its files.
TEST_F(Update, UsesTheOldListsWhenNewOnesAreDamaged) {
    ASSERT_TRUE(RunUpdate());
    Put(folder / "packages/3-0/assets/first2.unity3d", "newest");
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    const engine::Bytes damaged = VRN_ZipCompTool::CompressBytes({1, 2, 3});
    for (const char* list : {kBundles, kPackets}) {
        RestartClient();
        server.Handle(list, {.body = std::string(damaged.begin(), damaged.end())});
        EXPECT_FALSE(RunUpdate()) << list;
        server.Handle(list, sample::HttpServer::Handler());
    }
    RestartClient();
    EXPECT_TRUE(RunUpdate());
    EXPECT_EQ(engine::ReadFile(folder / "phone/1.0.0/Out/assets/first2.unity3d"), "newest");
}

TEST_F(Update, CanBeRepeatedInTheSameRun) {
    auto check = [this] {
        codes.clear();
        ABUpdateMgr::Instance()->BeginUpdate();
        EXPECT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    };
    check();
    check();  // repeats the update while the background packets wait
    EXPECT_EQ(codes, std::vector<int>{UpdateCode::Complete});
    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    ASSERT_TRUE(RunUntil([&] { return IsRecorded(); }));

    Put(folder / "packages/3-0/assets/first0.unity3d", "newest");
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    check();
    EXPECT_EQ(codes, (std::vector<int>{UpdateCode::Confirm, UpdateCode::Complete}));
    EXPECT_EQ(engine::ReadFile(folder / "phone/1.0.0/Out/assets/first0.unity3d"), "newest");
}

// The last background packet may arrive while the player is still asked to confirm the download of a new version.
TEST_F(Update, IsNotEndedByTheLastBackgroundDownload) {
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    Put(folder / "packages/3-0/assets/first2.unity3d", "newest");
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();

    codes.clear();
    waitsToConfirm = true;
    ABUpdateMgr::Instance()->BeginUpdate();
    const fs::path out = folder / "phone/1.0.0/Out";
    ASSERT_TRUE(RunUntil([&] {
        int maps = 0;
        for (int i = 0; i < 6; ++i) maps += fs::exists(out / Format("assets/maps/{0}.scene", i));
        return maps == 6;
    }));
    RunUntil([] { return false; }, 0.2);
    EXPECT_EQ(codes, std::vector<int>{UpdateCode::Confirm});
    ABUpdateMgr::Instance()->ConfirmUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    EXPECT_TRUE(engine::ReadFile(out / "assets/first2.unity3d") == "newest");
}

// The content for low levels comes first, also after a time without a network.
TEST_F(Update, KeepsItsOrderWhenDownloadsFail) {
    for (int level = 2; level <= 20; ++level)
        Put(folder / Format("packages/0-{0}/assets/level{0}", level), Noise(1000, unsigned(level)));
    ContentBuilder{folder / "packages", folder / "server", "1.0.3", 150000}.Build();
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    std::map<std::string, int> levels;  // of the packets that are downloaded during the game
    for (const auto& entry : fs::directory_iterator(folder / "server/Assets/Android"))
        if (const std::string name = entry.path().filename(); name.starts_with("base-0-") && name[7] != '0')
            levels[kAssets + name] = std::stoi(name.substr(7));
    for (const auto& [path, level] : levels) server.Handle(path, {.status = 503});
    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    ASSERT_TRUE(RunUntil([&] { return VRN_ABErrorTaskHandler::Instance()->GetErrorNum() == int(levels.size()); }));
    int failures = 0;
    CoreEntry::gEventMgr()->AddListener(GE_ASSET_DOWNLOAD_ERROR, [&](GameEvent, EventArg) { ++failures; });
    ABUpdateMgr::Instance()->TopDownloadAsset("assets/level20");  // the player waits for this file
    ASSERT_TRUE(RunUntil([&] { return failures > 0; }));
    for (const auto& [path, level] : levels)
        server.Handle(path, {.file = folder / "server" / path.substr(1), .delay = 0.05});
    server.ForgetRequests();
    ASSERT_TRUE(RunUntil([&] { return server.Requests().size() >= 5; }));
    std::multiset<int> first;
    for (int i = 0; i < 5; ++i) first.insert(levels.at(server.Requests()[std::size_t(i)].path));
    EXPECT_TRUE(first.contains(20));
    EXPECT_LE(*std::next(first.begin(), 3), 10);
}

TEST_F(Update, NeverChangesTheContentBehindAPacketName) {
    const fs::path packages = folder / "packages", assets = folder / "server/Assets/Android";
    auto archives = [&] {
        auto files = Digests(assets);
        std::erase_if(files, [](const auto& file) { return !file.first.ends_with(".zip"); });
        return files;
    };
    auto build = [&](const char* version, std::int64_t packetBytes) {
        ContentBuilder{packages, folder / "server", version, packetBytes}.Build();
    };
    EXPECT_TRUE(RunUpdate());
    const auto first = archives();
    for (const bool hasLostLists : {false, true}) {
        if (hasLostLists) fs::remove(assets / "VRN_ABPacketData.bytes_Compress");
        build("1.0.3", hasLostLists ? 150000 : 60000);
        EXPECT_EQ(archives(), first);  // another packet size doesn't change published packets
    }

    // The server's folder is lost, and two files have changed.
    fs::remove_all(folder / "server");
    Put(packages / "0-0/assets/first0.unity3d", "changed");
    Put(packages / "0-1/assets/maps/0.scene", "changed, too");
    build("1.0.4", 60000);
    Expected();
    fs::remove(folder / "phone/1.0.0/Version.txt");
    EXPECT_TRUE(RunUpdate());
    const fs::path out = folder / "phone/1.0.0/Out/assets";
    EXPECT_EQ(Digests(out), Digests(folder / "otherphone/1.0.0/Out/assets"));
    EXPECT_EQ(engine::ReadFile(out / "maps/0.scene"), "changed, too");
}

TEST_F(Update, OffersNoDeletedResources) {
    const ResourcePublisher publisher{folder / "shipped", folder / "published", folder / "offered"};
    const auto offered = [&] {
        publisher.Publish();
        const auto packed = engine::ReadFileBytes(folder / "offered/Assets/Android/ABList_Compress").value();
        const auto list = VRN_ZipCompTool::UncompressBytes(packed);
        std::string names;
        for (const auto& file : VRN_JsonHelper::FromJson<ABFileSimple>(std::string(list.begin(), list.end())))
            names += file.RelativePath + " ";
        return names;
    };
    Put(folder / "shipped/a.txt", "a");
    Put(folder / "shipped/Lua/main.lua", "");
    EXPECT_EQ(offered(), "assets/resources/a.text assets/resources/lua/main.lua.text ");
    fs::remove(folder / "shipped/a.txt");
    EXPECT_EQ(offered(), "assets/resources/lua/main.lua.text ");
}

TEST_F(Update, SendsTheCdnFlagAsAQuery) {
    server.Handle("/CDNFlag.txt", {.body = "a=b&c d\n"});
    EXPECT_TRUE(RunUpdate());
    for (const auto& request : server.Requests()) {
        if (request.path == "/Version.txt") {
            EXPECT_TRUE(request.query.starts_with("a=b&c%20d=")) << request.query;
        } else if (request.path == firstPacket) {
            EXPECT_TRUE(request.query.starts_with("a=b&c%20dZIP=")) << request.query;
        }
    }
}

TEST_F(Update, StopsWhenANewApplicationIsRequired) {
    struct Case {
        const char* version;
        std::string address;
    };
    // The Base64 texts mean "https://a.b/c" and "file:///etc/passwd".
    const Case cases[] = {{"1.0.2#2.0#x:eHg=,:aHR0cHM6Ly9hLmIvYw==", "https://a.b/c"},
                          {"1.0.2#2.0#:ZmlsZTovLy9ldGMvcGFzc3dk", ""},
                          {"1.0.2#2.0#:a:b,x:eHg=", ""},
                          {"1.0.0#2.0", ""}};
    for (const Case& c : cases) {
        RestartClient();
        server.Handle("/Version.txt", {.body = c.version});
        std::optional<std::string> address;
        CoreEntry::gEventMgr()->AddListener(GE_DOWNLOAD_ASSET, [&](GameEvent, EventArg p) {
            if (p->intParameter == UpdateCode::NewApplication) address = p->objParameter1.As<std::string>();
        });
        ABUpdateMgr::Instance()->BeginUpdate();
        EXPECT_TRUE(RunUntil([&] { return address.has_value(); }));
        EXPECT_EQ(address, c.address) << c.version;
        EXPECT_EQ(codes, std::vector<int>{UpdateCode::NewApplication});
        EXPECT_EQ(shownAt[UpdateCode::NewApplication], std::pair(std::string(), 1.0f));
        EXPECT_EQ(ABCommon::Instance()->NewPkgVersion, "2.0");
    }
}

TEST_F(Update, DownloadsARequestedPacketOnce) {
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    int results = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PACKET_DOWNLOAD, [&](GameEvent, EventArg) { ++results; });
    for (int i = 0; i < 3; ++i) ABUpdateMgr::Instance()->TopDownloadAsset("assets/maps/5.scene");
    int losses = 0;
    ABUpdateMgr::contentLost = [&] { ++losses; };
    ABUpdateMgr::Instance()->TopDownloadAsset("assets/first0.unity3d");  // already downloaded
    EXPECT_TRUE(fs::exists(folder / "phone/1.0.0/Out/assets/first0.unity3d"));
    EXPECT_EQ(losses, 0);
    ABUpdateMgr::contentLost = nullptr;
    ABUpdateMgr::Instance()->TopDownloadAsset("assets/unknown");
    server.ForgetRequests();
    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    ASSERT_TRUE(RunUntil([&] { return IsRecorded(); }));
    EXPECT_EQ(results, 2);
    EXPECT_EQ(server.Requests().size(), 2u);
}

TEST_F(Update, DownloadsUpToFivePacketsAtOnce) {
    fs::create_directories(folder / "phone/1.0.0/Out");
    for (int id = 1; id <= 6; ++id) {
        auto packet = std::make_shared<VRN_ABPacketData>(0, 9, id);
        packet->PacketSize = 2;
        const std::string path = "/Assets/Android/" + packet->PacketName;
        server.Handle(path, {.body = "PK", .stallAfter = 1});
        VRN_ABHttpMgr::Instance()->AddTask(packet);
        EXPECT_EQ(RunUntil([&] { return server.Count(path) == 1; }, id <= 5 ? 30 : 0.2), id <= 5);
    }
}

TEST_F(Update, ContinuesAPausedDownloadWhereItStopped) {
    ABUpdateMgr::Instance()->BeginUpdate();
    ASSERT_TRUE(RunUntil([&] { return Reached(UpdateCode::Complete); }));
    const std::string path = kAssets + PacketOf("assets/maps/0.scene");
    server.Handle(path, [this](const HttpRequest& request) {
        HttpReply reply{.file = folder / "server" / request.path.substr(1)};
        if (request.Header("range").empty()) reply.stallAfter = 30000;
        return reply;
    });
    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    const fs::path partial = folder / "phone/1.0.0/Out" / path.substr(std::strlen(kAssets));
    ASSERT_TRUE(RunUntil([&] { return fs::exists(partial) && fs::file_size(partial) == 30000; }));
    CoreEntry::gEventMgr()->TriggerEvent(GE_CLEANUP_USER_DATA);
    RunUntil([] { return false; }, 0.3);
    EXPECT_EQ(server.Count(path), 1);
    EXPECT_FALSE(IsRecorded());
    CoreEntry::gEventMgr()->TriggerEvent(GE_INIT_DATA_LOAD);
    ASSERT_TRUE(RunUntil([&] { return IsRecorded(); }));
    EXPECT_EQ(server.Count(path), 2);
}

namespace {

// Runs the client in its own process, so that the test can kill it.
class KilledUpdate : public Update {
protected:
    void BuildContent() override {
        const fs::path packages = folder / "packages", packets = folder / "server/Assets/Android";
        for (int i = 0; i < 40; ++i)
            Put(packages / Format("0-{0}/assets/{1}/{2}", i % 2, i / 10, i), Noise(60000, unsigned(i)));
        ContentBuilder{packages, folder / "server", "1.0.2", 130000}.Build();
        // The server answers slowly, so that the client can be killed at many different moments.
        for (const auto& entry : fs::directory_iterator(packets))
            server.Handle("/Assets/Android/" + entry.path().filename().string(),
                          {.file = entry.path(), .delay = 0.05});
    }
    pid_t StartProcess() {
        const std::string url = server.Url(), phone = folder / "phone";
        ::setenv("UPDATE_URL", url.c_str(), 1);
        ::setenv("UPDATE_PHONE", phone.c_str(), 1);
        const pid_t child = ::fork();
        if (child == 0) {
            ::execl("/proc/self/exe", "test", "--gtest_filter=ClientProcess.DISABLED_Updates",
                    "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr);
            ::_exit(127);
        }
        return child;
    }
};

class ClientProcess : public Update {
    void BuildContent() override {}
};

}  // namespace

TEST_F(ClientProcess, DISABLED_Updates) {
    if (!std::getenv("UPDATE_URL")) GTEST_SKIP() << "only KilledUpdate runs this test";
    StopClient();
    engine::RemoveHalfWritten(std::getenv("UPDATE_PHONE"));  // as each start of the client does
    StartClient(std::getenv("UPDATE_URL"), std::getenv("UPDATE_PHONE"));
    EXPECT_TRUE(RunUpdate());
}

TEST_F(KilledUpdate, IsCompletedByTheNextStart) {
    const auto expected = Expected();
    StopClient();
    std::minstd_rand random(5);
    int kills = 0;
    for (std::size_t requests = 2;; requests += 2) {
        server.ForgetRequests();
        const pid_t child = StartProcess();
        int status = 0;
        while (::waitpid(child, &status, WNOHANG) == 0) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            if (server.Requests().size() < requests) continue;
            std::this_thread::sleep_for(std::chrono::milliseconds(random() % 80));
            kills += ::kill(child, SIGKILL) == 0;
            ::waitpid(child, &status, 0);
            break;
        }
        // A file with its final name is complete at any time.
        for (const auto& [name, digest] : Digests(folder / "phone/1.0.0/Out/assets")) {
            if (name.ends_with(".part")) continue;
            EXPECT_EQ(digest, expected.at("Out/assets/" + name)) << name;
        }
        if (WIFEXITED(status)) {
            EXPECT_EQ(WEXITSTATUS(status), 0);
            break;
        }
    }
    EXPECT_EQ(Content(folder / "phone"), expected);
    EXPECT_GE(kills, 3);
}
