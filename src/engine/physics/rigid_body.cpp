#include "engine/physics/rigid_body.h"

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
    const Vec3 place = node()->position();
    const auto ground = Physics::Raycast(place, -kUp, -velocity_.y * kStep, LayerMask({"ground"}));
    node()->SetPosition(ground ? ground->point : place + velocity_ * kStep);
    if (ground) Sleep();
}

}  // namespace engine
