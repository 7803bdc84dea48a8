#include "engine/physics/triangle_tree.h"

#include <algorithm>

#include "engine/services/log.h"
#include "engine/show/mesh.h"

namespace engine {

using DVec3 = glm::dvec3;

void Extent::Add(const DVec3& point) {
    low = glm::min(low, point);
    high = glm::max(high, point);
}

bool Extent::IsHit(const LocalRay& ray, double far) const {
    double enter = 0, leave = far;
    for (int i = 0; i < 3; ++i) {
        if (ray.direction[i] == 0) {
            if (ray.origin[i] < low[i] || ray.origin[i] > high[i]) return false;
            continue;
        }
        double a = (low[i] - ray.origin[i]) / ray.direction[i], b = (high[i] - ray.origin[i]) / ray.direction[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave;
}

std::optional<double> EnterTriangle(const LocalRay& ray, const Triangle& triangle) {
    // Rays along an edge that two triangles share must not slip through between them.
    constexpr double kEdge = 1e-12;
    DVec3 ab = triangle[1] - triangle[0], ac = triangle[2] - triangle[0];
    DVec3 p = glm::cross(ray.direction, ac);
    double facing = glm::dot(ab, p);
    if (facing <= 0) return std::nullopt;
    DVec3 from = ray.origin - triangle[0];
    double u = glm::dot(from, p);
    if (u < -kEdge * facing || u > facing * (1 + kEdge)) return std::nullopt;
    DVec3 q = glm::cross(from, ab);
    double v = glm::dot(ray.direction, q);
    if (v < -kEdge * facing || u + v > facing * (1 + kEdge)) return std::nullopt;
    double t = glm::dot(ac, q) / facing;
    return t > 0 ? std::optional(t) : std::nullopt;
}

TriangleTree::TriangleTree(std::vector<Triangle> triangles) : triangles_(std::move(triangles)) {
    if (!triangles_.empty()) AddBranch(0, std::uint32_t(triangles_.size()));
}

void TriangleTree::AddBranch(std::uint32_t first, std::uint32_t count) const {
    Extent extent;
    for (std::uint32_t i = first; i < first + count; ++i)
        for (const DVec3& corner : triangles_[i]) extent.Add(corner);
    branches_.push_back({extent, first, count});
}

TriangleTree::Branch TriangleTree::Open(std::uint32_t index) const {
    const auto [extent, first, count] = branches_[index];
    if (count <= 4) return branches_[index];
    DVec3 size = extent.high - extent.low;
    int axis = size.x >= size.y && size.x >= size.z ? 0 : size.z >= size.y ? 2 : 1;
    auto begin = triangles_.begin() + first;
    std::nth_element(begin, begin + count / 2, begin + count, [axis](const Triangle& a, const Triangle& b) {
        return a[0][axis] + a[1][axis] + a[2][axis] < b[0][axis] + b[1][axis] + b[2][axis];
    });
    branches_[index] = {extent, std::uint32_t(branches_.size()), 0};
    AddBranch(first, count / 2);
    AddBranch(first + count / 2, count - count / 2);
    return branches_[index];
}

std::optional<double> TriangleTree::Enter(const LocalRay& ray) const {
    std::optional<double> nearest;
    std::uint32_t waiting[64];  // enough: each level halves the number of triangles
    int count = 0;
    if (!branches_.empty()) waiting[count++] = 0;
    while (count > 0) {
        const std::uint32_t next = waiting[--count];
        if (!branches_[next].extent.IsHit(ray, nearest.value_or(Extent::kEndless))) continue;
        const Branch branch = Open(next);
        if (branch.count == 0) {
            waiting[count++] = branch.first;
            waiting[count++] = branch.first + 1;
            continue;
        }
        for (std::uint32_t i = branch.first; i < branch.first + branch.count; ++i)
            if (auto t = EnterTriangle(ray, triangles_[i]); t && (!nearest || *t < *nearest)) nearest = t;
    }
    return nearest;
}

void TriangleTree::Each(const Extent& area, const std::function<void(const Triangle&)>& fn) const {
    std::uint32_t waiting[64];
    int count = 0;
    if (!branches_.empty()) waiting[count++] = 0;
    while (count > 0) {
        const std::uint32_t next = waiting[--count];
        if (!branches_[next].extent.Meets(area)) continue;
        const Branch branch = Open(next);
        if (branch.count == 0) {
            waiting[count++] = branch.first;
            waiting[count++] = branch.first + 1;
            continue;
        }
        for (std::uint32_t i = branch.first; i < branch.first + branch.count; ++i) {
            Extent own;
            for (const DVec3& corner : triangles_[i]) own.Add(corner);
            if (own.Meets(area)) fn(triangles_[i]);
        }
    }
}

const TriangleTree& Mesh::Tree() const {
    if (tree_) return *tree_;
    std::vector<Triangle> all;
    all.reserve(triangles.size() / 3);
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3) {
        Triangle triangle;
        bool whole = true;
        for (std::size_t corner = 0; corner < 3; ++corner) {
            int index = triangles[i + corner];
            whole = whole && index >= 0 && std::size_t(index) < vertices.size();
            if (whole) triangle[corner] = DVec3(vertices[std::size_t(index)]);
        }
        if (whole)
            all.push_back(triangle);
        else
            LogError(Format("the mesh {0} has a triangle with a missing vertex", name));
    }
    tree_ = std::make_shared<TriangleTree>(std::move(all));
    return *tree_;
}

}  // namespace engine
