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
// Never destroyed: late threads may still post.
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
        action = nullptr;  // what it holds goes before the next one runs
    }
}

// What the actions hold is released outside the lock: a destructor may post.
void DropPosted() { TakeAll(); }

}  // namespace engine
