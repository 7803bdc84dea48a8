#pragma once
#include <filesystem>

namespace kit {

// A new, empty folder. The destructor deletes it with everything in it.
class TempFolder {
public:
    TempFolder();
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    const std::filesystem::path& Path() const { return mPath; }
    std::filesystem::path operator/(const std::filesystem::path& below) const { return mPath / below; }

private:
    std::filesystem::path mPath;
};

}  // namespace kit
