#include "engine/screen/page_files.h"

#include <zlib.h>

#include <algorithm>
#include <map>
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

std::string Gzip(const std::string& content) {
    constexpr int kWithGzipHeader = 16 + MAX_WBITS, kMemory = 8;
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kWithGzipHeader, kMemory, Z_DEFAULT_STRATEGY);
    std::string packed(deflateBound(&stream, content.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(content.data()));
    stream.avail_in = uInt(content.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

}  // namespace

const std::string& PageFile::Packed() const {
    std::call_once(packing, [this] { packed = Gzip(content); });
    return packed;
}

std::shared_ptr<const PageFile> FindPageFile(std::string_view path) {
    if (path == "/") path = "/index.html";
    const auto found = std::ranges::find(kFiles, path, &Embedded::path);
    if (found == std::end(kFiles)) return nullptr;
    const auto changed = pageFolder.empty() ? std::nullopt : ReadFile(pageFolder / path.substr(1));
    std::string content = changed.value_or(std::string(found->content));
    constexpr std::string_view kVersion = "VERSION";  // by which the page knows its own client
    if (const auto at = content.find(kVersion); path == "/index.html" && at != content.npos)
        content.replace(at, kVersion.size(), std::to_string(PageVersion()));
    // Keeps the last content of each file, so that it is packed only once.
    static std::mutex mutex;
    static auto& last = *new std::map<std::string_view, std::shared_ptr<const PageFile>>;
    const std::lock_guard lock(mutex);
    std::shared_ptr<const PageFile>& file = last[found->path];
    if (!file || file->content != content) file.reset(new PageFile{TypeOf(path), std::move(content)});
    return file;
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
