#pragma once
#include <filesystem>

namespace kit {

// A file or folder of this project, wherever the tests run.
std::filesystem::path ProjectFile(const std::filesystem::path& below);

}  // namespace kit
