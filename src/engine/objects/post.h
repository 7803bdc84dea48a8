#pragma once
#include <functional>

namespace engine {

// Hands an action to the main thread, which runs it early in its next frame. Any thread may call.
void Post(std::function<void()> action);

// Called by the frame. Actions run in the order of posting; one that throws is logged and ends alone. What they
// post themselves waits for the next frame.
void RunPosted();
void DropPosted();  // forgets what waits: at quit, once nothing is left to act on

}  // namespace engine
