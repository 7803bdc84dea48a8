/*
 * Keeps one entry per visible component, keyed by its address, and marks the entries below a
 * figure when its parts may have changed.
 */
#include "engine/show/visible.h"

#include "engine/objects/object.h"

namespace engine {

std::unordered_map<Component*, Visible>& Visible::All() {
    // Never destroyed, so components that are switched off during program exit still find it.
    static auto& all = *new std::unordered_map<Component*, Visible>;
    return all;
}

void Visible::Set(Component& component, bool here) {
    static std::uint32_t lastId = 0;
    if (here)
        All()[&component] = {.id = ++lastId};
    else
        All().erase(&component);
}

void Visible::ChangeFigure(const Node& figure) {
    for (const auto& component : figure.Owner()->AllBelow<Component>(SceneObject::Which::All))
        if (const auto found = All().find(component.Get()); found != All().end())
            found->second.figureChanged = true;
}

}  // namespace engine
