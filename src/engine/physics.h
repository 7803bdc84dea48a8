#pragma once
#include <cstdint>
#include <functional>
#include <limits>
#include <vector>

#include "engine/object.h"

// Shapes and rays, computed in double precision: heights of the ground must be exact.
namespace engine {

struct LocalRay {  // in the collider's own space; a point is origin + t * direction
    glm::dvec3 origin, direction;
};

class Collider : public Component {
public:
    bool isTrigger = false;  // rays pass unless they ask for triggers

    // Where the ray enters, as t above 0; none when it misses or starts inside.
    virtual std::optional<double> Enter(const LocalRay& ray) const = 0;

    void OnActivate() override;
    void OnDeactivate() override;
};

// Level ground, endless or of the given size around its node; or hills, by a height for each local (x, z).
class GroundCollider : public Collider {
public:
    Vec2 size{0};  // 0: endless
    std::function<double(double x, double z)> height;
    std::optional<double> Enter(const LocalRay& ray) const override;
};
class BoxCollider : public Collider {
public:
    Vec3 center{0};
    Vec3 size{1};
    std::optional<double> Enter(const LocalRay& ray) const override;
};
class SphereCollider : public Collider {
public:
    Vec3 center{0};
    float radius = 0.5f;
    std::optional<double> Enter(const LocalRay& ray) const override;
};
class CapsuleCollider : public Collider {  // upright
public:
    Vec3 center{0};
    float radius = 0.5f;
    float height = 2;  // with its round ends
    std::optional<double> Enter(const LocalRay& ray) const override;
};

struct RayHit {
    Vec3 point{0};
    double distance = 0;
    Ref<Collider> collider;
    Ref<SceneObject> object;
};

struct Physics {
    static constexpr float kEndless = std::numeric_limits<float>::infinity();
    // The nearest hit on an object of the masked layers.
    static std::optional<RayHit> Raycast(Vec3 origin, Vec3 direction, float length = kEndless,
                                         std::uint32_t layers = ~0u, bool triggers = false);
    static std::vector<RayHit> RaycastAll(Vec3 origin, Vec3 direction, float length = kEndless,
                                          std::uint32_t layers = ~0u, bool triggers = false);  // nearest first
    static void Step() {}  // colliders follow their nodes at once
};

}  // namespace engine
