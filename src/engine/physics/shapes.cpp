// The colliders' shapes, each in its own space.
#include <algorithm>
#include <cmath>

#include "engine/physics/physics.h"

namespace engine {
namespace {

using DVec3 = glm::dvec3;

// Returns where the ray enters a ball; empty when the ray misses it, points away from it or starts inside.
std::optional<double> EnterBall(const LocalRay& ray, DVec3 center, double radius) {
    DVec3 from = ray.origin - center;
    double a = glm::dot(ray.direction, ray.direction), b = glm::dot(from, ray.direction);
    double c = glm::dot(from, from) - radius * radius;
    double root = b * b - a * c;
    if (c <= 0 || b >= 0 || root < 0) return std::nullopt;
    return (-b - std::sqrt(root)) / a;
}

DVec3 OnBall(const DVec3& direction, double radius) {
    double length = glm::length(direction);
    return length > 0 ? direction * (radius / length) : DVec3(0, radius, 0);
}

}  // namespace

DVec3 Collider::Farthest(const DVec3&) const { return DVec3(0); }

// For round shapes: approximates the surface by triangles between its farthest points in many directions.
void Collider::EachTriangle(const Extent&, const TriangleSink& fn) const {
    constexpr int kAround = 12, kRings = 8;
    auto point = [&](int ring, int step) {
        double down = M_PI * ring / kRings, around = 2 * M_PI * step / kAround;
        return Farthest({std::sin(down) * std::cos(around), std::cos(down), std::sin(down) * std::sin(around)});
    };
    for (int ring = 0; ring < kRings; ++ring)
        for (int step = 0; step < kAround; ++step) {
            DVec3 a = point(ring, step), b = point(ring, step + 1), c = point(ring + 1, step),
                  d = point(ring + 1, step + 1);
            if (ring > 0) fn({a, b, c});
            if (ring + 1 < kRings) fn({b, d, c});
        }
}

// ---- ground ----------------------------------------------------------------------------------------------

std::optional<double> GroundCollider::Enter(const LocalRay& ray) const {
    if (ray.origin.y <= 0 || ray.direction.y >= 0) return std::nullopt;
    double t = -ray.origin.y / ray.direction.y;
    DVec3 p = ray.origin + t * ray.direction;
    bool inside = (size.x <= 0 || std::abs(p.x) * 2 <= double(size.x)) &&
                  (size.y <= 0 || std::abs(p.z) * 2 <= double(size.y));
    return inside ? std::optional(t) : std::nullopt;
}

Extent GroundCollider::LocalExtent() const {
    DVec3 half(size.x > 0 ? double(size.x) / 2 : Extent::kEndless, 0,
               size.y > 0 ? double(size.y) / 2 : Extent::kEndless);
    return {-half, half};
}

void GroundCollider::EachTriangle(const Extent& area, const TriangleSink& fn) const {
    Extent own = LocalExtent();
    DVec3 low = glm::max(own.low, area.low), high = glm::min(own.high, area.high);
    if (low.x >= high.x || low.z >= high.z) return;
    DVec3 a(low.x, 0, low.z), b(low.x, 0, high.z), c(high.x, 0, high.z), d(high.x, 0, low.z);
    fn({a, b, c});
    fn({a, c, d});
}

// Each cell has two triangles, which meet in the diagonal from its first corner.
std::optional<double> HeightCollider::HeightAt(double x, double z) const {
    int rows = Rows();
    double size = double(cell);
    if (columns < 2 || rows < 2 || !(size > 0)) return std::nullopt;
    double column = x / size, row = z / size;
    if (!(column >= 0 && row >= 0 && column <= columns - 1 && row <= rows - 1)) return std::nullopt;
    int i = std::min(TruncToInt(column), columns - 2), j = std::min(TruncToInt(row), rows - 2);
    double u = column - i, v = row - j;
    auto at = [&](int di, int dj) {
        return double(heights[std::size_t(j + dj) * std::size_t(columns) + std::size_t(i + di)]);
    };
    double start = at(0, 0), end = at(1, 1);
    return u >= v ? start + (at(1, 0) - start) * u + (end - at(1, 0)) * v
                  : start + (end - at(0, 1)) * u + (at(0, 1) - start) * v;
}

void HeightCollider::EachOfCell(int x, int z, const TriangleSink& fn) const {
    auto at = [&](int i, int j) {
        return DVec3(i * double(cell), double(heights[std::size_t(j) * std::size_t(columns) + std::size_t(i)]),
                     j * double(cell));
    };
    DVec3 a = at(x, z), b = at(x, z + 1), c = at(x + 1, z + 1), d = at(x + 1, z);
    fn({a, b, c});
    fn({a, c, d});
}

std::optional<double> HeightCollider::Enter(const LocalRay& ray) const {
    if (ray.direction.x == 0 && ray.direction.z == 0) {
        auto height = HeightAt(ray.origin.x, ray.origin.z);
        if (!height || ray.origin.y <= *height || ray.direction.y >= 0) return std::nullopt;
        return (*height - ray.origin.y) / ray.direction.y;
    }
    // Follow the ray from cell to cell until it hits a triangle.
    Extent own = LocalExtent();
    double size = double(cell), t = 0;
    if (own.high.x <= 0 || own.high.z <= 0) return std::nullopt;
    for (int axis : {0, 2}) {
        double from = ray.origin[axis], way = ray.direction[axis];
        if (way != 0) t = std::max(t, std::min(-from / way, (own.high[axis] - from) / way));
    }
    int last[3] = {columns - 2, 0, Rows() - 2}, at[3] = {0, 0, 0};
    for (int axis : {0, 2})
        at[axis] = std::clamp(TruncToInt((ray.origin[axis] + t * ray.direction[axis]) / size), 0, last[axis]);
    while (at[0] >= 0 && at[0] <= last[0] && at[2] >= 0 && at[2] <= last[2]) {
        std::optional<double> nearest;
        EachOfCell(at[0], at[2], [&](const Triangle& triangle) {
            if (auto hit = EnterTriangle(ray, triangle); hit && (!nearest || *hit < *nearest)) nearest = hit;
        });
        if (nearest) return nearest;
        auto leave = [&](int axis) {
            double way = ray.direction[axis];
            return way == 0 ? Extent::kEndless : ((at[axis] + (way > 0)) * size - ray.origin[axis]) / way;
        };
        int axis = leave(0) <= leave(2) ? 0 : 2;
        at[axis] += ray.direction[axis] > 0 ? 1 : -1;
    }
    return std::nullopt;
}

Extent HeightCollider::LocalExtent() const {
    if (columns < 2 || Rows() < 2 || !(cell > 0)) return {DVec3(0), DVec3(0)};
    return {DVec3(0, -Extent::kEndless, 0),
            DVec3((columns - 1) * double(cell), Extent::kEndless, (Rows() - 1) * double(cell))};
}

void HeightCollider::EachTriangle(const Extent& area, const TriangleSink& fn) const {
    if (columns < 2 || Rows() < 2 || !(cell > 0)) return;
    auto from = [&](double low) { return std::max(TruncToInt(std::floor(low / double(cell))), 0); };
    for (int z = from(area.low.z); z < Rows() - 1 && z * double(cell) <= area.high.z; ++z)
        for (int x = from(area.low.x); x < columns - 1 && x * double(cell) <= area.high.x; ++x)
            EachOfCell(x, z, fn);
}

std::optional<double> MeshCollider::Enter(const LocalRay& ray) const {
    return mesh ? mesh->Tree().Enter(ray) : std::nullopt;
}
Extent MeshCollider::LocalExtent() const {
    return mesh && !mesh->triangles.empty() ? mesh->Tree().Whole() : Extent{DVec3(0), DVec3(0)};
}
void MeshCollider::EachTriangle(const Extent& area, const TriangleSink& fn) const {
    if (mesh) mesh->Tree().Each(area, fn);
}

// ---- solid shapes ----------------------------------------------------------------------------------------

void BoxCollider::Enclose(std::shared_ptr<Mesh> mesh) {
    if (!mesh || mesh->vertices.empty()) return;
    Extent all;
    for (const Vec3& vertex : mesh->vertices) all.Add(DVec3(vertex));
    center = Vec3((all.low + all.high) / 2.0);
    size = Vec3(all.high - all.low);
}
std::optional<double> BoxCollider::Enter(const LocalRay& ray) const {
    double enter = -std::numeric_limits<double>::infinity(), leave = -enter;
    for (int i = 0; i < 3; ++i) {
        double half = std::abs(double(size[i])) / 2, from = ray.origin[i] - double(center[i]),
               way = ray.direction[i];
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
Extent BoxCollider::LocalExtent() const {
    DVec3 half = glm::abs(DVec3(size)) / 2.0;
    return {DVec3(center) - half, DVec3(center) + half};
}
DVec3 BoxCollider::Farthest(const DVec3& direction) const {
    DVec3 half = glm::abs(DVec3(size)) / 2.0, corner(center);
    for (int i = 0; i < 3; ++i) corner[i] += direction[i] < 0 ? -half[i] : half[i];
    return corner;
}
void BoxCollider::EachTriangle(const Extent&, const TriangleSink& fn) const {
    DVec3 half = glm::abs(DVec3(size)) / 2.0, middle(center);
    for (int i = 0; i < 3; ++i)
        for (double side : {1.0, -1.0}) {
            DVec3 out(0), u(0), v(0);
            out[i] = side * half[i];
            u[(i + 1) % 3] = half[(i + 1) % 3];
            v[(i + 2) % 3] = side * half[(i + 2) % 3];
            DVec3 face = middle + out, a = face - u - v, b = face + u - v, c = face + u + v, d = face - u + v;
            fn({a, b, c});
            fn({a, c, d});
        }
}

std::optional<double> SphereCollider::Enter(const LocalRay& ray) const {
    return EnterBall(ray, DVec3(center), double(radius));
}
Extent SphereCollider::LocalExtent() const {
    double r = std::abs(double(radius));
    return {DVec3(center) - r, DVec3(center) + r};
}
DVec3 SphereCollider::Farthest(const DVec3& direction) const {
    return DVec3(center) + OnBall(direction, double(radius));
}

std::optional<double> CapsuleShape::Enter(const LocalRay& ray) const {
    double r = double(radius), half = HalfAxis();
    DVec3 middle(center), from = ray.origin - middle;
    double axis = std::clamp(from.y, -half, half);
    if (glm::length(from - DVec3(0, axis, 0)) <= r) return std::nullopt;  // starts inside
    std::optional<double> nearest;
    auto take = [&](std::optional<double> t) {
        if (t && (!nearest || *t < *nearest)) nearest = t;
    };
    take(EnterBall(ray, middle + DVec3(0, half, 0), r));
    take(EnterBall(ray, middle - DVec3(0, half, 0), r));
    double a = ray.direction.x * ray.direction.x + ray.direction.z * ray.direction.z;
    double b = from.x * ray.direction.x + from.z * ray.direction.z;
    double root = b * b - a * (from.x * from.x + from.z * from.z - r * r);
    if (a > 0 && root >= 0) {
        double t = (-b - std::sqrt(root)) / a;
        if (t > 0 && std::abs(from.y + t * ray.direction.y) <= half) take(t);
    }
    return nearest;
}
Extent CapsuleShape::LocalExtent() const {
    double r = std::abs(double(radius));
    DVec3 half(r, HalfAxis() + r, r);
    return {DVec3(center) - half, DVec3(center) + half};
}
DVec3 CapsuleShape::Farthest(const DVec3& direction) const {
    double half = HalfAxis();
    return DVec3(center) + DVec3(0, direction.y < 0 ? -half : half, 0) + OnBall(direction, double(radius));
}

}  // namespace engine
