#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/objects/object.h"
#include "engine/objects/scene.h"

// Reads trees of objects from JSON. An object has `name`, `tag`, `layer` (name or number), `active`, `pos`, `rot`
// (Euler degrees), `scale`, `rect` (makes it an interface object), `components` and `children`; all are optional.
// `"template": "path"` starts from a copy of that template. The other keys then change the copy: a component of
// the same class and a child of the same name are changed in place, others are added. When there are several of
// them, the first entry changes the first one, the second entry the second one.
//
// A component: {"class": "Door", "enabled": true, "fields": {"speed": 2.5, "handle": {"node": "Arm/Hand"}}}.
// {"node": "A/B"} refers to an object by its path from the root of the file ("": the template's root); with a
// `"class"` it refers to that object's component. {"asset": "path", "kind": "sprite"} refers to an asset. A curve
// is a list of keys [time, value, in tangent, out tangent], or {"keys": […], "wrap": "loop"}. A shader is given by
// its name.
//
// An unknown class or field is logged with the file and the object; the rest still loads.
namespace engine {

// Logs an error and returns null when the text isn't a JSON object.
std::shared_ptr<Template> ReadTemplate(std::string_view text, std::string_view name, const std::string& file);

// A scene file holds an object of which only the `children` count: they become the root objects of the scene.
SceneBuilder ReadScene(std::string_view text, const std::string& file);
// Finds a scene by its file name without folder and extension, in open packages, then among the built-in files.
// Logs an error and returns an empty function when there is none.
SceneBuilder FindSceneFile(const std::string& name);

}  // namespace engine
