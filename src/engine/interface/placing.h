#pragma once
#include "engine/objects/object.h"

namespace engine {

// Transforms points of a node into the space of a canvas above it. Going down the tree with `Below` is much faster
// than asking each node for its place in the world.
struct Placing {
    glm::mat3 turn{1};
    Vec3 at{0};

    Vec3 operator()(Vec3 point) const { return turn * point + at; }
    Placing Below(const Node& child) const {
        Placing placing{turn, (*this)(child.localPosition())};
        if (child.localRotation() != Quat(1, 0, 0, 0)) placing.turn *= glm::mat3_cast(child.localRotation());
        const Vec3 scale = child.localScale();
        for (int i = 0; i < 3; ++i) placing.turn[i] *= scale[i];
        return placing;
    }
};

}  // namespace engine
