/*
 * Checks the calls that go from the engine to the host platform and the answers that come back.
 * The tests use the host that is in place after `SetHost(nullptr)`, a `RecordingHost`, which keeps
 * requests for inspection and can be given replies by name. A message to a named object waits for
 * the next `Frame` before its component hears it, while a `HostListener` is called directly, on
 * another thread. World, host and log counts are global, so the fixture resets them before and
 * after each test.
 */
#include "engine/services/host_bridge.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/services/device.h"
#include "engine/services/log.h"
#include "engine/services/worker.h"

namespace engine {
namespace {

class Receiver : public Component {
public:
    static void Describe(Class<Receiver>& c) {
        c.Name("Receiver").Method("InitCallback", &Receiver::InitCallback);
    }
    // Throws for one text so that a test can show that a failing message doesn't hold up those
    // after it. Appending, instead of assigning, makes the order and any repeated delivery
    // visible.
    void InitCallback(const std::string& text) {
        if (text == "bad") throw std::runtime_error("no JSON");
        heard += text;
    }
    std::string heard;
};

class HostBridgeTest : public ::testing::Test {
protected:
    HostBridgeTest() {
        ResetWorld();
        SetHost(nullptr);
        ResetLogCounts();
    }
    ~HostBridgeTest() override {
        ResetWorld();
        SetHost(nullptr);
        ResetLogCounts();
    }
};

TEST_F(HostBridgeTest, RecordsRequestsAndGivesFixedAnswers) {
    // The cast is unchecked: it relies on the fixture having put the default host in place.
    auto& host = static_cast<RecordingHost&>(Host());
    EXPECT_EQ(HostAs<std::string>(Host().Call("net", "GetIPv6", {"1.2.3.4", "80"})), "1.2.3.4&&ipv4");
    // The arguments keep their own types: 1 << 40 needs 64 bits, while 6 stays a 32-bit integer. A
    // method without a prepared reply gives the empty `HostValue`.
    EXPECT_EQ(Host().Call(Host().Activity(), "doPay", {6, std::int64_t(1) << 40, 0.5f, true, "x"}), HostValue());
    HostHandle intent = Host().New("Intent", {Host().Activity()});
    Host().Set(intent, "debug", true);
    EXPECT_EQ(Host().Get(intent, "debug"), HostValue(true));
    // The two calls and the construction take places 0 to 2, and `Set` and `Get` together add just
    // one more.
    ASSERT_EQ(host.requests.size(), 4u);
    EXPECT_EQ(host.requests[1].Text(), "doPay(6, 1099511627776, 0.5, True, x)");
    EXPECT_EQ(host.requests[1].target, HostValue(Host().Activity()));
    EXPECT_EQ(host.requests[1].args[0], HostValue(std::int32_t(6)));
    EXPECT_EQ(host.requests[2].Text(), "Intent(activity)");
}

TEST_F(HostBridgeTest, AnswersArriveInTheNextFrame) {
    // Messages name their method by text, so the class has to be registered with the name from
    // `Describe`.
    Classes().Add<Receiver>();
    // The errors below are expected. The sink keeps them off the console, and `LogCount` still
    // counts them.
    SetLogSink([](const LogEntry&) {});
    auto* object = NewObject("ThirdPartyObj");
    auto* receiver = object->Add<Receiver>();
    Host().Call(Host().Activity(), "doInit", {"ThirdPartyObj"});
    EXPECT_EQ(receiver->heard, "");
    Frame(0.1);
    EXPECT_EQ(receiver->heard, "{\"re\":1}");
    Worker("host", [](Worker&) {
        SendFromHost("ThirdPartyObj", "InitCallback", "bad");
        SendFromHost("nobody", "InitCallback", "");
        // Joining before the frame ensures that all three messages are waiting. The first makes
        // the exception, the second finds no object and makes the warning, and "!" still arrives.
        SendFromHost("ThirdPartyObj", "InitCallback", "!");
    }).Join();
    Frame(0.1);
    EXPECT_EQ(receiver->heard, "{\"re\":1}!");
    SetLogSink(nullptr);
    EXPECT_EQ(LogCount(LogKind::Exception), 1);
    EXPECT_EQ(LogCount(LogKind::Warning), 1);
}

TEST_F(HostBridgeTest, AnswersDependOnTheClassAndFailuresReachTheCaller) {
    auto& host = static_cast<RecordingHost&>(Host());
    // A reply under "Class.Method" wins over one under the bare method name. "Door" has no reply
    // of its own, so it gets the one that throws.
    host.answers["Shop.Open"] = [](const HostValues&) { return HostValue("shop"); };
    host.answers["Open"] = [](const HostValues&) -> HostValue { throw std::runtime_error("no such method"); };
    EXPECT_EQ(Host().Call("Shop", "Open"), HostValue("shop"));
    EXPECT_EQ(Host().Call(Host().New("Shop"), "Open"), HostValue("shop"));
    EXPECT_THROW(Host().Call("Door", "Open"), std::runtime_error);
}

// Makes the same calls as the client, which asks on the host's interface thread. The answer comes on another
// thread.
TEST_F(HostBridgeTest, ReportsTheNotchOnAnotherThread) {
    struct Notches : HostListener {
        std::thread::id thread;
        bool any = false;
        int right = 0;
        void OnCall(std::string_view method, const HostValues& args) override {
            ASSERT_EQ(method, "onResult");
            // The fields are written on the other thread without a lock. The test reads them as
            // soon as `runOnUiThread` returns, so the listener must have finished by then.
            thread = std::this_thread::get_id();
            any = HostAs<bool>(Host().Get(args.at(0), "hasNotch"));
            const HostValue rects = Host().Get(args.at(0), "notchRects");
            EXPECT_EQ(any, rects != HostValue());
            if (!any) return;
            ASSERT_EQ(Host().Call(rects, "size"), HostValue(1));
            right = HostAs<std::int32_t>(Host().Get(Host().Call(rects, "get", {0}), "right"));
            EXPECT_THROW(Host().Call(rects, "get", {1}), std::runtime_error);
        }
    };
    struct Ask : HostListener {
        std::shared_ptr<HostListener> listener;
        void OnCall(std::string_view method, const HostValues&) override {
            ASSERT_EQ(method, "run");
            Host().Call(Host().Call("NotchScreenManager", "getInstance"), "getNotchInfo",
                        {Host().Activity(), listener});
        }
    };
    auto notches = std::make_shared<Notches>();
    auto ask = std::make_shared<Ask>();
    ask->listener = notches;
    // The order matters: `OnCall` returns early without a notch and leaves `right` alone, so 80
    // before 0 would leave the old 80 there.
    for (const int right : {0, 80}) {
        Device().notch.right = right;
        Host().Call(Host().Activity(), "runOnUiThread", {ask});
        EXPECT_EQ(notches->any, right > 0);
        EXPECT_EQ(notches->right, right);
        EXPECT_NE(notches->thread, std::this_thread::get_id());
    }
    Device() = {};
}

}  // namespace
}  // namespace engine
