#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "check_content/content_check.h"
#include "engine/services/assets.h"
#include "engine/services/json.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "engine/show/figure_motions.h"
#include "engine/show/mesh.h"
#include "engine/show/model_file.h"
#include "engine/show/renderer.h"
#include "lua/script_fn.h"

namespace {

namespace fs = std::filesystem;
using engine::AssetKind;
using engine::Format;
using engine::ToLower;

// What phones can draw. Many figures may be in sight, but only a few pieces of scenery.
constexpr std::size_t kMostOfFigure = 5000, kMostOfScenery = 20000;  // triangles
constexpr int kWidestPicture = 1024;                                 // pixels

// Files of these types lose their extension in a package.
bool LosesItsExtension(const fs::path& file) {
    const std::string extension = ToLower(file.extension().string());
    return engine::Assets::IsMedia(file) || extension == ".xml" || extension == ".json" || extension == ".text" ||
           extension == ".bytes";
}

std::string PathOf(const std::string& file) { return fs::path(file).replace_extension().generic_string(); }

// Proposes the size with which a model becomes `factor` times as large.
std::string OtherScale(const engine::FigureMotions& model, float factor) {
    const float scale = model.File().scale * factor;
    const float digits = std::pow(10.0f, 1 - std::floor(std::log10(scale)));  // two of them are enough
    return Format("Write \"scale\": {0} beside its \"file\"", std::round(scale * digits) / digits);
}

// Compares a figure with the height of its name and its health bar, which float at the node "E_top". Both may
// cover antlers or a hat.
std::string WrongHeight(const engine::SceneObject& figure) {
    constexpr auto kAll = engine::SceneObject::Which::All;
    const engine::Node* top = figure.node()->Child("E_top");
    if (!top || !figure.GetBelow<engine::ClipPlayer>(kAll)) return "";
    std::vector<float> heights;
    const engine::FigureMotions* model = nullptr;  // of an artist's file
    for (const auto& body : figure.AllBelow<engine::SkinnedRenderer>(kAll)) {
        if (!body->mesh) continue;
        if (body->mesh->motions) model = body->mesh->motions.get();
        const engine::Node& root = body->rootBone ? *body->rootBone : *body->node();
        for (const engine::Vec3& vertex : body->mesh->vertices) heights.push_back(root.ToWorld(vertex).y);
    }
    if (heights.empty()) return "";
    const auto [lowest, highest] = std::ranges::minmax(heights);
    const float name = top->position().y;
    const float most = model ? 1.2f : 1.5f;  // an artist's figure can easily get another size
    if (lowest > -0.2f * name && highest > 0.6f * name && highest < most * name) return "";
    const auto metres = [](float height) { return std::round(height * 100) / 100 + 0.0f; };  // never "-0"
    const bool stands = std::abs(lowest) < 0.1f * highest;
    return Format("it reaches from {0} to {1} m, but its name is at {2} m. {3}, or move E_top", metres(lowest),
                  metres(highest), metres(name),
                  model && stands ? OtherScale(*model, name / highest) : "Correct the size or place of the model");
}

// Returns the templates of all weapons, without their extension.
std::set<std::string> Weapons() {
    std::set<std::string> paths;
    auto models = ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_model");
    for (const auto& [id, row] : ScriptGlobals().GetOr<std::map<int, LuaTable>>("t_equip"))
        if (const LuaTable model = models[row.GetOr<int>("vmesh1")]; model && row.GetOr<int>("pos") == 0)
            paths.insert(model.GetOr<std::string>("skl"));
    return paths;
}

// Kits often have weapons in the size of their own figures.
std::string TooLong(const engine::SceneObject& weapon) {
    constexpr float kLongest = 3, kUsual = 1.1f;  // metres; spears are long, too
    for (const auto& body : weapon.AllBelow<engine::Renderer>(engine::SceneObject::Which::All)) {
        if (!body->mesh || !body->mesh->motions || body->mesh->vertices.empty()) continue;
        engine::Vec3 low = body->node()->ToWorld(body->mesh->vertices[0]), high = low;
        for (const engine::Vec3& vertex : body->mesh->vertices) {
            const engine::Vec3 at = body->node()->ToWorld(vertex);
            low = glm::min(low, at), high = glm::max(high, at);
        }
        const engine::Vec3 size = high - low;
        const float length = std::max({size.x, size.y, size.z});
        if (length > kLongest)
            return Format("the weapon is {0} m long. {1}", std::round(length * 10) / 10,
                          OtherScale(*body->mesh->motions, kUsual / length));
    }
    return "";
}

std::string TooHeavy(const engine::Mesh& mesh) {
    const std::size_t triangles = mesh.triangles.size() / 3;
    const std::size_t most = mesh.parts.size() > 1 ? kMostOfFigure : kMostOfScenery;
    if (triangles <= most) return "";
    return Format(
        "{0} triangles are too many for phones. Use at most {1}, or 1000 for figures that come in crowds",
        triangles, most);
}

std::string TooLarge(const engine::Texture& picture) {
    if (std::max(picture.width, picture.height) <= kWidestPicture) return "";
    return Format("{0} x {1} pixels are too many for phones. Make it {2} x {2} or smaller", picture.width,
                  picture.height, kWidestPicture);
}

}  // namespace

