#pragma once
#include <filesystem>

namespace engine {

// Where the client's files lie. Set once at start, before any worker reads them.
struct PathSet {
    std::filesystem::path persistentData = "data";        // written by the client, kept over updates
    std::filesystem::path streamingAssets = "assets";     // came with the installation, read only
    std::filesystem::path applicationData = ".";          // the installation itself
    std::filesystem::path privateFiles = "data/private";  // read by the host application only
};

PathSet& Paths();  // `Paths() = {}` brings back the defaults

}  // namespace engine
