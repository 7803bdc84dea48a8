#pragma once
#include <optional>

#include "engine/objects/object.h"

namespace engine {
class Camera;
}

// Elements of the interface that follow something of the scene.

// Where the interface's picture covers a point that the camera of the scene sees. Flat projections would mirror
// what lies behind that camera into the picture: it appears far beside it.
engine::Vec3 OverPoint(engine::Vec3 world, const engine::Camera& scene, const engine::Camera& interface);
std::optional<engine::Vec3> OverPoint(engine::Vec3 world);  // by the game's own cameras; none while one is missing

void PutElement(engine::Node* element, engine::Vec3 place);  // with an anchored depth of 0

// False, and nothing happens, while a camera is missing.
inline bool PlaceOverPoint(engine::Node* element, engine::Vec3 world) {
    const auto place = OverPoint(world);
    if (place) PutElement(element, *place);
    return place.has_value();
}

// Where texts about an actor begin: the node that its model's row names, else the one over its head, else the
// world's origin. None for what is no actor, and without the row.
std::optional<engine::Vec3> TextPointOf(const engine::SceneObject* owner, const std::string& nodeName = {});
bool StandsLeftOfPlayer(const engine::SceneObject& owner);  // on the picture; never the player himself
