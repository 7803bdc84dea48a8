#include "engine/screen/web_screen.h"

#include "engine/interface/input.h"
#include "engine/screen/page_input.h"
#include "engine/screen/screen.h"
#include "engine/screen/shown_files.h"
#include "engine/services/device.h"
#include "engine/services/prefs.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "kit/fake_browser.h"
#include "kit/wait.h"
#include "kit/world.h"

using namespace engine;
using kit::FakeBrowser;

namespace {

struct WebScreenTest : World {
    void TearDown() override {
        Screen::Close();
        Prefs::Forget();
        World::TearDown();
        Device() = {};
    }
    static std::shared_ptr<const FrameData> Frame(std::uint32_t number) {
        auto frame = std::make_shared<FrameData>();
        frame->number = number;
        return frame;
    }
    // Waits until this number of fingers touches the screen.
    bool WaitForTouches(std::size_t count) {
        return kit::WaitFor([&] {
            Step();
            return Input::Touches().size() == count;
        });
    }
    static WebScreen::Options Somewhere() { return {"127.0.0.1", 18290, ""}; }
};

TEST_F(WebScreenTest, OnlyItsOwnPageMayPlay) {
    const WebScreen open(Somewhere(), [](int, const std::string&) { return true; });
    const WebScreen locked({"127.0.0.1", open.port(), "secret"}, [](int, const std::string&) { return true; });
    EXPECT_GT(locked.port(), open.port());
    const auto at = [](const char* host, int port) { return Format("{0}:{1}", host, port); };
    EXPECT_TRUE(FakeBrowser(open.port()).Play());
    EXPECT_TRUE(
        FakeBrowser(open.port()).Play("http://" + at("localhost", open.port()), at("localhost", open.port())));
    EXPECT_FALSE(FakeBrowser(open.port()).Play("http://evil.example", at("127.0.0.1", open.port())));
    EXPECT_FALSE(FakeBrowser(open.port()).Play("http://evil.example", "evil.example"));
    EXPECT_FALSE(FakeBrowser(locked.port()).Play());
    const std::string host = at("192.168.1.5", locked.port());
    EXPECT_FALSE(FakeBrowser(locked.port()).Play("http://" + host, host, "/play?key=secreT"));
    EXPECT_FALSE(FakeBrowser(locked.port()).Play("http://evil.example", host, "/play?key=secret"));
    EXPECT_TRUE(FakeBrowser(locked.port()).Play("http://" + host, host, "/play?key=secret"));
    EXPECT_EQ(FakeBrowser(locked.port()).Get("/"), 403u);
    EXPECT_EQ(FakeBrowser(locked.port()).Get("/?key=secret"), 200u);
    EXPECT_EQ(FakeBrowser(locked.port()).Get("/files/1-1"), 403u);
    EXPECT_EQ(FakeBrowser(locked.port()).Get("/files/1-1?key=secret"), 404u);
    for (const char* site : {"cross-site", "same-site"}) {
        EXPECT_EQ(FakeBrowser(open.port()).Get("/files/1-1", nullptr, {{"Sec-Fetch-Site", site}}), 403u);
        EXPECT_EQ(FakeBrowser(open.port()).Get("/three.js", nullptr, {{"Sec-Fetch-Site", site}}), 403u);
        EXPECT_EQ(FakeBrowser(open.port()).Get("/", nullptr, {{"Sec-Fetch-Site", site}}), 200u) << "a link to it";
    }
    EXPECT_EQ(FakeBrowser(open.port()).Get("/files/1-1", nullptr, {{"Sec-Fetch-Site", "same-origin"}}), 404u);
}

TEST_F(WebScreenTest, FramesDontWaitForLargeFiles) {
    constexpr std::size_t kBlock = 64 << 10;  // too long for the packer to notice that it comes again
    auto sound = std::make_shared<RecordedClip>();
    for (std::uint32_t i = 0, seed = 1; i < kBlock; ++i)
        sound->bytes.push_back(std::uint8_t((seed = seed * 69069 + 1) >> 24));
    while (sound->bytes.size() < (64 << 20))
        sound->bytes.insert(sound->bytes.end(), sound->bytes.begin(), sound->bytes.begin() + kBlock);
    const std::string file = "/files/" + ShownFiles::NameOf(sound);
    WebScreen screen(Somewhere(), [](int, const std::string&) { return true; });
    FakeBrowser page(screen.port()), other(screen.port());
    ASSERT_TRUE(page.Play());
    ASSERT_TRUE(kit::WaitFor([&] { return screen.WantsFrame(); }));
    other.Ask(file, {{"Accept-Encoding", "gzip"}});
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    screen.Send(Frame(7));
    EXPECT_EQ(page.Read(), 7u);
    EXPECT_FALSE(other.HasFrame()) << "packing takes more than a second";
    ShownFiles::Forget();
}

TEST_F(WebScreenTest, OffersTheFilesOfThePage) {
    const WebScreen screen(Somewhere(), [](int, const std::string&) { return true; });
    std::string page;
    FakeBrowser browser(screen.port());
    EXPECT_EQ(browser.Get("/", &page), 200u);
    EXPECT_NE(page.find("<canvas"), page.npos);
    EXPECT_EQ(browser.Get("/three.js"), 200u);  // by the same connection
    EXPECT_EQ(browser.Get("/../screen.cpp"), 404u);
}

TEST_F(WebScreenTest, SlowPagesGetFewerFramesButNewOnes) {
    WebScreen screen(Somewhere(), [](int, const std::string&) { return true; });
    EXPECT_FALSE(screen.IsWatched());
    FakeBrowser browser(screen.port());
    ASSERT_TRUE(browser.Play());
    std::uint32_t number = 0;
    const auto sendAll = [&] {  // until the page has as much as it may get
        for (kit::WaitForThreads(); screen.WantsFrame(); kit::WaitForThreads()) screen.Send(Frame(++number));
        return number;
    };
    EXPECT_EQ(sendAll(), 2u);
    number = 100;
    browser.Say(R"({"seen": 1})");
    EXPECT_EQ(sendAll(), 101u);
    EXPECT_EQ(browser.Read(), 1u);
    EXPECT_EQ(browser.Read(), 2u);
    EXPECT_EQ(browser.Read(), 101u);
    browser.socket.next_layer().close();
    EXPECT_TRUE(kit::WaitFor([&] { return !screen.IsWatched(); }));
    EXPECT_FALSE(screen.WantsFrame());
}

TEST_F(WebScreenTest, TouchesOfAClosedPageEnd) {
    const std::string address = Screen::Open("127.0.0.1:18290");
    auto browser = std::make_unique<FakeBrowser>(*ParseInt(address.substr(17, 5)));
    FakeBrowser other(browser->port);
    ASSERT_TRUE(browser->Play() && other.Play());
    browser->Say(R"({"size": [800, 400]})");
    browser->Say(R"({"touch": [0, "down", 100, 100]})");
    ASSERT_TRUE(WaitForTouches(1));
    EXPECT_EQ(Device().screenWidth, 800);
    EXPECT_EQ(Device().nativeWidth, 800);  // the start of the game returns to this size
    EXPECT_EQ(Input::Touches()[0].position, Vec2(100, 300));
    other.Say(R"({"touch": [0, "down", 200, 100]})");
    ASSERT_TRUE(WaitForTouches(2));
    browser.reset();
    ASSERT_TRUE(WaitForTouches(1));
    EXPECT_EQ(Input::Touches()[0].position, Vec2(200, 300));
}

// A slow connection gets no second one, which would make it slower. After a phone has changed its network, nobody
// hears the first one any more, and its fingers must be lifted. A page whose connection has closed needn't wait.
TEST_F(WebScreenTest, APageGetsANewConnectionOnceTheOldOneIsSilentOrClosed) {
    const std::string address = Screen::Open("127.0.0.1:18290");
    FakeBrowser lost(*ParseInt(address.substr(17, 5))), other(lost.port);
    const std::string host = Format("127.0.0.1:{0}", lost.port);
    ASSERT_TRUE(lost.Play("http://" + host, host, "/play?page=0.5"));
    ASSERT_TRUE(other.Play("http://" + host, host, "/play?page=0.7"));
    for (FakeBrowser* browser : {&lost, &other}) browser->Say(R"({"touch": [0, "down", 100, 100]})");
    ASSERT_TRUE(WaitForTouches(2));
    const auto opens = [&](const char* path) { return FakeBrowser(lost.port).Play("http://" + host, host, path); };
    for (int i = 0; i < 4; ++i) {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        lost.Say("{}");
        EXPECT_FALSE(opens("/play?page=0.5&second=1"));
    }
    EXPECT_TRUE(kit::WaitFor([&] { return opens("/play?page=0.5&second=1"); }));
    EXPECT_TRUE(WaitForTouches(1)) << "the lost connection would hold it for half a minute";
    other.Say("{}");
    kit::WaitForThreads();
    EXPECT_TRUE(opens("/play?page=0.7"));
    EXPECT_TRUE(WaitForTouches(0));
}

TEST_F(WebScreenTest, APageThatFloodsTheGameIsClosed) {
    const std::string address = Screen::Open("127.0.0.1:18290");
    FakeBrowser flooding(*ParseInt(address.substr(17, 5))), other(flooding.port);
    ASSERT_TRUE(flooding.Play() && other.Play());
    flooding.Say(R"({"touch": [0, "down", 100, 100]})");
    other.Say(R"({"touch": [0, "down", 200, 100]})");
    ASSERT_TRUE(WaitForTouches(2));
    const std::string text(60'000, ' ');
    try {
        for (int i = 0; i < 200; ++i) flooding.Say(text);
    } catch (const boost::system::system_error&) {
        // closed
    }
    other.Say(R"({"touch": [0, "up", 200, 100]})");
    EXPECT_TRUE(WaitForTouches(0));
}

TEST_F(WebScreenTest, IdleVisitorsMakeRoomForNewOnes) {
    const WebScreen screen(Somewhere(), [](int, const std::string&) { return true; });
    FakeBrowser page(screen.port());
    ASSERT_TRUE(page.Play());
    std::vector<std::unique_ptr<FakeBrowser>> idle;
    for (int i = 0; i < 200; ++i) idle.push_back(std::make_unique<FakeBrowser>(screen.port()));
    EXPECT_EQ(FakeBrowser(screen.port()).Get("/"), 200u);
    EXPECT_EQ(idle.back()->Get("/"), 200u);
    EXPECT_THROW(idle.front()->Get("/"), boost::system::system_error);
    EXPECT_TRUE(screen.IsWatched());  // whoever plays isn't a visitor
}

TEST_F(WebScreenTest, VisitorsWithTheKeyStayWhenManyOthersCome) {
    const WebScreen screen({"127.0.0.1", 18290, "secret"}, [](int, const std::string&) { return true; });
    std::vector<std::unique_ptr<FakeBrowser>> idle;
    const auto come = [&] {
        for (std::uint32_t i = 0; i < 100; ++i)
            idle.push_back(std::make_unique<FakeBrowser>(screen.port(), 100 + i));
    };
    come();
    FakeBrowser page(screen.port(), 7);
    EXPECT_EQ(page.Get("/?key=secret"), 200u);
    FakeBrowser second(screen.port(), 7);  // browsers load scripts by several connections
    come();
    EXPECT_EQ(page.Get("/three.js"), 200u);
    EXPECT_EQ(second.Get("/main.js"), 200u);
}

TEST_F(WebScreenTest, SomebodyWhoHoldsAFingerStillIsntIdle) {
    ApplyPageInput(1, R"({"touch": [0, "down", 100, 100]})");
    Step(90);
    EXPECT_LT(Input::Idle(), 1);
    ApplyPageInput(1, R"({"touch": [0, "up", 100, 100]})");
    ApplyPageInput(1, R"({"key": ["KeyW", "down"]})");
    ApplyPageInput(1, R"({"key": ["KeyW", "up"]})");
    Step();
    Step();
    Step(90);
    Input::LetGo();         // the client is paused
    ApplyPageInput(1, "");  // the page closes
    EXPECT_GT(Input::Idle(), 89);
}

TEST_F(WebScreenTest, APageThatClosesReleasesOnlyItsOwnKeys) {
    ApplyPageInput(1, R"({"key": ["KeyW", "down"]})");
    ApplyPageInput(2, R"({"key": ["KeyW", "down"]})");
    ApplyPageInput(2, R"({"key": ["ArrowLeft", "down"]})");
    Step();
    ApplyPageInput(2, "");
    Step();
    EXPECT_TRUE(Input::Held(Key::W));
    EXPECT_FALSE(Input::Held(Key::Left));
    ApplyPageInput(1, R"({"key": ["KeyW", "up"]})");
    Step();
    EXPECT_FALSE(Input::Held(Key::W));
}

TEST_F(WebScreenTest, OddMessagesChangeNothing) {
    for (const char* message :
         {"", "{", "[]", "null", "7", R"({"size": 3})", R"({"size": []})", R"({"touch": [0, "down"]})",
          R"({"touch": [-1, "down", 1, 1]})", R"({"touch": [1000000, "down", 1, 1]})",
          R"({"touch": [0, "down", 1e30, 1]})", R"({"touch": [0, "down", null, 1]})", R"({"mouse": ["a", 1]})",
          R"({"key": ["Power", "down"]})", R"({"type": 5})"})
        ApplyPageInput(1, message);
    Step();
    EXPECT_TRUE(Input::Touches().empty());
    EXPECT_FALSE(Input::TheMouse());
    EXPECT_EQ(Device().screenWidth, 1920);
    ApplyPageInput(1, R"({"size": [0, 99999999]})");
    EXPECT_GT(Device().screenWidth, 0);
    EXPECT_LT(Device().screenHeight, 10000);
}

TEST_F(WebScreenTest, AddressesForOtherMachinesHaveAKey) {
    for (const char* place : {"127.0.0.2:18290", "[::1]:18290"})
        EXPECT_EQ(Screen::Open(place), Format("http://{0}/", place));
    Screen::Close();
    for (const char* place : {"0.0.0.0:18290", "[::]:18290"}) {
        const std::string address = Screen::Open(place);
        EXPECT_EQ(address.size() - address.find("/?key="), 38u) << address;
        EXPECT_EQ(address.find("0.0.0.0"), address.npos);
        Screen::Close();
        EXPECT_EQ(Screen::Open(place), address);  // pages come back after a restart
        Screen::Close();
    }
}

TEST_F(WebScreenTest, PlacesThatMakeNoSenseAreRefused) {
    for (const char* place : {"", "127.0.0.1", "127.0.0.1:x", "127.0.0.1:0", "127.0.0.1:70000", "nowhere:18290"})
        EXPECT_THROW(Screen::Open(place), std::exception) << place;
}

}  // namespace
