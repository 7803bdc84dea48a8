#pragma once
#include <vector>

#include "engine/objects/object.h"

// What of the interface lies under a point of the screen.
namespace engine {

// Topmost first. A canvas takes part when it carries an enabled raycaster.
std::vector<Ref<SceneObject>> HitsAt(Vec2 screen);

bool OverUi();            // the pointer
bool OverUi(int finger);  // false for a finger that doesn't touch

}  // namespace engine
