#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/objects/object.h"
#include "engine/objects/scene.h"

// Object graphs as text (JSON). An object has `name`, `tag`, `layer` (name or number), `active`, `pos`, `rot`
// (Euler degrees), `scale`, `rect` (makes it an interface object), `components` and `children`; all are optional.
// `"template": "path"` starts from a copy of that template; the other keys change it, and components and children
// of the same class or name are changed in place.
//
// A component: {"class": "Door", "enabled": true, "fields": {"speed": 2.5, "handle": {"node": "Arm/Hand"}}}.
// A reference is {"node": "A/B"} from the file's root ("" is the root itself), with `"class"` when a component is
// meant, or {"asset": "path", "kind": "sprite"}. A curve is a list of keys [time, value, in, out],
// a shader its name.
//
// An unknown class or field is an error line that names file and object; the rest loads.
namespace engine {

// None (and an error line) when the text is no JSON at all.
std::shared_ptr<Template> ReadTemplate(std::string_view text, std::string_view name, const std::string& file);

// A scene is an object of which only the `children` count: they are the scene's roots.
SceneBuilder ReadScene(std::string_view text, const std::string& file);
// By its bare name, from open packages and the built-in files; empty, with an error line, when there is none.
SceneBuilder FindSceneFile(const std::string& name);

}  // namespace engine
