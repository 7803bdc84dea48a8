#pragma once
#include <vector>

#include "engine/objects/object.h"

// What of the interface lies under a point of the screen.
namespace engine {

class Camera;
class Raycaster;

// Topmost first. A canvas takes part when it carries an enabled raycaster.
std::vector<Ref<SceneObject>> HitsAt(Vec2 screen);

struct PointerHit {
    SceneObject* object = nullptr;
    Camera* camera = nullptr;  // of its canvas; may be missing
    Raycaster* raycaster = nullptr;
};
PointerHit TopHitAt(Vec2 screen);  // without an object when there is nothing

bool OverUi();            // the pointer
bool OverUi(int finger);  // false for a finger that doesn't touch

}  // namespace engine
