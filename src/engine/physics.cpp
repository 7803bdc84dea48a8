/*
 * Casts rays against the active colliders and returns what they hit, nearest first. Colliders
 * enter a shared list in OnActivate and leave it in OnDeactivate. RaycastAll walks that list,
 * carries the world ray into each collider's space with ToLocal and asks the shape's Enter for t;
 * Raycast keeps the first of the sorted hits. RaycastAll gives the ray unit length in world space
 * and no later step normalizes it again, so every shape's t is a distance in world units.
 */
#include "engine/physics.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

using DVec3 = glm::dvec3;

std::vector<Ref<Collider>>& ActiveOnes() {
    // Allocated once and not freed, so colliders that deactivate while the program exits still
    // find the list.
    static auto& active = *new std::vector<Ref<Collider>>;
    return active;
}

// Undoes the transforms from the root down, hence the recursion before the node's own step. Under
// a scale of 2, a start 10 away becomes 5 away and the direction 0.5 long, so t is still 10.
void ToLocal(const Node& node, LocalRay& ray) {
    if (node.Parent()) ToLocal(*node.Parent(), ray);
    glm::dquat back = glm::conjugate(glm::normalize(glm::dquat(node.localRotation())));
    ray.origin = back * (ray.origin - DVec3(node.localPosition()));
    ray.direction = back * ray.direction;
    DVec3 scale(node.localScale());
    for (int i = 0; i < 3; ++i) {
        // A flattened axis is left unscaled, as dividing by 0 would spoil the ray.
        if (scale[i] == 0) scale[i] = 1;
        ray.origin[i] /= scale[i];
        ray.direction[i] /= scale[i];
    }
}

// The nearer crossing of a ball; none when it is missed, behind, or the start lies inside.
std::optional<double> EnterBall(const LocalRay& ray, DVec3 center, double radius) {
    DVec3 from = ray.origin - center;
    double a = glm::dot(ray.direction, ray.direction), b = glm::dot(from, ray.direction);
    double c = glm::dot(from, from) - radius * radius;
    double root = b * b - a * c;
    // Solves a*t*t + 2*b*t + c = 0. A start 5 before the center of a ball of radius 1 gives a = 1,
    // b = -5, c = 24, root = 1 and t = 4. A zero direction has b = 0 and leaves here, before the
    // division by a.
    if (c <= 0 || b >= 0 || root < 0) return std::nullopt;
    return (-b - std::sqrt(root)) / a;
}

}  // namespace

void Collider::OnActivate() { ActiveOnes().push_back(this); }
void Collider::OnDeactivate() { std::erase(ActiveOnes(), Ref<Collider>(this)); }

std::optional<double> GroundCollider::Enter(const LocalRay& ray) const {
    auto above = [&](double t) {
        DVec3 p = ray.origin + t * ray.direction;
        return p.y - (height ? height(p.x, p.z) : 0);
    };
    auto inside = [&](double t) {
        DVec3 p = ray.origin + t * ray.direction;
        return (size.x <= 0 || std::abs(p.x) * 2 <= double(size.x)) &&
               (size.y <= 0 || std::abs(p.z) * 2 <= double(size.y));
    };
    double start = above(0);
    if (start <= 0) return std::nullopt;
    // Straight down, the height under the ray stays the same, so one division is exact even over
    // hills.
    bool straightDown = ray.direction.x == 0 && ray.direction.z == 0;
    if (!height || straightDown) {
        if (ray.direction.y >= 0) return std::nullopt;
        double t = -start / ray.direction.y;
        return inside(t) ? std::optional(t) : std::nullopt;
    }
    // Over hills: small steps until the ray is below the ground, then ever smaller ones.
    constexpr double kStep = 0.25, kFar = 2000;
    double speed = glm::length(ray.direction);
    for (double t = kStep / speed; t * speed < kFar; t += kStep / speed) {
        if (above(t) > 0) continue;
        // The ray is above the ground at `low` and not above it at `high`; each halving keeps this
        // true.
        double low = t - kStep / speed, high = t;
        for (int i = 0; i < 40; ++i) (above((low + high) / 2) > 0 ? low : high) = (low + high) / 2;
        return inside(high) ? std::optional(high) : std::nullopt;
    }
    return std::nullopt;
}

