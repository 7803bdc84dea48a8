#include "start/update_screens.h"

#include "assets/archives.h"
#include "assets/asset_world.h"
#include "assets/update_driver.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/md5.h"
#include "engine/objects/frame.h"
#include "engine/objects/scene.h"
#include "engine/services/device.h"
#include "engine/services/host_bridge.h"
#include "engine/services/string_table.h"
#include "kit/wait.h"
#include "sample_servers/http_server.h"
#include "start/code_module.h"
#include "start/console_player.h"
#include "start/game_init_entry.h"

using engine::Bytes;

namespace {

template <class T>
T* Part(const char* name, engine::SceneObject* parent = nullptr) {
    return engine::NewObject(name, std::make_unique<engine::RectNode>(), parent ? parent->node() : nullptr)
        ->Add<T>();
}

struct UpdateScreen : AssetWorld {
    void SetUp() override {
        AssetWorld::SetUp();
        ShipSettings("resversion = 1.0.0\nIsTestMode = 0\nRootUrl = " + server.Url());
        server.Handle("/CDNFlag.txt", sample::HttpReply{.stallAfter = 0});  // stops the real update
        auto* dialog = Part<engine::Image>("dialog")->object();
        tip = dialog->Add<VRN_UIUpdateTip>();
        tip->DesLabel = Part<engine::Text>("message", dialog);
        tip->TipsLabel = Part<engine::Text>("hint", dialog);
        tip->SureBtn = Part<engine::Button>("sure", dialog);
        tip->CancelBtn = Part<engine::Button>("cancel", dialog);
        tip->CloselBtn = Part<engine::Button>("close", dialog);

        auto* object = engine::NewObject("screen");
        object->SetActive(false);
        screen = object->Add<VRN_UIUpdate>();
        screen->mUILabel = Part<engine::Text>("label");
        screen->Progress = dynamic_cast<engine::RectNode*>(Part<engine::Image>("bar")->node());
        screen->mAssetUpdateUIMsgTips = tip;
        object->SetActive(true);
    }
    void TearDown() override {
        AssetWorld::TearDown();
        engine::Device() = {};
    }
    void Tell(int code, float progress = 0, const std::string& address = {}) {
        auto parameter = EventParameter::Get(code);
        parameter->floatParameter = progress;
        parameter->stringParameter = "text";
        parameter->objParameter = std::function<void()>([this] { ++retries; });
        if (!address.empty()) parameter->objParameter1 = address;
        CoreEntry::gEventMgr()->TriggerEvent(GE_DOWNLOAD_ASSET, parameter);
    }
    bool Asks() const { return tip->object()->Active(); }

    sample::HttpServer server;
    VRN_UIUpdateTip* tip = nullptr;
    VRN_UIUpdate* screen = nullptr;
    int retries = 0;
};

}  // namespace

TEST_F(UpdateScreen, ShowsProgressAndAsksThePlayer) {
    Tell(UpdateCode::Progress, 0.5f);
    EXPECT_EQ(screen->mUILabel->text, "text");
    EXPECT_EQ(screen->Progress->size(), engine::Vec2(349, 8));
    EXPECT_FALSE(Asks());

    for (const int failure : {UpdateCode::VersionFailed, UpdateCode::PacketsFailed}) {
        Tell(failure);
        ASSERT_TRUE(Asks());
        EXPECT_TRUE(tip->CancelBtn->object()->Active());
    }
    tip->OnSureBtnClick();
    EXPECT_EQ(retries, 1);
    EXPECT_FALSE(Asks());

    Tell(UpdateCode::NewApplication, 1, "https://a.b/c");
    ASSERT_TRUE(Asks());
    EXPECT_FALSE(tip->CancelBtn->object()->Active());
    EXPECT_FALSE(tip->TipsLabel->object()->Active());
    tip->OnSureBtnClick();
    ASSERT_TRUE(Asks()) << "the browser may have refused to open the address";
    tip->OnSureBtnClick();
    EXPECT_EQ(engine::Device().openedAddresses, std::vector<std::string>(2, "https://a.b/c"));
    EXPECT_FALSE(engine::Quitting());
    Tell(UpdateCode::NewApplication, 1);
    tip->OnSureBtnClick();
    EXPECT_TRUE(engine::Quitting());
}

