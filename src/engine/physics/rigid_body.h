#pragma once
#include <vector>

#include "engine/objects/object.h"

namespace engine {

// A body that physics would move. It is not simulated: it only stores its state and the forces applied to it.
class RigidBody : public Component {
public:
    float mass = 1;
    bool isKinematic = false;
    bool useGravity = true;
    std::vector<Vec3> forces;  // in the order in which they were added

    void AddForce(Vec3 force) {
        forces.push_back(force);
        asleep_ = false;
    }
    void Sleep() { asleep_ = true; }
    void WakeUp() { asleep_ = false; }
    bool IsSleeping() const { return asleep_; }

private:
    bool asleep_ = false;
};

}  // namespace engine
