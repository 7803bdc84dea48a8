#pragma once
#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>

namespace engine {

// One thread that does background work until it is told to stop:
//
//     Worker worker("saver", [&](Worker& self) {
//         while (self.Wait(0.05)) SaveWhatIsDirty();
//     });
//
// An error that leaves the body is logged and ends the thread. The destructor stops the thread and waits for it;
// so a worker is destroyed by its owner, never from its own body.
class Worker {
public:
    Worker(std::string name, std::function<void(Worker&)> body);
    ~Worker();
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    // For the body: sleeps for so long, less when woken or told to stop. False means: stop.
    bool Wait(double seconds);
    bool Stopping() const { return stop_.stop_requested(); }
    std::stop_token Token() const {
        return stop_.get_token();
    }  // for a std::stop_callback that ends a blocking call

    // For the others.
    void Wake();
    void RequestStop() { stop_.request_stop(); }
    void Join();  // requests the stop, then waits for the end
    bool Ended() const { return ended_; }

    // Tells all workers to stop first, then joins them. Called at quit; owners may still destroy theirs later.
    static void JoinAll();

private:
    void Run(const std::function<void(Worker&)>& body);

    std::string name_;
    std::stop_source stop_;
    std::mutex lock_;
    std::condition_variable_any changed_;
    bool woken_ = false;
    std::atomic<bool> ended_ = false;
    std::mutex joining_;
    std::thread thread_;
};

}  // namespace engine
