#pragma once
#include <memory>
#include <vector>

#include "engine/services/assets.h"
#include "engine/services/math.h"

namespace engine {

class TriangleTree;

// The front of a triangle (a, b, c) is the side that (b - a) × (c - a) points to.
struct Mesh : Asset {
    std::vector<Vec3> vertices;
    std::vector<Vec3> normals;
    std::vector<Vec2> uv;
    std::vector<Color> colors;
    std::vector<int> triangles;  // three indices of vertices for each triangle

    // The pose of a skinned model at one moment: its numbers of vertices and triangles, and the positions of its
    // bones. The posed vertices aren't computed, because nothing draws them.
    struct Snapshot {
        std::size_t vertices = 0, triangles = 0;
        std::vector<Vec3> bones;
    };
    Snapshot snapshot;

    // Returns the triangles in a tree for fast ray tests. The first call builds it, so later changes of the mesh
    // have no effect.
    const TriangleTree& Tree() const;

private:
    mutable std::shared_ptr<const TriangleTree> tree_;
};

}  // namespace engine
