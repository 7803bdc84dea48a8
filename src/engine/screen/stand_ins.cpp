#include "engine/screen/stand_ins.h"

#include <algorithm>
#include <cmath>

#include "engine/physics/physics.h"
#include "engine/screen/shown_files.h"
#include "engine/show/renderer.h"

namespace engine {
namespace {

constexpr Color kGrass{0.54f, 0.75f, 0.41f, 1};

bool IsFigure(const Renderer* renderer) { return dynamic_cast<const SkinnedRenderer*>(renderer); }

// Returns the collider whose shape the renderer gets: the nearest one. If that only reports touches, a body around
// it is better, such as a player's around the ball in which arrows hit. The ground is no body.
const Collider* ShapeFor(const Renderer& renderer) {
    const Collider* nearest = renderer.object()->GetAbove<Collider>();
    for (const Collider* c = nearest; c && nearest->isTrigger; c = c->object()->GetAbove<Collider>(true))
        if (!c->isTrigger && c->Solid() && !c->object()->Get<Renderer>()) return c;
    return nearest;
}

// ---- hills

std::shared_ptr<const Hills> HillsOf(const HeightCollider& collider) {
    auto hills = std::make_shared<Hills>();
    hills->columns = collider.columns;
    hills->cell = collider.cell;
    hills->heights = collider.heights;
    hills->colors = collider.colors.empty() ? std::vector<Color>{kGrass} : collider.colors;
    const auto columns = std::size_t(collider.columns), rows = collider.heights.size() / columns;
    hills->heights.resize(rows * columns);
    hills->paint.resize(rows * columns);
    for (std::size_t row = 0; row < std::min(rows, collider.paint.size()); ++row)
        for (std::size_t column = 0; column < std::min(columns, collider.paint[row].size()); ++column) {
            const int color = collider.paint[row][column] - '0';
            if (color > 0 && color < int(hills->colors.size()))
                hills->paint[row * columns + column] = std::uint8_t(color);
        }
    return hills;
}

// A `MeshRenderer` beside the collider shows the hill, or says that something else does while it is switched off.
bool IsNeededFor(const HeightCollider& hills) {
    const auto* own = hills.object()->Get<MeshRenderer>();
    return !hills.isTrigger && hills.columns > 1 && hills.heights.size() / std::size_t(hills.columns) > 1 &&
           (!own || (!own->mesh && own->visible && own->ActiveAndEnabled()));
}

// ---- blocks

// Figures of the same layer and tag have similar colours. Scenery has paler ones, which also depend on its names,
// so that houses and trees differ. When the material has a colour, the page puts it on a white block.
Color ColorOf(const Collider& collider, const Renderer* renderer) {
    constexpr Color kWhite{1, 1, 1, 1};
    const Material* material = renderer && !renderer->materials.empty() ? renderer->materials[0].get() : nullptr;
    if (material && material->Has("_Color") && material->color() != kWhite) return kWhite;
    if (!collider.Solid()) return kGrass;
    const SceneObject& object = *collider.object();
    const auto share = [](std::size_t number) { return float(std::fmod(double(number % 997) * 0.618034, 1)); };
    const std::hash<std::string> hash;
    const std::size_t kind = hash(object.name.substr(0, object.name.find(kCopySuffix)));
    const bool isFigure = IsFigure(renderer);
    const float light = 0.5f + share(kind / 997) * 0.2f, depth = isFigure ? 0.28f : 0.13f;
    const float hue =
        share(std::size_t(object.layer) * 7 + hash(object.tag)) + share(kind) * (isFigure ? 0.2f : 1.0f);
    const auto wave = [&](float shift) { return light + depth * std::cos(2 * kPi * (hue + shift)); };
    return {wave(0), wave(1.0f / 3), wave(2.0f / 3), 1};
}

void AddTriangle(Mesh& mesh, const Vec3& a, const Vec3& b, const Vec3& c, const Color& color) {
    for (const Vec3& corner : {a, b, c}) {
        mesh.triangles.push_back(int(mesh.vertices.size()));
        mesh.vertices.push_back(corner);
        mesh.normals.push_back(Normalized(Cross(b - a, c - a) * 1e4f));
        mesh.colors.push_back(color);
    }
}

// Shows where a figure looks.
void AddNose(Mesh& mesh, const Extent& body, const Color& color) {
    const Vec3 low(body.low), high(body.high), size = high - low;
    const float width = std::min(size.x, size.y) * 0.15f;
    const Vec3 face((low.x + high.x) / 2, low.y + size.y * 0.75f, high.z - width);
    const Vec3 tip = face + Vec3(0, 0, width * 3);
    const Vec3 corners[] = {face + Vec3(-width, -width, 0), face + Vec3(width, -width, 0),
                            face + Vec3(width, width, 0), face + Vec3(-width, width, 0)};
    for (int i = 0; i < 4; ++i) AddTriangle(mesh, corners[i], corners[(i + 1) % 4], tip, color);
}

std::shared_ptr<const Mesh> BlockOf(const Collider& collider, const Renderer* renderer) {
    constexpr double kWidest = 500;
    auto mesh = std::make_shared<Mesh>();
    const Color color = ColorOf(collider, renderer);
    collider.EachTriangle({glm::dvec3(-kWidest), glm::dvec3(kWidest)}, [&](const Triangle& triangle) {
        AddTriangle(*mesh, Vec3(triangle[0]), Vec3(triangle[1]), Vec3(triangle[2]), color);
    });
    if (IsFigure(renderer)) AddNose(*mesh, collider.LocalExtent(), color);
    return mesh;
}

}  // namespace

bool StandIn::IsNeeded(const Collider& collider) {
    if (const auto* hills = dynamic_cast<const HeightCollider*>(&collider)) return IsNeededFor(*hills);
    if (unexamined_-- == 0) Examine(collider);
    bool isNeeded = isScenery_;
    for (const auto& renderer : plain_) {
        if (renderer && renderer->mesh) return false;
        isNeeded = isNeeded || (renderer && renderer->visible && renderer->ActiveAndEnabled());
    }
    return isNeeded;
}

void StandIn::Examine(const Collider& collider) {
    constexpr int kFewest = 30;  // the model may arrive later, or get a mesh
    const SceneObject& object = *collider.object();
    unexamined_ = kFewest + std::abs(object.InstanceId() % kFewest);  // not all colliders in the same frame
    plain_.clear();
    const auto below = object.AllBelow<Renderer>(SceneObject::Which::All);
    for (const auto& renderer : below)
        if ((dynamic_cast<MeshRenderer*>(renderer.Get()) || dynamic_cast<SkinnedRenderer*>(renderer.Get())) &&
            ShapeFor(*renderer) == &collider)
            plain_.push_back(renderer);
    isScenery_ = below.empty() && !collider.isTrigger && !object.GetAbove<Renderer>() &&
                 std::ranges::all_of(object.Components(), [](const auto& component) {
                     return dynamic_cast<Collider*>(component.Get());
                 });
}

std::string StandIn::LabelOf(const Collider& collider) const {
    const std::string& name = collider.object()->name;
    return plain_.empty() || !collider.Solid() ? "" : name.substr(0, name.find(kCopySuffix));
}

const Renderer* StandIn::PlainRenderer() const { return plain_.empty() ? nullptr : plain_[0].Get(); }

const std::string& StandIn::FileOf(const Collider& collider) {
    if (shape_) return file_;
    const auto* hills = dynamic_cast<const HeightCollider*>(&collider);
    const auto keep = [&](const auto& shape) { shape_ = shape, file_ = ShownFiles::NameOf(shape); };
    hills ? keep(HillsOf(*hills)) : keep(BlockOf(collider, PlainRenderer()));
    return file_;
}

}  // namespace engine
