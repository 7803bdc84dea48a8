#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "engine/objects/object.h"

// Templates by name and texts of the scripts.
struct VRN_sgUtils {
    using SceneObjectCallback = std::function<void(engine::SceneObject*)>;

    static engine::SceneObject* GetInstance(const std::string& name);                // the template must exist
    static std::shared_ptr<engine::Template> LoadTemplate(const std::string& name);  // below "Prefabs/"
    static void CreateTemplateAndAttachParent(engine::Node* parent, const std::string& path);
    static engine::SceneObject* GetOrCreate(const std::string& goName, const SceneObjectCallback& callback = {});

    static std::string BytesToString(std::span<const std::uint8_t> bytes);  // without the zeros around the text
    static engine::Vec3 StringToVector3(std::span<const std::uint8_t> coordinate);  // "(1.5,2,3)"; else zero
    static bool RandomMatch(int proba);                                             // one chance in `proba`

    static void Describe(engine::Class<VRN_sgUtils>& c);
};
