#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/objects/value.h"
#include "engine/services/assets.h"

// Materials and shaders as plain data: named values that other code sets, and that tests and the screen read.
namespace engine {

class Properties {
public:
    void Set(std::string_view name, Value value);
    const Value* Find(std::string_view name) const;
    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    Value Get(std::string_view name) const;
    // These return 0, black or null when the value is missing or has another type.
    float GetFloat(std::string_view name) const { return GetOr<float>(name); }
    int GetInt(std::string_view name) const { return GetOr<int>(name); }
    Color GetColor(std::string_view name) const { return GetOr<Color>(name); }
    Vec4 GetVector(std::string_view name) const { return GetOr<Vec4>(name); }
    std::shared_ptr<Texture> GetTexture(std::string_view name) const {
        return GetOr<std::shared_ptr<Texture>>(name);
    }
    void Remove(std::string_view name);
    const std::map<std::string, Value, std::less<>>& All() const { return values_; }
    // A number that changes with each call of `Set` and `Remove`.
    std::uint32_t changes() const { return changes_; }

private:
    template <class T>
    T GetOr(std::string_view name) const {
        const Value* value = Find(name);
        return value && Convert<T>::Match(*value) != Fit::No ? value->As<T>() : T{};
    }
    std::map<std::string, Value, std::less<>> values_;
    std::uint32_t changes_ = 0;
};

// Values that all shaders share, such as fog and lights.
Properties& GlobalProperties();

class Shader : public Shared {
public:
    std::string name;
    std::vector<std::string> properties;
    // How the screen imitates the shader: the properties that tint the mesh, make its colours brighter, make it
    // translucent, and add light.
    std::vector<std::string> tints{"_Color"};
    std::string brightness, opacity, light;
    bool additive = false;
    bool water = false;
    bool clear = false;  // its picture blends with what is behind; the pictures of other shaders have sharp holes
    // For image effects: a CSS filter, and a CSS mask of the area that it changes (empty: all). {_Name} stands for
    // a value of the material, and {_Name.x} to {_Name.w} for a part of a vector.
    std::string filter, mask;
    // Finds a shader by its name or a short form of it, in the list that is shipped with the program; null when
    // unknown.
    static std::shared_ptr<Shader> Find(std::string_view name);
};

class Material : public Asset, public Properties {
public:
    Material() = default;
    explicit Material(std::shared_ptr<Shader> s) : shader(std::move(s)) {}
    std::shared_ptr<Shader> shader;
    int renderQueue = -1;  // -1: the shader's own queue
    Color color() const { return GetColor("_Color"); }
    void SetColor(Color color) { Set("_Color", color); }
    bool HasProperty(std::string_view property) const;  // its own value or one of the shader's
    std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }
};

}  // namespace engine
