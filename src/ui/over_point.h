#pragma once
#include <optional>

#include "engine/objects/object.h"

namespace engine {
class Camera;
}

// Places elements of the interface over points of the scene.

// Returns the point of the interface that covers a point of the scene. For a point behind the scene's camera the
// result is far outside the screen, because a plain projection would mirror the point into the picture.
engine::Vec3 OverPoint(engine::Vec3 world, const engine::Camera& scene, const engine::Camera& interface);
std::optional<engine::Vec3> OverPoint(engine::Vec3 world);  // uses the game's cameras; empty while one is missing

void PutElement(engine::Node* element, engine::Vec3 place);  // interface elements get the depth 0

// Returns false and does nothing while a camera is missing.
inline bool PlaceOverPoint(engine::Node* element, engine::Vec3 world) {
    const auto place = OverPoint(world);
    if (place) PutElement(element, *place);
    return place.has_value();
}

// Returns the point where texts about an actor start: the child `nodeName`, else the hit point named in the row of
// its model, else the node over its head, else the world's origin. Empty when the object is no actor or its model
// has no row.
std::optional<engine::Vec3> TextPointOf(const engine::SceneObject* owner, const std::string& nodeName = {});
bool StandsLeftOfPlayer(const engine::SceneObject& owner);  // on the screen; false for the local player
