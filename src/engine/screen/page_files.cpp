#include "engine/screen/page_files.h"

#include <algorithm>
#include <optional>

#include "engine/services/files.h"

// page_files.def lists the files of the folder page/ and of the libraries that the page uses. CMakeLists.txt
// writes it. The assembler copies them into the program, so that it needs no files at run time.
#define PAGE_FILE(n, path, file)                                                                             \
    __asm__(".pushsection .rodata\npageFile" #n ":\n.incbin \"" file "\"\npageFileEnd" #n ":\n.popsection"); \
    extern "C" __attribute__((visibility("hidden"))) const char pageFile##n[], pageFileEnd##n[];
#include "page_files.def"
#undef PAGE_FILE

namespace engine {
namespace {

std::string_view TypeOf(std::string_view path) {
    if (path.ends_with(".js")) return "text/javascript; charset=utf-8";
    if (path.ends_with(".css")) return "text/css; charset=utf-8";
    if (path.ends_with(".svg")) return "image/svg+xml";
    return "text/html; charset=utf-8";
}

struct Embedded {
    std::string_view path, content;
};
#define PAGE_FILE(n, path, file) {path, {pageFile##n, pageFileEnd##n}},
const Embedded kFiles[] = {
#include "page_files.def"
};

std::filesystem::path pageFolder;  // empty unless somebody changes the page

}  // namespace

std::shared_ptr<const PageFile> FindPageFile(std::string_view path) {
    if (path == "/") path = "/index.html";
    const auto found = std::ranges::find(kFiles, path, &Embedded::path);
    if (found == std::end(kFiles)) return nullptr;
    const auto changed = pageFolder.empty() ? std::nullopt : ReadFile(pageFolder / path.substr(1));
    return std::make_shared<const PageFile>(TypeOf(path), changed.value_or(std::string(found->content)));
}

std::uint32_t PageVersion() {
    std::size_t sum = 0;
    std::error_code error;
    if (!pageFolder.empty())
        for (const Embedded& file : kFiles) {
            const auto time = std::filesystem::last_write_time(pageFolder / file.path.substr(1), error);
            sum = sum * 31 + std::size_t(time.time_since_epoch().count());
        }
    static const std::size_t embedded = [] {
        std::size_t all = 0;
        for (const Embedded& file : kFiles) all = all * 31 + std::hash<std::string_view>()(file.content);
        return all;
    }();
    return std::uint32_t(sum + embedded);
}

void UsePageFolder(std::filesystem::path folder) { pageFolder = std::move(folder); }

}  // namespace engine
