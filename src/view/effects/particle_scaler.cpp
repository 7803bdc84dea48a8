#include "view/effects/particle_scaler.h"

#include "engine/show/renderer.h"

void VRN_ParticleScaler::OnTick() {
    if (particleScale == prevScale || !(particleScale > 0)) return;
    if (alsoScaleSceneobject) node()->SetLocalScale(engine::Vec3(particleScale));
    const float factor = particleScale / prevScale;
    constexpr auto kAll = engine::SceneObject::Which::All;  // also parts that appear later
    for (const auto& particles : object()->AllBelow<engine::ParticleSystem>(kAll)) {
        particles->startSpeed *= factor;
        particles->startSize *= factor;
        particles->gravity *= factor;
    }
    for (const auto& trail : object()->AllBelow<engine::TrailRenderer>(kAll)) {
        trail->startWidth *= factor;
        trail->endWidth *= factor;
    }
    prevScale = particleScale;
}
