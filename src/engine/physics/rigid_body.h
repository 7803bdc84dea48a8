#pragma once
#include <vector>

#include "engine/objects/object.h"

namespace engine {

// A body that flies where forces push it, until it reaches the layer "ground". Nothing else stops it.
class RigidBody : public Component {
public:
    float mass = 1;
    bool isKinematic = false;
    bool useGravity = true;
    std::vector<Vec3> forces;  // those that the next fixed step applies

    void AddForce(Vec3 force) {
        forces.push_back(force);
        asleep_ = false;
    }
    void Sleep() {
        asleep_ = true;
        velocity_ = Vec3(0);
    }
    void WakeUp() { asleep_ = false; }
    bool IsSleeping() const { return asleep_; }
    void OnFixed() override;

private:
    Vec3 velocity_{0};
    bool asleep_ = false;
};

}  // namespace engine
