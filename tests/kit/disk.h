#pragma once
#include <sys/resource.h>

#include <algorithm>
#include <csignal>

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

}  // namespace kit
