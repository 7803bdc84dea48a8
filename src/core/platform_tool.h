#pragma once
#include <string>

// Questions to the host application.
struct PlatformTool {
    static std::string GetConfig(
        const std::string& key);  // its configuration entry of that name; empty without one
    // The address to use for a server, then "&&" and "ipv4" or "ipv6".
    static std::string GetIPv6(const std::string& host, int port);
};
