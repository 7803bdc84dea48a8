#include "platform/platform_tool.h"

#include "engine/host_bridge.h"

std::string PlatformTool::GetConfig(const std::string& key) {
    engine::HostBridge& host = engine::Host();
    return engine::HostAs<std::string>(host.Call("com.tesnik.tools.Config", "GetMetaData", {host.Activity(), key}));
}
