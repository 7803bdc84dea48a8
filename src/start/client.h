#pragma once
#include <filesystem>
#include <string>

struct ClientOptions {
    std::filesystem::path resources = "resources";  // what came with the installation
    std::filesystem::path data = "run/data";        // downloads and preferences
    std::filesystem::path host = "host.settings";   // what the application around the client would answer
    std::string account{};                          // who plays; empty: as the last time
};

// Brings the client up: its first scene loads at the end of the next frame. Throws when the options lead nowhere.
void StartClient(const ClientOptions& options);
