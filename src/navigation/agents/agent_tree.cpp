/*
 * Builds the nodes as closures that keep their progress between calls. Sequence and Selector share
 * one loop, and so do the two repeating nodes; they differ only in the status that ends them.
 */
#include "navigation/agents/agent_tree.h"

#include "engine/objects/frame.h"

namespace agent_tree {

using enum Status;

namespace {
// Goes through the children until one ends with `last`.
Node Each(std::vector<Node> children, Status last, Status otherwise) {
    return [children = std::move(children), last, otherwise, at = std::size_t(0)]() mutable {
        for (; at < children.size(); ++at) {
            const Status status = children[at]();
            // `at` stays here, so the next call resumes this child without repeating the earlier
            // ones.
            if (status == Running) return status;
            if (status != last) continue;
            at = 0;
            return status;
        }
        at = 0;
        return otherwise;
    };
}
// Runs the child until it returns `last`.
Node Loop(Node child, Status last) {
    // Runs the child at most once per call, so a repeating node can't block the frame.
    return [child = std::move(child), last] { return child() == last ? last : Running; };
}
}  // namespace

Node Condition(std::function<bool()> test) {
    return [test = std::move(test)] { return test() ? Success : Failure; };
}
Node Sequence(std::vector<Node> children) { return Each(std::move(children), Failure, Success); }
Node Selector(std::vector<Node> children) { return Each(std::move(children), Success, Failure); }
Node WhileSucceeds(Node child) { return Loop(std::move(child), Failure); }
Node UntilSucceeds(Node child) { return Loop(std::move(child), Success); }
Node AlwaysSuccess(Node child) {
    return [child = std::move(child)] {
        child();
        return Success;
    };
}
Node Wait(float seconds) {
    return [seconds, end = -1.0]() mutable {
        const double now = engine::Clock::Now();
        // A negative `end` means that the wait hasn't begun. The first call sets it, so a positive
        // wait takes at least two calls.
        if (end < 0) end = now + seconds;
        if (now < end) return Running;
        end = -1;
        return Success;
    };
}

}  // namespace agent_tree
