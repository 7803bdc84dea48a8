#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

#include "engine/objects/object.h"

// Helpers for scripts: create objects from templates, and convert texts.
struct VRN_sgUtils {
    using SceneObjectCallback = std::function<void(engine::SceneObject*)>;

    static engine::SceneObject* GetInstance(const std::string& name);  // throws when the template is missing
    // `name` is the template's path below "Prefabs/".
    static std::shared_ptr<engine::Template> LoadTemplate(const std::string& name);
    static void CreateTemplateAndAttachParent(engine::Node* parent, const std::string& path);
    static engine::SceneObject* GetOrCreate(const std::string& goName, const SceneObjectCallback& callback = {});

    // Drops zero bytes before and after the text.
    static std::string BytesToString(std::span<const std::uint8_t> bytes);
    // Reads three numbers, with or without parentheses: "(1.5,2,3)". Any other text gives a zero vector.
    static engine::Vec3 StringToVector3(std::span<const std::uint8_t> coordinate);
    static bool RandomMatch(int proba);  // true with a probability of 1 in `proba`

    static void Describe(engine::Class<VRN_sgUtils>& c);
};
