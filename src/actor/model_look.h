#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/ref.h"

namespace engine {
class AudioSource;
class Material;
struct Mesh;
class Node;
class SceneObject;
class SkinnedRenderer;
}  // namespace engine

// Remembers how a pooled model looks and sounds when new. While actors use it, clothes, hits, buffs and scripts
// change its meshes, materials, sounds, clip speeds, tags, layers and sizes, and hide parts. `Restore` undoes all
// of that for the next actor.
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
        std::vector<std::shared_ptr<engine::Material>> materials, cheap;  // cheap: for low quality
    };
    struct Sound {
        engine::Ref<engine::AudioSource> source;
        float volume;
        bool loop;
    };
    std::vector<Part> parts_;  // the first is the model itself
    std::vector<Sound> sounds_;
    std::vector<Skin> skins_;
};
