#include "core/platform_tool.h"

#include "engine/services/host_bridge.h"
#include "engine/services/text.h"

std::string PlatformTool::GetConfig(const std::string& key) {
    engine::HostBridge& host = engine::Host();
    try {
        return engine::HostAs<std::string>(
            host.Call("com.tesnik.tools.Config", "GetMetaData", {host.Activity(), key}));
    } catch (const std::exception&) {
        return {};  // a host that fails to answer counts as having no such entry
    }
}

std::string PlatformTool::GetIPv6(const std::string& host, int port) {
    return engine::HostAs<std::string>(
        engine::Host().Call("com.tesnik.tools.Net", "GetIPv6", {host, engine::ToText(port)}));
}
