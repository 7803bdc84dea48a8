#pragma once
#include <cstdint>
#include <filesystem>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>

namespace engine {

struct PageFile {
    std::string_view type;  // such as "text/css"
    std::string content;

    // Returns the content in the gzip format. The first call takes up to a second for a large file. Any thread may
    // call it.
    const std::string& Packed() const;
    mutable std::once_flag packing{};
    mutable std::string packed{};
};
// Returns the file of the page with this path, such as "/"; null for an unknown path.
std::shared_ptr<const PageFile> FindPageFile(std::string_view path);
std::uint32_t PageVersion();  // changes with the files, and then the page loads itself again

// Takes the files from this folder, not from the program. So whoever changes the page sees each change at once.
void UsePageFolder(std::filesystem::path folder);

}  // namespace engine
