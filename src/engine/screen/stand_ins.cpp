#include "engine/screen/stand_ins.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/show/renderer.h"

namespace engine {

bool StandIn::IsNeeded(const Collider& collider) {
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
            renderer->object()->GetAbove<Collider>() == &collider)
            plain_.push_back(renderer);
    isScenery_ = below.empty() && !collider.isTrigger && !object.GetAbove<Renderer>() &&
                 std::ranges::all_of(object.Components(), [](const auto& component) {
                     return dynamic_cast<Collider*>(component.Get());
                 });
}

std::string StandIn::LabelOf(const Collider& collider) const {
    const std::string& name = collider.object()->name;
    return isScenery_ ? "" : name.substr(0, name.find(kCopySuffix));
}

const std::shared_ptr<Mesh>& StandIn::ShapeOf(const Collider& collider) {
    constexpr double kWidest = 500;
    if (shape_) return shape_;
    shape_ = std::make_shared<Mesh>();
    collider.EachTriangle({glm::dvec3(-kWidest), glm::dvec3(kWidest)}, [&](const Triangle& triangle) {
        const Vec3 a(triangle[0]), b(triangle[1]), c(triangle[2]);
        for (const Vec3& corner : {a, b, c}) {
            shape_->triangles.push_back(int(shape_->vertices.size()));
            shape_->vertices.push_back(corner);
            shape_->normals.push_back(Normalized(Cross(b - a, c - a)));
            shape_->colors.push_back({0.62f, 0.66f, 0.62f, 1});
        }
    });
    return shape_;
}

}  // namespace engine
