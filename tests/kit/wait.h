#pragma once
#include <chrono>
#include <thread>

namespace kit {

// Waits for the work of another thread or process: checks the condition every millisecond. Returns false when it
// still doesn't hold at the limit, which is generous because the machine may be busy.
//
//     EXPECT_TRUE(kit::WaitFor([&] { return server.Count("/a") == 1; }));
template <class F>
bool WaitFor(F&& done, std::chrono::minutes limit = std::chrono::minutes(1),
             std::chrono::microseconds pause = std::chrono::milliseconds(1)) {
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!done()) {
        if (std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(pause);
    }
    return true;
}

// Waits until all other threads of this process sleep. Messages between a client and a server in this process have
// then arrived, however busy the machine is.
void WaitForThreads();

}  // namespace kit