void ContentCheck::Models() {
    const std::set<std::string> weapons = Weapons();
    std::map<std::string, std::string> names;  // the files whose extension doesn't count, by their path without it
    std::map<std::string, std::string> heavy;  // models with too many triangles, and what to say about them
    std::set<std::string> taken;               // models from which assets take what players see, maybe only a part
    std::string objects;  // the text of all scenes and templates, which may show a whole model
    for (const auto& entry : fs::recursive_directory_iterator(folder_)) {
        if (!entry.is_regular_file()) continue;
        const std::string file = entry.path().lexically_relative(folder_).generic_string();
        const auto tell = [&](const std::string& mistake) {
            if (!mistake.empty()) mistakes_.push_back(file + ": " + mistake);
        };
        if (LosesItsExtension(file)) {
            const auto [other, isNew] = names.emplace(ToLower(fs::path(file).replace_extension().string()), file);
            if (!isNew)
                tell(Format(
                    "players would get only one of this file and {0}, because extensions don't count. Rename one",
                    other->second));
        }
        const auto read = [&](AssetKind kind) {
            const auto bytes = engine::ReadFileBytes(entry.path());
            return bytes ? engine::Assets::Read(kind, file, *bytes, entry.path()) : nullptr;  // logs mistakes
        };
        const std::string extension = ToLower(entry.path().extension().string());
        if (extension == engine::ExtensionOf(AssetKind::Texture))
            if (const auto texture = std::dynamic_pointer_cast<engine::Texture>(read(AssetKind::Texture)))
                tell(TooLarge(*texture));
        if (extension == engine::ExtensionOf(AssetKind::Template))
            if (const auto figure = std::dynamic_pointer_cast<engine::Template>(read(AssetKind::Template)))
                tell(weapons.contains(PathOf(file)) ? TooLong(*figure->Root()) : WrongHeight(*figure->Root()));
        if (extension == engine::ExtensionOf(AssetKind::Template) ||
            extension == engine::ExtensionOf(AssetKind::Scene))
            objects += ToLower(engine::ReadFile(entry.path()).value_or(""));
        if (extension == engine::ExtensionOf(AssetKind::Mesh))
            if (const auto mesh = engine::Assets::Builtin<engine::Mesh>(PathOf(file)); mesh && mesh->motions) {
                tell(TooHeavy(*mesh));
                taken.insert(ToLower(engine::Json::Parse(engine::ReadFile(entry.path()).value()).Get("file", "")));
            }
        if (extension != engine::ExtensionOf(AssetKind::Model) || !read(AssetKind::Model)) continue;
        const auto mesh = engine::Assets::FindModel(PathOf(file));
        if (!mesh) continue;
        if (const std::string mistake = TooHeavy(*mesh); !mistake.empty()) heavy[file] = mistake;
        for (const auto& surface : mesh->surfaces)
            if (surface.picture) tell(TooLarge(*surface.picture));
    }
    for (const auto& [file, mistake] : heavy)
        if (const std::string path = ToLower(PathOf(file));
            !taken.contains(path) || objects.find(Format("\"{0}\"", path)) != objects.npos)
            mistakes_.push_back(file + ": " + mistake);
}
