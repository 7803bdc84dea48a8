#pragma once
#include <optional>

#include "engine/objects/object.h"

namespace engine {

struct FrameData;

// Everything in the scene that a screen can show: renderers, particles, trails, lights and colliders. They report
// to it when they are switched on and off, so that a frame looks at nothing else.
struct ShownScene {
    static void Set(Component& component, bool here);
    // Adds the pieces that one of the layers shows, and the meshes and motions that they need.
    static void AddTo(FrameData& frame, std::uint32_t layers);
    // Returns the highest sorting order of the renderers and particles that `AddTo` has found on these layers.
    static std::optional<int> TopOrder(std::uint32_t layers);
    static void Forget();  // deletes what it keeps for faster frames; called when nobody watches any more
};

}  // namespace engine
