#pragma once
#include "assets/pools/spawn_pool.h"

// Scales a whole effect when `particleScale` changes. A pooled effect returns to its pool unscaled, because the
// pool resets the scale of its object; the next use scales it again.
class VRN_ParticleScaler : public engine::Component, public PooledPart {
public:
    void OnWake() override { KeepOwn(); }
    void OnTick() override { Apply(); }
    void OnGivenBack() override;
    // Unlike a change of `particleScale`, this may come before the effect first appears.
    void ScaleTo(float scale);

    float particleScale = 1;
    bool alsoScaleSceneobject = true;

    static void Describe(engine::Class<VRN_ParticleScaler>& c);

private:
    void KeepOwn();
    void Apply();
    float prevScale = 1;
    struct Own {
        float scale;
        engine::Vec3 size;  // of the object
    };
    std::optional<Own> own_;  // as the template says
};
