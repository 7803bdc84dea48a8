#include "engine/services/files.h"

#include <fcntl.h>
#include <unistd.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <fstream>

#include "engine/services/log.h"

namespace engine {
namespace {

template <class T>
std::optional<T> ReadAs(const std::filesystem::path& file) {
    std::error_code error;
    if (!std::filesystem::is_regular_file(file, error)) return std::nullopt;
    std::ifstream in(file, std::ios::binary);
    if (!in) return std::nullopt;
    T content;
    char block[65536];
    while (in.read(block, sizeof block) || in.gcount() > 0)
        content.insert(content.end(), block, block + in.gcount());
    if (in.bad()) return std::nullopt;
    return content;
}

bool WriteAll(int fd, std::string_view content) {
    while (!content.empty()) {
        ssize_t n = ::write(fd, content.data(), content.size());
        if (n < 0 && errno == EINTR) continue;
        if (n <= 0) return false;
        content.remove_prefix(std::size_t(n));
    }
    return ::fsync(fd) == 0;
}

}  // namespace

std::optional<std::string> ReadFile(const std::filesystem::path& file) { return ReadAs<std::string>(file); }
std::optional<Bytes> ReadFileBytes(const std::filesystem::path& file) { return ReadAs<Bytes>(file); }

bool WriteFileAtomically(const std::filesystem::path& file, std::string_view content) {
    static std::atomic<unsigned> count = 0;
    std::error_code error;
    if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
    // A short name of its own, because the file's name with a suffix could be longer than the system allows.
    const std::filesystem::path temporary = file.parent_path() / Format(".{0}.{1}.tmp", int(::getpid()), count++);
    int fd = ::open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0644);
    bool written = fd >= 0 && WriteAll(fd, content);
    int reason = errno;
    if (fd >= 0) ::close(fd);
    if (written) {
        std::filesystem::rename(temporary, file, error);
        if (!error) return true;
        reason = error.value();
    }
    std::filesystem::remove(temporary, error);
    LogError(Format("can't write {0}: {1}", file.string(), std::strerror(reason)));
    return false;
}

bool WriteFileAtomically(const std::filesystem::path& file, const Bytes& content) {
    return WriteFileAtomically(file,
                               std::string_view(reinterpret_cast<const char*>(content.data()), content.size()));
}

void RemoveHalfWritten(const std::filesystem::path& folder) {
    std::error_code error;
    std::vector<std::filesystem::path> found;
    for (std::filesystem::recursive_directory_iterator entry(folder, error), end; !error && entry != end;
         entry.increment(error)) {
        const std::string name = entry->path().filename();
        int pid = 0, number = 0, length = 0;
        if (name.starts_with('.') && std::sscanf(name.c_str(), ".%d.%d.tmp%n", &pid, &number, &length) == 2 &&
            std::size_t(length) == name.size())
            found.push_back(entry->path());
    }
    for (const auto& file : found) std::filesystem::remove(file, error);
}

std::optional<std::filesystem::path> SafeJoin(const std::filesystem::path& root, std::string_view entry) {
    if (entry.empty() || entry.starts_with('/') || entry.find('\\') != entry.npos ||
        entry.find('\0') != entry.npos)
        return std::nullopt;
    for (const std::string& part : Split(entry, '/'))
        if (part == "..") return std::nullopt;
    return root / entry;
}

}  // namespace engine
