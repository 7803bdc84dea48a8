#pragma once
#include "engine/objects/object.h"

// For pools: each use of an object begins with new components and parts, as if it were a new copy of its model.
namespace engine {

// When an object is returned: destroys its components and everything below it, and makes it inactive. All Refs to
// these and to its node become null; only those to the object itself stay.
void Strip(SceneObject& returned);
// Before the next use: puts a copy of the model back at the model's place, with its size. If the copy was stripped,
// it also gets new components and parts. It stays inactive.
void Renew(SceneObject& copy, const SceneObject& model);

}  // namespace engine