// On a console nobody can press buttons. A failure is tried again after a pause, so that the server isn't flooded.
TEST_F(UpdateScreen, IsAnsweredOnAConsole) {
    engine::NewObject("console")->Add<ConsolePlayer>();
    Step();
    for (int failures = 1; failures <= 2; ++failures) {
        Tell(UpdateCode::PacketsFailed);
        for (const double seconds : {0.0, 2.9}) {
            realTime += seconds;
            Step();
            EXPECT_TRUE(Asks());
        }
        realTime += 0.2;
        Step();
        EXPECT_FALSE(Asks());
        EXPECT_EQ(retries, failures);
    }
    tip->ShowByText("a question that the console player doesn't know", {}, false);
    realTime += 10;
    Step();
    EXPECT_TRUE(Asks());
    tip->CancelBtn->Click();
    EXPECT_TRUE(engine::Quitting());
}

// Quick progress isn't told line by line, but each new step is.
TEST_F(UpdateScreen, TellsItsProgressOnAConsoleTwiceASecond) {
    engine::NewObject("console")->Add<ConsolePlayer>();
    const struct {
        const char* text;
        float progress;
        double pause;  // seconds since the last row
        bool isTold;
    } kSteps[] = {{"1 MB", 0.1f, 5, true},   {"2 MB", 0.2f, 0.1, false}, {"3 MB", 0.3f, 0.5, true},
                  {"3 MB", 0.3f, 5, false},  {"4 MB", 0.4f, 0, true},    {"all", 1, 0.1, true},
                  {"compare", 0, 0.1, true}, {"compare", 1, 5, false}};
    for (const auto& step : kSteps) {
        realTime += step.pause;
        ClearLog();
        auto parameter = EventParameter::Get(UpdateCode::Progress);
        parameter->floatParameter = step.progress;
        parameter->stringParameter = step.text;
        Fire(GE_DOWNLOAD_ASSET, parameter);
        EXPECT_EQ(std::ranges::count(log, step.text, &engine::LogEntry::text), step.isTold) << step.text;
    }
}

// An operator whose settings or content server are faulty finds out where to look.
TEST_F(UpdateScreen, TellsAnOperatorHowTheUpdateGoes) {
    Ship("Scene/VRN_SceneLua.scene", "{}");
    engine::NewObject("console")->Add<ConsolePlayer>();
    const std::tuple<int, bool, std::string> kLines[] = {
        {UpdateCode::VersionFailed, false, "Data/UpSetting names no content server"},
        {UpdateCode::VersionFailed, true, "No version file at " + server.Url()},
        {UpdateCode::PacketsFailed, true, "Some downloads failed"},
        {UpdateCode::Complete, true, "The content is up to date"},
        {UpdateCode::NewApplication, true, "The content server requires version"}};
    ExpectErrors(1);
    for (const auto& [code, hasAddress, expected] : kLines) {
        ShipSettings(hasAddress ? "resversion = 1.0.0\nRootUrl = " + server.Url() : "resversion = 1.0.0");
        UpSetting::Instance()->ReLoadClientSettingData();
        ClearLog();
        Tell(code, 0, "https://a.b/c");
        EXPECT_TRUE(std::ranges::any_of(log, [&](const auto& e) { return e.text.starts_with(expected); }))
            << expected;
    }
}

TEST_F(UpdateScreen, WaitsForAPageToShowTheDialogForANewApplication) {
    engine::NewObject("console")->Add<ConsolePlayer>();
    ExpectErrors(1);
    realTime += 1;
    Tell(UpdateCode::NewApplication, 1, "https://a.b/c");
    for (const bool ends : {false, true}) {
        realTime += 6;
        Step();
        EXPECT_EQ(engine::Quitting(), ends);
    }
}

