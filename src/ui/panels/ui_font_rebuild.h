#pragma once
#include "engine/objects/object.h"

// Refreshes all texts when a font's glyphs have moved.
class VRN_UIFontRebuild : public engine::Component {
public:
    static void Init() {
        engine::SceneObject* object = engine::NewObject("FontRebuild");
        engine::Persist(object);
        object->Add<VRN_UIFontRebuild>();
    }
};
