#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/physics/triangle_tree.h"
#include "engine/services/math.h"

namespace engine {

// What the packages for meshes allocate goes by their own functions.
template <class T, void (*Free)(T*)>
struct FreeBy {
    void operator()(T* p) const { Free(p); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, FreeBy<T, Free>>;

// One square of a navigation mesh. It knows the shapes by their triangles alone, so any thread may build it.
class NavTile {
public:
    static constexpr float kCell = 0.3f, kCellHeight = 0.1f;
    static constexpr int kCells = 100;  // along each side
    static constexpr float kSide = kCells * kCell;
    static constexpr float kRadius = 0.5f, kHeight = 2, kStep = 0.4f, kSlope = 45;  // of who walks

    struct Shape {
        bool wall;   // nobody walks on it
        bool solid;  // nor inside of it
        std::vector<Vec3> corners;
    };

    int x = 0, z = 0;  // begins at x * kSide, z * kSide
    std::vector<Shape> shapes;

    static int IndexAt(double coordinate);
    // With the margin that its neighbours share, and endless in height.
    Extent Area() const;
    // In the form that the mesh keeps; allocated by `dtAlloc`. Nothing when there is nowhere to walk.
    std::pair<std::uint8_t*, int> Build() const;
};

}  // namespace engine
