#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

// Hides the costly parts of an effect at lower graphics qualities.
class VRN_EffectQuality : public engine::Component {
public:
    static void OnChange();  // applies the current graphics quality to all active components of this class
    void OnActivate() override { Set(); }
    void Set();

    // Set by the template: `LowObjs` are shown from the middle quality on, `MidObjs` only at the high one.
    std::vector<engine::Ref<engine::SceneObject>> LowObjs, MidObjs;

    static void Describe(engine::Class<VRN_EffectQuality>& c);
};

// Gives the renderer of its object cheaper materials at low quality.
class VRN_MaterialQuality : public engine::Component {
public:
    static void OnChange();
    void OnActivate() override;
    void ReadOriginals();  // also called when the renderer has got new materials
    void Set();

    std::vector<std::shared_ptr<engine::Material>> mats;  // the cheaper materials; if empty, nothing changes

    static void Describe(engine::Class<VRN_MaterialQuality>& c);

private:
    std::vector<std::shared_ptr<engine::Material>> originList;
    engine::Ref<engine::Renderer> theRnd;
};
