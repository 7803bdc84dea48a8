#include "engine/physics/rigid_body.h"

#include <cmath>
#include <utility>

#include "engine/objects/frame.h"
#include "engine/physics/physics.h"

namespace engine {

void RigidBody::OnFixed() {
    // A body that nothing has pushed yet stays where the scene has it.
    if (isKinematic || asleep_ || (forces.empty() && velocity_ == Vec3(0))) return;
    constexpr float kStep = Clock::kFixedStep, kGravity = 9.81f;
    for (const Vec3& force : std::exchange(forces, {})) velocity_ += force * (kStep / (mass > 0 ? mass : 1));
    if (useGravity) velocity_.y -= kGravity * kStep;
    const Vec3 place = node()->position(), step = velocity_ * kStep;
    const auto ground = Physics::Raycast(place, step, Length(step), LayerMask({"ground"}));
    if (!ground) return node()->SetPosition(place + step);
    if (step.x != 0 || step.z != 0 || step.y > 0) {  // it may have hit a wall, and would stick there
        velocity_ = {0, -std::abs(velocity_.y), 0};
        return;
    }
    node()->SetPosition(ground->point);
    Sleep();
}

}  // namespace engine
