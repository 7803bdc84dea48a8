#pragma once
#include "engine/physics/physics.h"

namespace engine {

// Moves its object as an upright capsule that slides along colliders and stands on slopes up to `slopeLimit`. It
// is a collider itself.
class CapsuleMover : public CapsuleShape {
public:
    float slopeLimit = 45;    // degrees
    float stepOffset = 0.3f;  // has no effect: the capsule's round lower end climbs low edges
    // Moves for one frame at this speed; gravity replaces its y. Returns whether the capsule stands on the ground.
    bool SimpleMove(Vec3 speed);
    bool isGrounded() const { return grounded_; }

private:
    void PushOut(glm::dvec3& at, double reach);
    double fall_ = 0;  // falling speed
    bool grounded_ = false;
};

}  // namespace engine
