#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ref.h"

namespace engine {
class AudioSource;
class Material;
class Mesh;
class Node;
class SceneObject;
class SkinnedRenderer;
}  // namespace engine

// How a pooled model looks and sounds before an actor dresses it. Clothes, hits, buffs and scripts change meshes,
// materials, sounds and the speed of clips, the kinds of actors tags, layers and sizes, and parts are hidden: the
// next life begins without any of it.
class ModelLook {
public:
    explicit ModelLook(engine::SceneObject& model);
    void Restore() const;

private:
    struct Part {
        engine::Ref<engine::SceneObject> object;
        std::string tag;
        int layer;
        bool active;
    };
    struct Skin {
        engine::Ref<engine::SkinnedRenderer> renderer;
        std::shared_ptr<engine::Mesh> mesh;
        std::vector<engine::Ref<engine::Node>> bones;
        std::vector<std::shared_ptr<engine::Material>> materials, cheap;  // cheap: those of the low quality
    };
    struct Sound {
        engine::Ref<engine::AudioSource> source;
        float volume;
        bool loop;
    };
    std::vector<Part> parts_;  // the model itself comes first
    std::vector<Sound> sounds_;
    std::vector<Skin> skins_;
};
