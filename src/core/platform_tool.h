#pragma once
#include <string>

// Data and functions of the host application and the device.
struct PlatformTool {
    // Returns an entry of the host application's configuration. Returns "" when there is no such entry or the host
    // fails.
    static std::string GetConfig(const std::string& key);
    // Returns the address for connecting to `host`, followed by "&&" and "ipv4" or "ipv6".
    static std::string GetIPv6(const std::string& host, int port);

    // These are defined in platform/platform_agent.cpp.
    static int GetBatteryLevel();  // percent
    static int GetNetState();      // 0 no network, 1 a local network such as Wi-Fi, 2 mobile data
    static int GetNetDelay();      // average of the last heartbeats in milliseconds; 0 before the first
    static void Restart();         // restarts the application
};
