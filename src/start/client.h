#pragma once
#include <filesystem>
#include <string>

// A sprite with the name and the picture of the game, for the browser's tab.
constexpr const char* kGameIcon = "UI/game";

struct ClientOptions {
    std::filesystem::path resources = "resources";  // content that was installed with the client
    std::filesystem::path data = "run/data";        // downloads and preferences
    std::filesystem::path host = "host.settings";   // settings that stand in for the host application
    std::string account{};                          // account to log in with; empty: the last one
};

// Starts the client. Its first scene loads at the end of the next frame. Throws when a path in the options can't
// be used.
void StartClient(const ClientOptions& options);
