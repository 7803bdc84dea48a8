#pragma once
#include "engine/objects/object.h"

namespace engine {

// For pools, when an object is returned: its next use begins like the first one, with `OnBegin` of all components
// on the object and below it.
void BeginAgain(SceneObject& returned);

}  // namespace engine
