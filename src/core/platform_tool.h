#pragma once
#include <string>

// Questions to the host application and the device.
struct PlatformTool {
    // The application's configuration entry of that name; empty without one, and also when the host fails.
    static std::string GetConfig(const std::string& key);
    // The address to use for a server, then "&&" and "ipv4" or "ipv6".
    static std::string GetIPv6(const std::string& host, int port);

    // platform/platform_agent.cpp
    static int GetBatteryLevel();  // percent
    static int GetNetState();      // 0 no network, 1 a local one, 2 carrier data
    static int GetNetDelay();      // of the last heartbeats, in milliseconds; 0 before the first
    static void Restart();         // of the application
};
