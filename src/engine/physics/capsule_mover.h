#pragma once
#include "engine/physics/physics.h"

namespace engine {

// Moves its object as an upright capsule that slides along colliders and stands on what isn't too steep. It is a
// collider itself.
class CapsuleMover : public CapsuleShape {
public:
    float slopeLimit = 45;    // degrees
    float stepOffset = 0.3f;  // kept only: the round lower end climbs low edges
    // One frame at this speed; gravity takes the place of its y. Answers whether the capsule stands on something.
    bool SimpleMove(Vec3 speed);
    bool isGrounded() const { return grounded_; }

private:
    void PushOut(glm::dvec3& at, double reach);
    double fall_ = 0;  // speed
    bool grounded_ = false;
};

}  // namespace engine
