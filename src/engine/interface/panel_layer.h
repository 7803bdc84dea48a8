#pragma once
#include "engine/objects/object.h"

namespace engine {

// Panels are on the layer "UI" while they are shown, and on "outui" while they are hidden. Moves an object that
// was added to a panel to the layer of its parent, with all its parts; otherwise no camera would draw them. Parts
// whose template names another layer stay there. Parts that come from a hidden panel, where they can't be tapped,
// can be tapped again. Does nothing outside of panels. `Instantiate` calls it for each copy that gets a parent.
void TakePanelLayer(SceneObject& added);

}  // namespace engine
