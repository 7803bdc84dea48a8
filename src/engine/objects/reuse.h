#pragma once
#include "engine/objects/object.h"

// For pools: each use of an object begins with new components and parts, as if it were a new copy of its model.
namespace engine {

// When an object is returned: destroys its components and everything below it, and makes it inactive. All Refs to
// these and to its node become null; only those to the object itself stay.
void Strip(SceneObject& returned);
// Before the next use: copies the components and parts of the model into a stripped object, which stays inactive.
// Does nothing for an object that was never stripped.
void Renew(SceneObject& stripped, const SceneObject& model);

}  // namespace engine
