#pragma once
#include <cstdint>
#include <memory>
#include <unordered_map>

namespace engine {

class Component;
class Node;

// Everything in the scene that can be seen: renderers, particles, trails, lights and colliders. They enter this
// list when they are switched on, and leave it when they are switched off, so that the screen looks at nothing
// else.
struct Visible {
    std::uint32_t id = 0;         // each entry gets a new one
    bool figureChanged = true;    // since the screen found out which part of which figure carries it
    std::shared_ptr<void> notes{};  // what the screen remembers about it

    static std::unordered_map<Component*, Visible>& All();
    static void Set(Component& component, bool here);
    // Call it when a figure gets or loses its clips, or another mesh: other parts may then carry what is on it.
    static void ChangeFigure(const Node& figure);
};

}  // namespace engine
