#pragma once
#include <functional>
#include <vector>

// Decision trees of the agents. Each call of a node is one step. A node that returns `Running` continues with the
// next call. A node that has ended starts again.
namespace agent_tree {

enum class Status { Success, Failure, Running };
using Node = std::function<Status()>;

Node Condition(std::function<bool()> test);
Node Sequence(std::vector<Node> children);  // runs the children in order until one fails
Node Selector(std::vector<Node> children);  // runs the children in order until one succeeds
Node WhileSucceeds(Node child);             // repeats the child until it fails, and fails, too
Node UntilSucceeds(Node child);             // repeats the child until it succeeds
Node AlwaysSuccess(Node child);             // succeeds even while the child is still running
Node Wait(float seconds);                   // succeeds after these seconds of game time

}  // namespace agent_tree