// The update may have interrupted an effect of the game, and may have brought new settings.
TEST_F(UpdateScreen, StartsTheGameAtNormalSpeedWithNewSettings) {
    Ship("Scene/VRN_SceneLua.scene", "{}");
    CoreEntry::gTimeMgr()->SetTimeScale(0.5f);
    CommonSetting::Instance();  // reads the old settings
    std::string settings = "new = 5";
    Ship("Data/CommonSetting.text", CommonTools::TextDecode(settings));
    Tell(UpdateCode::Complete);
    EXPECT_EQ(CommonSetting::Instance()->GetIntValue("new"), 5);
    EXPECT_EQ(engine::Clock::Scale(), 1);
    engine::Frame(0.02);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneLua");
}

TEST_F(UpdateScreen, AsksBeforeDownloadsOfAThousandBytesOrMore) {
    Ship("Scene/VRN_SceneLua.scene", "{}");  // without a question the game starts, which needs this scene
    auto packet = std::make_shared<VRN_ABPacketData>(0, 0, 1);
    for (int size : {999, 1000}) {
        packet->PacketSize = size;
        VRN_ABSizeCalc::Instance()->AddPacket(packet);
        VRN_ABStateMgr::Instance()->SetState(packet->PacketName, FileState::DOWNLOADED);
        VRN_ABSizeCalc::Instance()->SetCurrentType(DownLoadType::FIRST_PHASE);
        Tell(UpdateCode::Confirm);
        EXPECT_EQ(Asks(), size == 1000);
    }
    EXPECT_NE(tip->DesLabel->text, "");
    EXPECT_FALSE(tip->CancelBtn->object()->Active());
    engine::Frame(0.02);
    EXPECT_FALSE(engine::Quitting());
    tip->CloselBtn->Click();
    EXPECT_TRUE(engine::Quitting());
}

namespace {
struct CodeModule : AssetWorld {
    void SetUp() override {
        AssetWorld::SetUp();
        ShipSettings("resversion = 1.0.0\nDllVersion = 1\nRootUrl = " + server.Url());
        engine::Paths().privateFiles = folder / "private";
    }
    void TearDown() override {
        int errors = 0;
        for (const auto& entry : log) errors += entry.kind == engine::LogKind::Error;
        ExpectErrors(errors);
        AssetWorld::TearDown();
    }
    VRN_UIDllUpdate* Begin() {
        engine::SceneObject* object = engine::NewObject("screen");
        object->SetActive(false);
        auto* update = object->Add<VRN_UIDllUpdate>();
        update->TipText = Part<engine::Text>("label");
        update->Progress = dynamic_cast<engine::RectNode*>(Part<engine::Image>("bar")->node());
        update->DialogGo = Part<engine::Image>("restart")->object();
        update->OKButton = Part<engine::Button>("ok");
        update->dllFileName = "module";
        object->SetActive(true);
        return update;
    }
    // Runs the update of the code module and returns the last text on the screen.
    std::string Run() {
        const std::size_t lines = log.size();
        const engine::Ref<VRN_UIDllUpdate> update = Begin();
        const engine::Ref<engine::SceneObject> object = update->object();
        const engine::Ref<engine::Text> label = update->TipText;
        engine::Persist(label->object());  // keeps the label when the next scene replaces the screen
        std::string text;
        kit::WaitFor([&] {
            engine::Frame(0.02);
            text = label->text;
            return text == "2" || text == "4";
        });
        engine::Frame(0.02);
        asksForRestart = update && update->DialogGo && update->DialogGo->Active();
        if (asksForRestart) {
            auto& asked = dynamic_cast<engine::RecordingHost&>(engine::Host()).requests;
            EXPECT_EQ(asked.back().Text(), "init(activity)");
            update->OKButton->Click();
            EXPECT_EQ(asked.back().Text(), "restartApplication()");
        }
        EXPECT_TRUE(!asksForRestart || update->Progress->size().x == VRN_UIUpdate::kBarWidth);
        if (object) engine::DestroyNow(object.Get());
        engine::DestroyNow(label->object());
        told.clear();
        for (std::size_t i = lines; i < log.size(); ++i) told += log[i].text + "\n";
        return text;
    }
    sample::HttpServer server;
    bool asksForRestart = false;
    std::string told;  // log lines of the last update
};
}  // namespace

