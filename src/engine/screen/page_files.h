#pragma once
#include <cstdint>
#include <string_view>

namespace engine {

struct PageFile {
    std::string_view path, type, content;
};
// Returns the file of the page with this path, such as "/"; null for an unknown path.
const PageFile* FindPageFile(std::string_view path);
std::uint32_t PageVersion();  // changes with the files

}  // namespace engine
