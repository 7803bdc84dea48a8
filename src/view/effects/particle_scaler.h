#pragma once
#include "assets/pools/spawn_pool.h"

// Scales a whole effect when `particleScale` changes. A pooled effect returns to its pool unscaled, because the
// pool resets the scale of its object; the next use scales it again.
class VRN_ParticleScaler : public engine::Component, public PooledPart {
public:
    void OnWake() override { ownScale_ = particleScale; }
    void OnTick() override { Apply(); }
    void OnGivenBack() override;

    float particleScale = 1;
    bool alsoScaleSceneobject = true;

    static void Describe(engine::Class<VRN_ParticleScaler>& c);

private:
    void Apply();
    float prevScale = 1;
    float ownScale_ = 1;  // as the template says
};
