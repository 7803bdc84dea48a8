#pragma once
#include "engine/show/camera.h"

// Passes the lights of the scenery and of the characters to the shaders.
class CustomLight : public engine::Component {
public:
    void OnTick() override;
    void OnRemove() override;  // removes the lights: the next map may not have both

    engine::Ref<engine::Light> mainLight, characterLight;

    static void Describe(engine::Class<CustomLight>& c);
};
