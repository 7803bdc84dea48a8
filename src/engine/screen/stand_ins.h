#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ref.h"
#include "engine/services/assets.h"

namespace engine {

class Collider;
class Renderer;

// Shows a collider where nothing else shows what is there, because no renderer has a mesh: hills, and a coloured
// block with a name for everything else. So people can also play a game whose models are missing.
class StandIn {
public:
    bool IsNeeded(const Collider& collider);
    const std::string& FileOf(const Collider& collider);  // the name of its mesh for the page
    std::string LabelOf(const Collider& collider) const;  // empty for scenery and ground
    const Renderer* PlainRenderer() const;                // a renderer that it stands in for; null for scenery

private:
    void Examine(const Collider& collider);

    std::vector<Ref<Renderer>> plain_;    // the renderers that it stands in for while none has a mesh
    bool isScenery_ = false;              // a solid collider without a renderer, such as a wall
    int unexamined_ = 0;                  // frames until both are found again
    std::shared_ptr<const Asset> shape_;  // keeps the file
    std::string file_;
};

}  // namespace engine
