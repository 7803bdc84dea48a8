#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ref.h"

namespace engine {

class Collider;
class Renderer;
struct Mesh;

// Shows a collider as a block with a name where nothing else shows what is there, because no renderer has a mesh.
// So people can also play a game whose models are missing.
class StandIn {
public:
    bool IsNeeded(const Collider& collider);
    const std::shared_ptr<Mesh>& ShapeOf(const Collider& collider);
    std::string LabelOf(const Collider& collider) const;  // empty for scenery

private:
    void Examine(const Collider& collider);

    std::vector<Ref<Renderer>> plain_;  // the renderers that it stands in for while none has a mesh
    bool isScenery_ = false;            // a solid collider without a renderer, such as a wall
    int unexamined_ = 0;                // frames until both are found again
    std::shared_ptr<Mesh> shape_;
};

}  // namespace engine
