#pragma once
#include <memory>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/math.h"

namespace engine {

class TriangleTree;

// Triangles (a, b, c) show the side that (b - a) × (c - a) points to.
struct Mesh : Asset {
    std::vector<Vec3> vertices;
    std::vector<Vec3> normals;
    std::vector<Vec2> uv;
    std::vector<Color> colors;
    std::vector<int> triangles;  // three vertices each

    // Of a skinned model's pose: how large it was, and where its bones stood. Nothing draws the vertices.
    struct Snapshot {
        std::size_t vertices = 0, triangles = 0;
        std::vector<Vec3> bones;
    };
    Snapshot snapshot;

    // The triangles sorted for rays, from the first call on: a mesh that is a collider's doesn't change any more.
    const TriangleTree& Tree() const;

private:
    mutable std::shared_ptr<const TriangleTree> tree_;
};

}  // namespace engine
