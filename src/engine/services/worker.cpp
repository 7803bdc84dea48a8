#include "engine/services/worker.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <vector>

#include "engine/objects/frame.h"

namespace engine {
namespace {

struct Registry {
    std::mutex lock;
    std::condition_variable changed;
    std::vector<Worker*> running;  // workers whose thread hasn't been joined yet
    std::vector<Worker*> joining;  // workers that JoinAll is joining: their destructors wait
};
// Never destroyed: static objects may own workers.
Registry& TheRegistry() {
    static Registry& registry = *new Registry;
    return registry;
}

}  // namespace

Worker::Worker(std::string name, std::function<void(Worker&)> body) : name_(std::move(name)) {
    // Joins the threads when `main` returns: afterwards the libraries that they use shut down.
    [[maybe_unused]] static int registered = std::atexit(&Worker::JoinAll);
    {
        std::lock_guard guard(TheRegistry().lock);
        TheRegistry().running.push_back(this);
    }
    try {
        std::lock_guard guard(joining_);  // JoinAll may already be joining this worker
        thread_ = std::thread([this, body = std::move(body)] { Run(body); });
    } catch (...) {
        std::lock_guard guard(TheRegistry().lock);
        std::erase(TheRegistry().running, this);
        throw;
    }
}

Worker::~Worker() {
    Join();
    std::unique_lock guard(TheRegistry().lock);
    auto& joining = TheRegistry().joining;
    TheRegistry().changed.wait(guard,
                               [&] { return std::find(joining.begin(), joining.end(), this) == joining.end(); });
}

void Worker::Run(const std::function<void(Worker&)>& body) {
    Guard(name_, [&] { body(*this); });
    ended_ = true;
}

bool Worker::Wait(double seconds) {
    std::unique_lock guard(lock_);
    changed_.wait_for(guard, stop_.get_token(), std::chrono::duration<double>(seconds), [this] { return woken_; });
    woken_ = false;
    return !Stopping();
}

void Worker::Wake() {
    {
        std::lock_guard guard(lock_);
        woken_ = true;
    }
    changed_.notify_all();
}

void Worker::Join() {
    RequestStop();
    {
        std::lock_guard guard(joining_);
        if (thread_.joinable()) thread_.join();
    }
    std::lock_guard guard(TheRegistry().lock);
    std::erase(TheRegistry().running, this);
}

void Worker::JoinAll() {
    Registry& registry = TheRegistry();
    std::unique_lock guard(registry.lock);
    while (!registry.running.empty()) {  // a worker may start another one before it notices the stop
        for (Worker* worker : registry.running) worker->RequestStop();
        Worker* worker = registry.running.back();
        registry.joining.push_back(worker);
        guard.unlock();
        worker->Join();
        guard.lock();
        registry.joining.erase(std::find(registry.joining.begin(), registry.joining.end(), worker));
        registry.changed.notify_all();
    }
}

}  // namespace engine
