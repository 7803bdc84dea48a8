#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/services/math.h"

namespace engine {

class Collider;
struct Extent;

enum class NavStatus { Complete, Partial, Invalid };

struct NavPath {
    std::vector<Vec3> corners;  // corners of the path, including its start and end
    NavStatus status = NavStatus::Invalid;
    bool rough = false;  // a guess, as the mesh isn't built there yet: search again when it has grown
};

// The area in which agents can walk in the active scene: on colliders of the layer "ground", at a distance from
// those of "wall". It is created with the scene's first agent or search, and a separate thread builds it tile by
// tile, beginning near the latest search. Where it isn't built yet, searches use rays instead. The mesh is updated
// when ground or walls are added or removed, but not when they move.
class NavMesh {
public:
    static NavMesh& OfScene();
    ~NavMesh();

    // Returns the nearest walkable point, at most `distance` away along each axis.
    std::optional<Vec3> Nearest(Vec3 point, float distance);
    // The status is Invalid when either end is too far from walkable ground, and Partial when the path can't reach
    // the end; a rough path may end at a wall. `to` may have a wrong height: when there is no ground near it, the
    // path leads to the ground above or below.
    NavPath Find(Vec3 from, Vec3 to);
    // Returns true when an edge of the mesh blocks the straight line, or `from` is too far from walkable ground.
    bool IsCutOff(Vec3 from, Vec3 to);
    int Age() const;  // increases with each tile that is built

    static void Grow();                                               // called by the frame
    static void Arrived(Collider& collider);                          // called when a collider is switched on
    static void Left(const Collider& collider, const Extent& place);  // called when it is switched off

    // For tests: searches first build the whole mesh, so that results are the same each time.
    static inline bool waitsForAll = false;

private:
    struct Data;
    NavMesh();
    std::unique_ptr<Data> data_;
};

}  // namespace engine
