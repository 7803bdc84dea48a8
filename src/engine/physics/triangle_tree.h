#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <glm/vec3.hpp>
#include <optional>
#include <vector>

// Triangles in double precision, and a tree that finds them by ray or area.
namespace engine {

struct LocalRay {  // a point is origin + t * direction
    glm::dvec3 origin, direction;
};

struct Extent {
    static constexpr double kEndless = 1e30;  // unlike infinity, it gives 0 when multiplied by 0
    glm::dvec3 low{kEndless}, high{-kEndless};

    void Add(const glm::dvec3& point);
    bool Meets(const Extent& other) const {  // `&` avoids branches, which would often be mispredicted
        return (low.x <= other.high.x) & (high.x >= other.low.x) & (low.z <= other.high.z) &
               (high.z >= other.low.z) & (low.y <= other.high.y) & (high.y >= other.low.y);
    }
    bool IsHit(const LocalRay& ray, double far) const;  // true when the ray meets it with t from 0 to `far`
};

using Triangle = std::array<glm::dvec3, 3>;

// Returns where the ray enters through the triangle's front, as t above 0; empty when it doesn't.
std::optional<double> EnterTriangle(const LocalRay& ray, const Triangle& triangle);

// Grows where rays and areas meet it: an artist's model has thousands of triangles, and few of them ever matter.
class TriangleTree {
public:
    explicit TriangleTree(std::vector<Triangle> triangles);
    std::optional<double> Enter(const LocalRay& ray) const;  // t of the nearest hit
    void Each(const Extent& area, const std::function<void(const Triangle&)>& fn) const;
    Extent Whole() const { return branches_.empty() ? Extent() : branches_[0].extent; }

private:
    struct Branch {
        Extent extent;
        std::uint32_t first, count;  // its triangles; count 0: `first` is the first of two child branches
    };
    void AddBranch(std::uint32_t first, std::uint32_t count) const;
    Branch Open(std::uint32_t index) const;  // the first call divides a large branch
    mutable std::vector<Triangle> triangles_;
    mutable std::vector<Branch> branches_;
};

}  // namespace engine
