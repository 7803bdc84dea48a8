#include "platform/platform_agent.h"

#include <numeric>

#include "core/core_entry.h"
#include "core/platform_tool.h"
#include "engine/services/device.h"
#include "engine/services/host_bridge.h"
#include "engine/services/prefs.h"
#include "net/manager.h"

using engine::Host;

namespace {

template <class T>
T Ask(std::string_view method, const engine::HostValues& args = {}) {
    return engine::HostAs<T>(Host().Call("com.quorlin.brennik.MiddleCS", method, args));
}

}  // namespace

int PlatformAgent::GetBatteryLevel() { return Ask<int>("GetAndroidBatteryLevel", {Host().Activity()}); }
std::string PlatformAgent::GetBrand() { return Ask<std::string>("GetBrand"); }
std::string PlatformAgent::GetModel() { return Ask<std::string>("GetModel"); }
std::string PlatformAgent::GetSecureID() { return Ask<std::string>("GetSecureID", {Host().Activity()}); }
std::string PlatformAgent::GetDeveiceId() { return Ask<std::string>("GetDeveiceId", {Host().Activity()}); }
std::string PlatformAgent::GetMac() { return Ask<std::string>("GetMac"); }

int PlatformTool::GetBatteryLevel() { return PlatformAgent::GetBatteryLevel(); }

int PlatformTool::GetNetState() { return static_cast<int>(engine::Device().network); }

int PlatformTool::GetNetDelay() {
    const std::vector<i32> delays = CoreEntry::netMgr()->HearBeatDelay();
    const i64 sum = std::accumulate(delays.begin(), delays.end(), i64(0));
    return delays.empty() ? 0 : static_cast<int>(sum / static_cast<i64>(delays.size()));
}

void PlatformTool::Restart() {
    engine::Prefs::Flush();  // the host ends this process without notice
    constexpr const char* kHelper = "com.mivak.tools.helper";
    Host().Call(kHelper, "init", {Host().Activity()});
    Host().Call(kHelper, "restartApplication");
}
