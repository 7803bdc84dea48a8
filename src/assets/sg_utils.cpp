#include "assets/sg_utils.h"

#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/services/text.h"

namespace {
// "Prefabs" is the folder of templates that belong to no other folder.
std::string PathOf(const std::string& name) { return "Prefabs/" + name; }
}  // namespace

engine::SceneObject* VRN_sgUtils::GetInstance(const std::string& name) {
    if (engine::SceneObject* made = ResLoader::Make(name)) return made;
    throw std::runtime_error("the template \"" + name + "\" is missing");
}

std::shared_ptr<engine::Template> VRN_sgUtils::LoadTemplate(const std::string& name) {
    return CoreEntry::gResLoader()->Load(PathOf(name));
}

void VRN_sgUtils::CreateTemplateAndAttachParent(engine::Node* parent, const std::string& path) {
    if (parent) engine::Attach(GetInstance(PathOf(path))->node(), parent);
}

engine::SceneObject* VRN_sgUtils::GetOrCreate(const std::string& goName, const SceneObjectCallback& callback) {
    if (engine::SceneObject* found = engine::Find(goName)) return found;
    engine::SceneObject* made = engine::NewObject(goName);
    if (callback) callback(made);
    return made;
}

std::string VRN_sgUtils::BytesToString(std::span<const std::uint8_t> bytes) {
    while (!bytes.empty() && bytes.front() == 0) bytes = bytes.subspan(1);
    while (!bytes.empty() && bytes.back() == 0) bytes = bytes.first(bytes.size() - 1);
    return CommonTools::Utf8ToString(bytes);
}

engine::Vec3 VRN_sgUtils::StringToVector3(std::span<const std::uint8_t> coordinate) {
    std::string text = BytesToString(coordinate);
    for (char& c : text)
        if (c == '(' || c == ')') c = ',';
    std::vector<float> numbers;
    for (const std::string& piece : engine::Split(text, ',')) {
        if (piece.empty()) continue;
        auto number = engine::ParseFloat(piece);
        if (!number) return engine::Vec3(0);
        numbers.push_back(*number);
    }
    return numbers.size() == 3 ? engine::Vec3(numbers[0], numbers[1], numbers[2]) : engine::Vec3(0);
}

bool VRN_sgUtils::RandomMatch(int proba) { return proba >= 1 && engine::Random::Int(0, 100000) % proba == 0; }
