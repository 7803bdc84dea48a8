#include "engine/screen/page_files.h"

#include <algorithm>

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

#define PAGE_FILE(n, path, file) {path, TypeOf(path), {pageFile##n, pageFileEnd##n}},
const PageFile kFiles[] = {
#include "page_files.def"
};

}  // namespace

const PageFile* FindPageFile(std::string_view path) {
    const auto found = std::ranges::find(kFiles, path == "/" ? "/index.html" : path, &PageFile::path);
    return found == std::end(kFiles) ? nullptr : found;
}

std::uint32_t PageVersion() {
    static const std::uint32_t version = [] {
        std::size_t sum = 0;
        for (const PageFile& file : kFiles) sum = sum * 31 + std::hash<std::string_view>()(file.content);
        return std::uint32_t(sum);
    }();
    return version;
}

}  // namespace engine
