#pragma once
#include <filesystem>

namespace engine {

// The folders of the client's files. Set them once at start, before worker threads read them.
struct PathSet {
    std::filesystem::path persistentData = "data";        // files that the client writes; updates keep them
    std::filesystem::path streamingAssets = "assets";     // content that came with the installation; read only
    std::filesystem::path applicationData = ".";          // the installation itself
    std::filesystem::path privateFiles = "data/private";  // files that the client stores for the host application
};

PathSet& Paths();  // `Paths() = {}` restores the defaults

}  // namespace engine
