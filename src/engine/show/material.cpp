#include "engine/show/material.h"

#include <algorithm>

#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/json.h"

namespace engine {
namespace {

struct Shading : Single<Shading> {
    Properties global;
    std::map<std::string, std::shared_ptr<Shader>, std::less<>> byName;

    void Init() {
        auto list = Assets::Builtin<TextAsset>("Shaders/shaders.json");
        if (!list) return;
        Guard("Shaders/shaders.json", [&] {
            Json shaders = Json::Parse(list->Text());
            for (auto& entry : shaders.Items()) {
                auto shader = std::make_shared<Shader>();
                shader->name = entry.At("name").As<std::string>();
                shader->properties = entry.Get("properties", std::vector<std::string>{});
                shader->tints = entry.Get("tints", shader->tints);
                shader->brightness = entry.Get("brightness", "");
                shader->opacity = entry.Get("opacity", "");
                shader->light = entry.Get("light", "");
                shader->additive = entry.Get("additive", false);
                shader->clear = entry.Get("clear", false);
                shader->water = entry.Get("water", false);
                shader->filter = entry.Get("filter", "");
                shader->mask = entry.Get("mask", "");
                byName[shader->name] = shader;
                for (auto& alias : entry.Get("aliases", std::vector<std::string>{})) byName[alias] = shader;
            }
        });
    }
};

}  // namespace

void Properties::Set(std::string_view name, Value value) {
    values_.insert_or_assign(std::string(name), std::move(value));
    ++changes_;
}
const Value* Properties::Find(std::string_view name) const {
    auto found = values_.find(name);
    return found == values_.end() ? nullptr : &found->second;
}
Value Properties::Get(std::string_view name) const {
    const Value* value = Find(name);
    return value ? *value : Value();
}
void Properties::Remove(std::string_view name) {
    if (auto found = values_.find(name); found != values_.end()) values_.erase(found);
    ++changes_;
}

Properties& GlobalProperties() { return Shading::Instance()->global; }

std::shared_ptr<Shader> Shader::Find(std::string_view name) {
    auto& byName = Shading::Instance()->byName;
    auto found = byName.find(name);
    return found == byName.end() ? nullptr : found->second;
}

bool Material::HasProperty(std::string_view property) const {
    return Has(property) || (shader && std::find(shader->properties.begin(), shader->properties.end(), property) !=
                                           shader->properties.end());
}

}  // namespace engine
