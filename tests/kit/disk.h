#pragma once
#include <sys/mount.h>
#include <sys/resource.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <string>

namespace kit {

// Simulates a disk with little room: no file of this process can grow beyond so many bytes. RLIM_INFINITY ends
// this.
inline void SetDiskRoom(rlim_t bytes) {
    std::signal(SIGXFSZ, SIG_IGN);  // a write fails with an error instead of ending the process
    rlimit limit;
    ::getrlimit(RLIMIT_FSIZE, &limit);
    limit.rlim_cur = std::min(bytes, limit.rlim_max);
    ::setrlimit(RLIMIT_FSIZE, &limit);
}

// Gives a folder a small disk of its own. Only root may do this: otherwise `IsThere` returns false.
class SmallDisk {
public:
    SmallDisk(std::filesystem::path folder, int bytes) : folder_(std::move(folder)) {
        std::filesystem::create_directories(folder_);
        isThere_ = ::mount("tmpfs", folder_.c_str(), "tmpfs", 0, ("size=" + std::to_string(bytes)).c_str()) == 0;
    }
    SmallDisk(const SmallDisk&) = delete;
    ~SmallDisk() {
        if (isThere_) ::umount2(folder_.c_str(), MNT_DETACH);
    }
    bool IsThere() const { return isThere_; }

private:
    std::filesystem::path folder_;
    bool isThere_;
};

}  // namespace kit
