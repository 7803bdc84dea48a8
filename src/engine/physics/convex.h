#pragma once
#include <glm/vec3.hpp>

namespace engine {

// A convex shape, described by its farthest point in any direction.
struct Convex {
    virtual glm::dvec3 Farthest(const glm::dvec3& direction) const = 0;

protected:
    ~Convex() = default;
};

bool Overlap(const Convex& a, const Convex& b);  // true also when they only touch
// Returns the shortest vector from b to a; zero when they overlap.
glm::dvec3 Gap(const Convex& a, const Convex& b);

}  // namespace engine
