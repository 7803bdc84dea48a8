/*
 * Publishes two lights as global shader properties on each tick and withdraws them when the
 * component is removed.
 */
#include "view/effects/scene_light.h"

#include "engine/services/text.h"
#include "engine/show/material.h"

void CustomLight::OnTick() {
    // A light that plays both parts must also reach the scenery.
    if (characterLight) characterLight->forFigures = characterLight != mainLight;
    for (const auto& [name, light] : {std::pair("M", mainLight), {"S", characterLight}}) {
        if (!light) continue;
        const auto set = [&name = name](const char* what, const engine::Value& value) {
            // Builds names such as `_MLightColor`; `OnRemove` lists the same six.
            engine::GlobalProperties().Set(engine::Format("_{0}Light{1}", name, what), value);
        };
        set("Color", light->color);
        set("Dir", engine::Vec4(-light->node()->forward(), 0));  // points towards the light
        set("Intensity", light->intensity);
    }
}

void CustomLight::OnRemove() {
    for (const char* name :
         {"_MLightColor", "_MLightDir", "_MLightIntensity", "_SLightColor", "_SLightDir", "_SLightIntensity"})
        engine::GlobalProperties().Remove(name);
}
