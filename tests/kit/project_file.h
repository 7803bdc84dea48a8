#pragma once
#include <filesystem>

namespace kit {

// Returns the path of a file or folder of this project, independent of the current folder.
std::filesystem::path ProjectFile(const std::filesystem::path& below);

}  // namespace kit
