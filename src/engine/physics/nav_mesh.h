#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/services/math.h"

namespace engine {

enum class NavStatus { Complete, Partial, Invalid };

struct NavPath {
    std::vector<Vec3> corners;  // the start and the end included
    NavStatus status = NavStatus::Invalid;
};

// Where agents can walk in the active scene: on the colliders of the layer "ground", kept clear of those of
// "wall". Built at the first call of `OfScene` and then as good as the scene is old: later colliders don't change
// it.
class NavMesh {
public:
    static const NavMesh& OfScene();
    ~NavMesh();

    // The nearest point that can be walked on, at most `distance` away along each axis.
    std::optional<Vec3> Nearest(Vec3 point, float distance) const;
    // Invalid when either end lies too far from where one can walk; partial when the end can't be reached.
    NavPath Find(Vec3 from, Vec3 to) const;
    bool IsCutOff(Vec3 from, Vec3 to) const;  // an edge lies on the straight way

private:
    struct Data;
    NavMesh();
    std::unique_ptr<Data> data_;
};

}  // namespace engine
