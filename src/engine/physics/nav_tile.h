#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/physics/triangle_tree.h"
#include "engine/services/math.h"

namespace engine {

// Owns objects of the Recast and Detour libraries, which have their own functions to free them.
template <class T, void (*Free)(T*)>
struct FreeBy {
    void operator()(T* p) const { Free(p); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, FreeBy<T, Free>>;

// One square of a navigation mesh. It has copies of the shapes' triangles and needs no colliders, so any thread
// may build it.
class NavTile {
public:
    static constexpr float kCell = 0.3f, kCellHeight = 0.1f;
    static constexpr int kCells = 100;  // cells along each side
    static constexpr float kSide = kCells * kCell;
    // Size, step height and steepest slope (degrees) of all agents.
    static constexpr float kRadius = 0.5f, kHeight = 2, kStep = 0.4f, kSlope = 45;

    struct Shape {
        bool wall;   // can't be walked on
        bool solid;  // has an inside, which can't be walked in
        std::vector<Vec3> corners;
    };

    int x = 0, z = 0;  // indices: the tile begins at x * kSide, z * kSide
    std::vector<Shape> shapes;

    static int IndexAt(double coordinate);
    // Returns the tile's area with the margin that overlaps its neighbours, and endless in height.
    Extent Area() const;
    // Returns the tile's data for Detour, allocated by `dtAlloc`, and its size. Null when there is no walkable
    // ground.
    std::pair<std::uint8_t*, int> Build() const;
};

}  // namespace engine