TEST_F(CodeModule, IsReplacedOnlyWhenTheDigestMatches) {
    const Bytes code(5000, 7);
    const Bytes packed = LZMACompTool::CompressBytes(code);
    const std::string module(packed.begin(), packed.end()), digest = MD5SumTool::GetMD5(code);
    struct Case {
        std::string version;
        sample::HttpReply module;
        const char* text;
        bool installed;
    };
    const Case cases[] = {
        {"1", {.body = module}, "2", false},
        {"2", {.body = module}, "4", false},  // the digest is missing
        {"2\n" + MD5SumTool::GetMD5(Bytes{}), {.body = module}, "4", false},
        {"2\n" + digest, {.status = 404}, "4", false},
        {"2\n" + digest, {.body = module.substr(0, module.size() / 2)}, "4", false},
        {"2\n" + digest + " \r\n", {.body = module}, "4", true},
        {"2\n" + digest + " \r\n", {.status = 404}, "2", true},  // already installed
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.version);
        server.Handle("/Dll/DllVersion.txt", {.body = c.version});
        server.Handle("/Dll/module", c.module);
        EXPECT_EQ(Run(), c.text);
        const bool isNew = c.installed && std::string(c.text) == "4";
        EXPECT_EQ(asksForRestart, isNew);
        EXPECT_EQ(told.find("restart the client to use it") != told.npos, isNew);
        EXPECT_EQ(told.find("can't download the code module " + server.Url("/Dll/module: ")) != told.npos,
                  c.module.status == 404 && !c.installed);
        EXPECT_EQ(told.find("doesn't match its digest") != told.npos,
                  c.version != "1" && c.version.find(digest) == c.version.npos);
        EXPECT_EQ(engine::ReadFileBytes(folder / "private/module"),
                  c.installed ? std::optional(code) : std::nullopt);
        EXPECT_EQ(std::filesystem::exists(folder / "private/DllVersion.txt"), c.installed);
    }
}

// Half of a file has arrived. The version file fills the first 30 % of the bar, the module the rest.
TEST_F(CodeModule, ShowsTheProgressOfItsDownloads) {
    const sample::HttpReply half{.body = "2\n12", .stallAfter = 2};
    for (const auto& [path, text, progress] :
         {std::tuple("/Dll/DllVersion.txt", "1", 0.15f), std::tuple("/Dll/module", "3", 0.65f)}) {
        server.Handle(path, half);
        const VRN_UIDllUpdate& update = *Begin();
        EXPECT_TRUE(kit::WaitFor([&] {
            engine::Frame(0.02);
            return std::abs(update.Progress->size().x - progress * VRN_UIUpdate::kBarWidth) < 1;
        })) << path;
        EXPECT_EQ(update.TipText->text, engine::InterfaceText(text));
        server.Handle(path, {.body = "2\n12"});
    }
}

// In the first scene it waits until the phone's channel has started.
TEST_F(CodeModule, IsUpdatedBeforeThePackages) {
    VRN_UIDllUpdate* update = Begin();
    update->SetEnabled(false);
    engine::SceneObject* entry = engine::NewObject("entry");
    entry->SetActive(false);
    entry->Add<VRN_GameInitEntry>()->OnInitCallback(true, "");
    EXPECT_TRUE(update->enabled());
}
