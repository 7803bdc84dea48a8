#pragma once
#include "engine/objects/object.h"

// Scales a whole effect when `particleScale` changes.
class VRN_ParticleScaler : public engine::Component {
public:
    void OnTick() override;

    float particleScale = 1;
    bool alsoScaleSceneobject = true;

    static void Describe(engine::Class<VRN_ParticleScaler>& c);

private:
    float prevScale = 1;
};
