#include "engine/objects/post.h"

#include <mutex>
#include <vector>

#include "engine/objects/frame.h"

namespace engine {
namespace {

struct Queue {
    std::mutex lock;
    std::vector<std::function<void()>> actions;
};
// Never destroyed: threads may still post while the program ends.
Queue& TheQueue() {
    static Queue& queue = *new Queue;
    return queue;
}

std::vector<std::function<void()>> TakeAll() {
    std::vector<std::function<void()>> actions;
    std::lock_guard guard(TheQueue().lock);
    actions.swap(TheQueue().actions);
    return actions;
}

}  // namespace

void Post(std::function<void()> action) {
    std::lock_guard guard(TheQueue().lock);
    TheQueue().actions.push_back(std::move(action));
}

void RunPosted() {
    for (auto& action : TakeAll()) {
        Guard("a posted action", action);
        action = nullptr;  // releases what the action holds before the next one runs
    }
}

// The actions are deleted after the lock is released, because their destructors may post.
void DropPosted() { TakeAll(); }

}  // namespace engine
