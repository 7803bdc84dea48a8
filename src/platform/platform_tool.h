#pragma once
#include <string>

// Questions to the host application.
struct PlatformTool {
    static std::string GetConfig(const std::string& key);  // its configuration entry of that name; empty without one
};
