#pragma once
#include <optional>
#include <vector>

#include "engine/objects/object.h"

// Finds the elements of the interface at a point of the screen.
namespace engine {

class Camera;
class Raycaster;
enum class Key;

// Returns the elements at the point, topmost first. Only canvases with an enabled `Raycaster` count.
std::vector<Ref<SceneObject>> HitsAt(Vec2 screen);

struct PointerHit {
    SceneObject* object = nullptr;
    Camera* camera = nullptr;  // camera of the element's canvas; may be null
    Raycaster* raycaster = nullptr;
};
PointerHit TopHitAt(Vec2 screen);  // `object` is null when nothing is hit

// Returns the middle of the element that the key presses; see `Shortcut`.
std::optional<Vec2> PlaceOfShortcut(Key key);

// Returns whether `a` comes after `b` in the tree, and so is drawn over it.
bool ComesLater(const Node* a, const Node* b);

bool OverUi();            // true when `Input::Pointer` is over an element
bool OverUi(int finger);  // true when the finger is over an element; false when it isn't touching

}  // namespace engine
