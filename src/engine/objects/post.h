#pragma once
#include <functional>

namespace engine {

// Queues an action for the main thread, which runs it early in its next frame. Any thread may call this.
void Post(std::function<void()> action);

// Called by each frame. Runs the actions in the order of posting. An exception is logged and ends only its own
// action. Actions that are posted meanwhile wait for the next call.
void RunPosted();
void DropPosted();  // deletes the queued actions without running them; for tests

}  // namespace engine
