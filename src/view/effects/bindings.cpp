#include "actor/entity.h"
#include "engine/objects/class.h"
#include "engine/show/material.h"
#include "view/effects/bloom.h"
#include "view/effects/effect_material.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/fog.h"
#include "view/effects/particle_scaler.h"
#include "view/effects/quality_parts.h"
#include "view/effects/radial_blur.h"
#include "view/effects/scene_light.h"
#include "view/effects/screen_blur.h"
#include "view/effects/water.h"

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

// ---- the scene

void CustomWater::Describe(engine::Class<CustomWater>& c) {
    c.Name("CustomWater").Base<engine::PreDraw>();
    MEMBERS(c, Template, waterMode, textureSize, clipPlaneOffset, reflectLayers, SoftEdge, SoftFactor, Specular);
}

void CustomLight::Describe(engine::Class<CustomLight>& c) {
    c.Name("CustomLight").Base<engine::Component>();
    MEMBERS(c, Template, mainLight, characterLight);
}

void FogManager::Describe(engine::Class<FogManager>& c) {
    c.Name("FogManager").Base<engine::Component>();
    MEMBERS(c, Template, bFog, heightFogColor, top, bottom, distanceFogColor, near, far);
    MEMBERS(c, Method, teset);
}

void FogTriggerObject::Describe(engine::Class<FogTriggerObject>& c) {
    c.Name("FogTriggerObject").Base<engine::Component>();
    MEMBERS(c, Template, m_needTime, heightFogColor, top, bottom, distanceFogColor, near, far);
    MEMBERS(c, Method, StartChange);
}

// ---- effects on the camera's picture

void VRN_RadialBlur::Describe(engine::Class<VRN_RadialBlur>& c) {
    c.Name("VRN_RadialBlur").Base<engine::ImageEffect>();
    MEMBERS(c, Template, shader, iteration, blurStrength, blurWidth, center);
}

void VRN_RadialBlurControl::Describe(engine::Class<VRN_RadialBlurControl>& c) {
    c.Name("VRN_RadialBlurControl").Base<engine::Component>();
    MEMBERS(c, Template, blurStrengthCurve, blurWidthCurve, strength, width, timeStart, duration);
}

void VRN_BackGroundBlur::Describe(engine::Class<VRN_BackGroundBlur>& c) {
    c.Name("VRN_BackGroundBlur").Base<engine::Component>();
    MEMBERS(c, Template, blurIterations, m_GrayColor);
}

void VRN_MobileBlur::Describe(engine::Class<VRN_MobileBlur>& c) {
    c.Name("VRN_MobileBlur").Base<engine::Component>();
    MEMBERS(c, Template, downsample, blurSize, blurIterations, blurType, blurShader, IsFirstPage);
    MEMBERS(c, Method, BlurImp, OnDo);
}

void FastBloom_Fixed::Describe(engine::Class<FastBloom_Fixed>& c) {
    c.Name("FastBloom_Fixed").Base<engine::ImageEffect>();
    c.Template("fastBloomShader", &FastBloom_Fixed::shader);
    MEMBERS(c, Template, threshhold, intensity, blurSize, resolution, blurIterations, blurType);
}

// ---- materials of effects

void EffectMaterialScript::Describe(engine::Class<EffectMaterialScript>& c) {
    c.Name("EffectMaterialScript").Base<engine::Component>();
    MEMBERS(c, Template, AlphaBlendShader, AdditiveShader, material, blend, layer, seqType, savematfile, color,
            brightness, mainTex, uoffset, voffset, uscale, vscale, uvrotate, maskTex, maskuoffset, maskvoffset,
            maskuscale, maskvscale, maskuvrotate, tileCol, tileRow, seqValue, delay, once);
    MEMBERS(c, Method, RefreshTexture, RefreshParameter, ForceUpdate, EditorDisable, EncodePropertyLess);
}

void AlphaCurve::Describe(engine::Class<AlphaCurve>& c) {
    c.Name("AlphaCurve").Base<engine::Component>();
    MEMBERS(c, Template, ani, colorName);
}

void RegisterLooks(engine::Registry& registry) {
    registry.Add<EntityShadow>();
    registry.Add<VRN_EffectQuality>();
    registry.Add<VRN_MaterialQuality>();
    registry.Add<VRN_ParticleScaler>();
    registry.Add<CustomWater>();
    registry.Add<CustomLight>();
    registry.Add<FogManager>();
    registry.Add<FogTriggerObject>();
    registry.Add<VRN_RadialBlur>();
    registry.Add<VRN_RadialBlurControl>();
    registry.Add<VRN_BackGroundBlur>();
    registry.Add<VRN_MobileBlur>();
    registry.Add<FastBloom_Fixed>();
    registry.Add<EffectMaterialScript>();
    registry.Add<AlphaCurve>();
}
