#include "kit/wait.h"

#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>

#include "engine/services/files.h"

namespace kit {
namespace {

// How often threads of this process have fallen asleep.
long Sleeps() {
    rusage usage{};
    ::getrusage(RUSAGE_SELF, &usage);
    return usage.ru_nvcsw;
}

bool OthersSleep() {
    const long before = Sleeps();
    const std::string own = std::to_string(::gettid());
    std::error_code ended;  // a thread may end while the list is read
    for (const auto& thread : std::filesystem::directory_iterator("/proc/self/task", ended)) {
        if (thread.path().filename() == own) continue;
        const std::string stat = engine::ReadFile(thread.path() / "stat").value_or("");
        const auto name = stat.rfind(") ");  // the state follows the thread's name
        if (name == stat.npos || stat[name + 2] != 'S') return false;
    }
    // A thread may have woken one that was already checked. It has fallen asleep since, or it would have been
    // found awake.
    return Sleeps() == before;
}

}  // namespace

void WaitForThreads() { WaitFor(OthersSleep, std::chrono::minutes(1), std::chrono::microseconds(100)); }

}  // namespace kit
