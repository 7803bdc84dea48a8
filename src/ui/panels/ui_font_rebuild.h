#pragma once
#include "engine/objects/object.h"

// An empty component on an object "FontRebuild" that lasts the whole run. Texts need no refresh here, because
// glyphs never move in a font's texture.
class VRN_UIFontRebuild : public engine::Component {
public:
    static void Init() {
        engine::SceneObject* object = engine::NewObject("FontRebuild");
        engine::Persist(object);
        object->Add<VRN_UIFontRebuild>();
    }
};
