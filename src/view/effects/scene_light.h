#pragma once
#include "engine/show/camera.h"

// Tells the shaders of scenery and characters from where they are lit.
class CustomLight : public engine::Component {
public:
    void OnTick() override;

    engine::Ref<engine::Light> mainLight, characterLight;

    static void Describe(engine::Class<CustomLight>& c);
};
