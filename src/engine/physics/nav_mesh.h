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
    std::vector<Vec3> corners;  // the start and the end included
    NavStatus status = NavStatus::Invalid;
    bool rough = false;  // the mesh doesn't reach so far yet: ask again when it has grown
};

// Where agents can walk in the active scene: on the colliders of the layer "ground", kept clear of those of
// "wall". It begins with the scene's first agent or question and grows tile by tile on a thread of its own, first
// around the latest question. Until it stands there, answers go by what rays tell. Ground and walls that come or
// go later count; those that move stay where they were.
class NavMesh {
public:
    static NavMesh& OfScene();
    ~NavMesh();

    // The nearest point that can be walked on, at most `distance` away along each axis.
    std::optional<Vec3> Nearest(Vec3 point, float distance);
    // Invalid when either end lies too far from where one can walk; partial when the end can't be reached.
    NavPath Find(Vec3 from, Vec3 to);
    bool IsCutOff(Vec3 from, Vec3 to);  // an edge lies on the straight way
    int Age() const;                    // grows with it

    static void Grow();                       // called by the frame
    static void Arrived(Collider& collider);  // called by those that are switched on, and off
    static void Left(const Collider& collider, const Extent& place);

    // Tests are to see the same each time: questions wait until the whole mesh stands.
    static inline bool waitsForAll = false;

private:
    struct Data;
    NavMesh();
    std::unique_ptr<Data> data_;
};

}  // namespace engine
