#include "client/play.h"
#include "net/manager.h"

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

}  // namespace
