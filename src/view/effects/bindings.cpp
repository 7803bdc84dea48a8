#include "actor/entity.h"
#include "engine/objects/class.h"
#include "engine/show/material.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/particle_scaler.h"
#include "view/effects/quality_parts.h"
#include "view/effects/radial_blur.h"

void EntityShadow::Describe(engine::Class<EntityShadow>& c) {
    c.Name("EntityShadow").Base<engine::Component>();
    MEMBERS(c, Method, Init, ShowShadow, HideShadow, ShowNorShadow, HideNorShadow, ShowProShadow, HideProShadow,
            ChangeShow, SetActive);
}

void VRN_EffectQuality::Describe(engine::Class<VRN_EffectQuality>& c) {
    c.Name("VRN_EffectQuality").Base<engine::Component>();
    MEMBERS(c, Template, LowObjs, MidObjs);
}

void VRN_MaterialQuality::Describe(engine::Class<VRN_MaterialQuality>& c) {
    c.Name("VRN_MaterialQuality").Base<engine::Component>();
    MEMBERS(c, Template, mats);
    MEMBERS(c, Method, Set);
}

void VRN_ParticleScaler::Describe(engine::Class<VRN_ParticleScaler>& c) {
    c.Name("VRN_ParticleScaler").Base<engine::Component>();
    MEMBERS(c, Template, particleScale, alsoScaleSceneobject);
}

void VRN_RadialBlur::Describe(engine::Class<VRN_RadialBlur>& c) {
    c.Name("VRN_RadialBlur").Base<engine::ImageEffect>();
    MEMBERS(c, Template, shader, iteration, blurStrength, blurWidth, center);
}

void VRN_RadialBlurControl::Describe(engine::Class<VRN_RadialBlurControl>& c) {
    c.Name("VRN_RadialBlurControl").Base<engine::Component>();
    MEMBERS(c, Template, blurStrengthCurve, blurWidthCurve, strength, width, timeStart, duration);
}

void RegisterLooks(engine::Registry& registry) {
    registry.Add<EntityShadow>();
    registry.Add<VRN_EffectQuality>();
    registry.Add<VRN_MaterialQuality>();
    registry.Add<VRN_ParticleScaler>();
    registry.Add<VRN_RadialBlur>();
    registry.Add<VRN_RadialBlurControl>();
}
