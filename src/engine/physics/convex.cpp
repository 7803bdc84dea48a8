#include "engine/physics/convex.h"

#include <glm/geometric.hpp>

// The GJK algorithm: the differences of all points of a and b form a convex shape, which contains the origin when
// a and b overlap. A simplex inside that shape is moved step by step towards the point nearest to the origin.
namespace engine {
namespace {

using DVec3 = glm::dvec3;

struct Simplex {
    DVec3 points[4];
    int count = 0;
    void Keep(std::initializer_list<int> kept) {
        DVec3 old[4] = {points[0], points[1], points[2], points[3]};
        count = 0;
        for (int i : kept) points[count++] = old[i];
    }
};

// Each function returns the simplex's point nearest to the origin, and keeps only the corners that define it.
DVec3 NearestOfLine(Simplex& s) {
    DVec3 a = s.points[0], ab = s.points[1] - a;
    double t = -glm::dot(a, ab), whole = glm::dot(ab, ab);
    if (t <= 0 || whole <= 0) {
        s.Keep({0});
        return s.points[0];
    }
    if (t >= whole) {
        s.Keep({1});
        return s.points[0];
    }
    return a + ab * (t / whole);
}

DVec3 NearestOfTriangle(Simplex& s) {
    DVec3 a = s.points[0], b = s.points[1], c = s.points[2], ab = b - a, ac = c - a;
    double d1 = -glm::dot(ab, a), d2 = -glm::dot(ac, a), d3 = -glm::dot(ab, b), d4 = -glm::dot(ac, b),
           d5 = -glm::dot(ab, c), d6 = -glm::dot(ac, c);
    if (d1 <= 0 && d2 <= 0) {
        s.Keep({0});
        return a;
    }
    if (d3 >= 0 && d4 <= d3) {
        s.Keep({1});
        return b;
    }
    if (d6 >= 0 && d5 <= d6) {
        s.Keep({2});
        return c;
    }
    double vc = d1 * d4 - d3 * d2, vb = d5 * d2 - d1 * d6, va = d3 * d6 - d5 * d4;
    auto edge = [&](int i, int j) {
        s.Keep({i, j});
        return NearestOfLine(s);
    };
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return edge(0, 1);
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return edge(0, 2);
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) return edge(1, 2);
    double sum = va + vb + vc;
    if (sum <= 0) return edge(0, 1);  // all three corners are on one line
    return a + ab * (vb / sum) + ac * (vc / sum);
}

DVec3 NearestOfTetrahedron(Simplex& s) {
    constexpr int kFaces[4][4] = {{0, 1, 2, 3}, {0, 1, 3, 2}, {0, 2, 3, 1}, {1, 2, 3, 0}};
    Simplex best;
    DVec3 nearest(0);
    for (auto& [i, j, k, opposite] : kFaces) {
        DVec3 a = s.points[i], normal = glm::cross(s.points[j] - a, s.points[k] - a);
        double inner = glm::dot(normal, s.points[opposite] - a), origin = -glm::dot(normal, a);
        if (inner != 0 && inner * origin >= 0) continue;  // the origin lies on the face's inner side
        Simplex face;
        face.points[0] = a, face.points[1] = s.points[j], face.points[2] = s.points[k];
        face.count = 3;
        DVec3 point = NearestOfTriangle(face);
        if (best.count && glm::dot(point, point) >= glm::dot(nearest, nearest)) continue;
        best = face;
        nearest = point;
    }
    if (best.count) s = best;
    return nearest;  // zero when the origin lies inside
}

DVec3 Nearest(Simplex& s) {
    switch (s.count) {
        case 1:
            return s.points[0];
        case 2:
            return NearestOfLine(s);
        case 3:
            return NearestOfTriangle(s);
        default:
            return NearestOfTetrahedron(s);
    }
}

DVec3 Search(const Convex& a, const Convex& b, bool onlyWhether) {
    // Both refer to the squared distance: the shapes touch up to `kTouching`, and the search ends when a step
    // would reduce the distance by less than the share `kNear`.
    constexpr double kTouching = 1e-16, kNear = 1e-6;
    Simplex simplex;
    DVec3 way = a.Farthest({1, 0, 0}) - b.Farthest({-1, 0, 0});
    simplex.points[simplex.count++] = way;
    for (int round = 0; round < 64; ++round) {
        double distance = glm::dot(way, way);
        if (distance <= kTouching) return DVec3(0);
        DVec3 next = a.Farthest(-way) - b.Farthest(way);
        double ahead = glm::dot(way, next);
        if (onlyWhether && ahead > 0) return way;
        if (distance - ahead <= kNear * distance) return way;
        simplex.points[simplex.count++] = next;
        DVec3 closer = Nearest(simplex);
        if (simplex.count == 4) return DVec3(0);
        if (glm::dot(closer, closer) >= distance) return way;  // rounding errors prevent a better result
        way = closer;
    }
    return way;
}

}  // namespace

bool Overlap(const Convex& a, const Convex& b) { return Search(a, b, true) == DVec3(0); }
glm::dvec3 Gap(const Convex& a, const Convex& b) { return Search(a, b, false); }

}  // namespace engine
