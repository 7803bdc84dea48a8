/*
 * Each late tick drops edges older than lifeTime, even when emit is off, and then records a new
 * one while it is on.
 */
#include "engine/show/weapon_trail.h"

#include "engine/objects/frame.h"
#include "engine/show/renderer.h"

namespace engine {

void WeaponTrail::OnActivate() {
    emit = true;
    emitTime = authoredEmitTime_;
    trail_ = NewObject("Trail");
    trail_->Add<MeshRenderer>();
}

void WeaponTrail::OnDeactivate() {
    edges_.clear();
    Destroy(trail_.Get());
    trail_ = nullptr;
}

void WeaponTrail::OnLateTick() {
    const double now = Clock::Now();
    std::erase_if(edges_, [&](const Edge& edge) { return now - edge.time > lifeTime; });
    if (!emit) return;
    if (base && tip) edges_.push_back({base->position(), tip->position(), now});
    if (emitTime <= 0) return;
    // An emitTime of 0.05 with deltas of 0.02 gives three edges before emit turns off.
    emitTime -= float(Clock::Delta());
    emit = emitTime > 0;
}

}  // namespace engine
