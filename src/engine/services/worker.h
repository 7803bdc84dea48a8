#pragma once
#include <atomic>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>

namespace engine {

// A background thread that works until it is stopped:
//
//     Worker worker("saver", [&](Worker& self) {
//         while (self.Wait(0.05)) SaveWhatIsDirty();
//     });
//
// An exception that leaves the body is logged and ends the thread. The destructor stops the thread and waits for
// it, so a worker must be destroyed by its owner, never by its own body.
class Worker {
public:
    Worker(std::string name, std::function<void(Worker&)> body);
    ~Worker();
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    // For the body: sleeps for `seconds`, or until `Wake` or a stop. Returns false when the body must end.
    bool Wait(double seconds);
    bool Stopping() const { return stop_.stop_requested(); }
    std::stop_token Token() const { return stop_.get_token(); }  // lets a stop end the body's blocking calls

    // Other threads call these.
    void Wake();
    void RequestStop() { stop_.request_stop(); }
    void Join();  // requests the stop, then waits for the end
    bool Ended() const { return ended_; }

    // Asks all workers to stop, then joins them. Called at quit; owners may still destroy their workers
    // afterwards.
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
