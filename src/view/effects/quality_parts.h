#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

// Hides the costly parts of an effect on weak phones.
class VRN_EffectQuality : public engine::Component {
public:
    static void OnChange();  // all of them follow the quality of the picture
    void OnActivate() override { Set(); }
    void Set();

    // Authored by the template: shown from the middle and from the high quality on.
    std::vector<engine::Ref<engine::SceneObject>> LowObjs, MidObjs;

    static void Describe(engine::Class<VRN_EffectQuality>& c);
};

// Gives the renderer of its object cheaper materials at low quality.
class VRN_MaterialQuality : public engine::Component {
public:
    static void OnChange();
    void OnWake() override;  // again when the renderer has got other materials
    void OnActivate() override { Set(); }
    void Set();
    const std::vector<std::shared_ptr<engine::Material>>& Fine() const { return originList; }

    std::vector<std::shared_ptr<engine::Material>> mats;  // the cheap ones; without any it changes nothing

    static void Describe(engine::Class<VRN_MaterialQuality>& c);

private:
    std::vector<std::shared_ptr<engine::Material>> originList;
    engine::Ref<engine::Renderer> theRnd;
};
