#include "client/play.h"
#include "net/manager.h"
#include "platform/sdk_mgr.h"

namespace {

// Whatever fails, he plays on without a restart.
struct WayOn : Play {};

TEST_F(WayOn, InTheOldModeOfReconnecting) {
    Replace("Data/CommonSetting.text", "OPEN_NEW_RECONNECT = 1", "OPEN_NEW_RECONNECT = 0");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    world.server.Cut();
    ASSERT_TRUE(Until([&] { return world.server.Connections() == 2 && IsInMap(kQingyun); }, 60)) << Lines();
    ExpectErrorsOfLostLinks();
}

TEST_F(WayOn, AfterMaintenanceAndWhenTheServerHasMoved) {
    const std::string port = std::to_string(world.server.Port());
    const auto publish = [&](std::string_view from, std::string_view to) {
        Replace("Data/ServerList.xml", from, to);
        engine::Assets::SetFolder(folder / "resources");  // which forgets what it has read
    };
    publish("show=\"1\" state", "show=\"0\" state");
    ASSERT_TRUE(Until([&] { return Told("offers no game server"); }, 60)) << Lines();
    publish("show=\"0\" state", "show=\"1\" state");
    publish(port, "1");
    ASSERT_TRUE(Until([&] { return Told("connect game server failed"); }, 60)) << Lines();
    publish("port=\"1\"", "port=\"" + port + "\"");
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    ExpectErrors(int(std::ranges::count_if(log, IsError)));
}

// The phone's channel: each call goes unanswered, is refused, or fails.
class OverTheChannel : public WayOn {
protected:
    void SetUp() override {
        WayOn::SetUp();
        Replace("Data/UpSetting.text", "useThirdPartyLogin = 0", "useThirdPartyLogin = 1");
        host = dynamic_cast<engine::RecordingHost*>(&engine::Host());
    }
    // Once; then it answers as before.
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

TEST_F(OverTheChannel, TheFirstAnswerMayBeMissing) {
    Disturb("doInit", 0);
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    EXPECT_TRUE(Told("The phone's channel has not started"));
    ExpectErrors(1);
}

TEST_F(OverTheChannel, AnyCallMayFail) {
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

TEST_F(OverTheChannel, ALogoutWhileAMapLoadsIsRemembered) {
    ASSERT_TRUE(Until([&] { return IsInMap(kQingyun); }, 60)) << Lines();
    SendToTheOtherMap();
    ASSERT_TRUE(Until([] { return MapMgr::Instance()->IsLoading; }, 20)) << Lines();
    const int logins = world.server.Count(VRNMsgData_cLogin::kId);
    engine::SendFromHost("ThirdPartyObj", "LogoutCallback", R"({"re":1})");
    EXPECT_TRUE(Until([&] { return world.server.Count(VRNMsgData_cLogin::kId) > logins; }, 60)) << Lines();
}

}  // namespace