std::optional<double> BoxCollider::Enter(const LocalRay& ray) const {
    // Intersects the spans of t in which the ray is between each pair of opposite faces. Faces at
    // 4 and 6 on one axis and 3 and 5 on another leave 4 to 5, so it enters at 4.
    double enter = -std::numeric_limits<double>::infinity(), leave = -enter;
    for (int i = 0; i < 3; ++i) {
        double half = std::abs(double(size[i])) / 2, from = ray.origin[i] - double(center[i]),
               way = ray.direction[i];
        // Parallel to these faces: the ray is between them for its whole length or not at all, and
        // dividing would give infinity or NaN.
        if (way == 0) {
            if (std::abs(from) > half) return std::nullopt;
            continue;
        }
        double a = (-half - from) / way, b = (half - from) / way;
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    if (enter <= 0 || enter > leave) return std::nullopt;
    return enter;
}

std::optional<double> SphereCollider::Enter(const LocalRay& ray) const {
    return EnterBall(ray, DVec3(center), double(radius));
}

std::optional<double> CapsuleCollider::Enter(const LocalRay& ray) const {
    // From the middle to the center of either round end: height 2 and radius 0.5 give 0.5. A
    // capsule lower than its width becomes a ball.
    double r = double(radius), half = std::max(0.0, double(height) / 2 - r);
    DVec3 middle(center), from = ray.origin - middle;
    double axis = std::clamp(from.y, -half, half);
    if (glm::length(from - DVec3(0, axis, 0)) <= r) return std::nullopt;  // starts inside
    std::optional<double> nearest;
    auto take = [&](std::optional<double> t) {
        if (t && (!nearest || *t < *nearest)) nearest = t;
    };
    take(EnterBall(ray, middle + DVec3(0, half, 0), r));
    take(EnterBall(ray, middle - DVec3(0, half, 0), r));
    // The side is a circle in x and z. A vertical ray has a = 0 and can enter only through the
    // round ends.
    double a = ray.direction.x * ray.direction.x + ray.direction.z * ray.direction.z;
    double b = from.x * ray.direction.x + from.z * ray.direction.z;
    double root = b * b - a * (from.x * from.x + from.z * from.z - r * r);
    if (a > 0 && root >= 0) {
        double t = (-b - std::sqrt(root)) / a;
        // The circle stands for an endless cylinder, so a crossing beyond `half` is left to the
        // round ends.
        if (t > 0 && std::abs(from.y + t * ray.direction.y) <= half) take(t);
    }
    return nearest;
}

std::vector<RayHit> Physics::RaycastAll(Vec3 origin, Vec3 direction, float length, std::uint32_t layers,
                                        bool triggers) {
    std::vector<RayHit> hits;
    DVec3 way(direction);
    double size = glm::length(way);
    if (size == 0) return hits;
    way /= size;
    // A `height` function called from Enter must not activate or deactivate colliders, since that
    // changes the list during this loop.
    for (auto& ref : ActiveOnes()) {
        Collider* collider = ref.Get();
        if (!collider || (collider->isTrigger && !triggers)) continue;
        SceneObject* object = collider->object();
        if (!(layers >> object->layer & 1) || object->Leaving()) continue;
        LocalRay ray{DVec3(origin), way};
        ToLocal(*object->node(), ray);
        auto t = collider->Enter(ray);
        if (t && *t <= double(length)) hits.push_back({Vec3(DVec3(origin) + *t * way), *t, ref, object});
    }
    // Stable, so at equal distances the collider activated first comes first, and Raycast returns
    // that one.
    std::stable_sort(hits.begin(), hits.end(), [](auto& a, auto& b) { return a.distance < b.distance; });
    return hits;
}

std::optional<RayHit> Physics::Raycast(Vec3 origin, Vec3 direction, float length, std::uint32_t layers,
                                       bool triggers) {
    auto hits = RaycastAll(origin, direction, length, layers, triggers);
    if (hits.empty()) return std::nullopt;
    return hits.front();
}

}  // namespace engine
