#include "engine/services/host_bridge.h"

#include <gtest/gtest.h>

#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/services/log.h"
#include "engine/services/worker.h"

namespace engine {
namespace {

class Receiver : public Component {
public:
    static void Describe(Class<Receiver>& c) {
        c.Name("Receiver").Method("InitCallback", &Receiver::InitCallback);
    }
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

TEST_F(HostBridgeTest, RemembersRequestsAndGivesFixedAnswers) {
    auto& host = static_cast<RecordingHost&>(Host());
    EXPECT_EQ(HostAs<std::string>(Host().Call("net", "GetIPv6", {"1.2.3.4", "80"})), "1.2.3.4&&ipv4");
    EXPECT_EQ(Host().Call(Host().Activity(), "doPay", {6, std::int64_t(1) << 40, 0.5f, true, "x"}), HostValue());
    HostHandle intent = Host().New("Intent", {Host().Activity()});
    Host().Set(intent, "debug", true);
    EXPECT_EQ(Host().Get(intent, "debug"), HostValue(true));
    ASSERT_EQ(host.requests.size(), 4u);
    EXPECT_EQ(host.requests[1].Text(), "doPay(6, 1099511627776, 0.5, True, x)");
    EXPECT_EQ(host.requests[1].target, HostValue(Host().Activity()));
    EXPECT_EQ(host.requests[1].args[0], HostValue(std::int32_t(6)));
    EXPECT_EQ(host.requests[2].Text(), "Intent(activity)");
}

TEST_F(HostBridgeTest, AnswersArriveInTheNextFrame) {
    Classes().Add<Receiver>();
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
        SendFromHost("ThirdPartyObj", "InitCallback", "!");
    }).Join();
    Frame(0.1);
    EXPECT_EQ(receiver->heard, "{\"re\":1}!");
    SetLogSink(nullptr);
    EXPECT_EQ(LogCount(LogKind::Exception), 1);
    EXPECT_EQ(LogCount(LogKind::Warning), 1);
}

}  // namespace
}  // namespace engine
