#pragma once
#include <functional>
#include <vector>

// Decision trees of the agents, one step at a time. A node that is running goes on in the next step; one that has
// ended begins anew.
namespace agent_tree {

enum class Status { Success, Failure, Running };
using Node = std::function<Status()>;

Node Condition(std::function<bool()> test);
Node Sequence(std::vector<Node> children);  // until one fails
Node Selector(std::vector<Node> children);  // until one succeeds
Node WhileSucceeds(Node child);             // again and again; fails with the child
Node UntilSucceeds(Node child);
Node AlwaysSuccess(Node child);  // also while the child is still running
Node Wait(float seconds);        // of game time

}  // namespace agent_tree
