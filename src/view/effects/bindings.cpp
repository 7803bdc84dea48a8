#include "actor/entity.h"
#include "engine/objects/class.h"
#include "engine/show/material.h"
#include "view/camera/camera_follow.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/particle_scaler.h"
#include "view/effects/quality_parts.h"

void EntityShadow::Describe(engine::Class<EntityShadow>& c) {
    c.Name("EntityShadow").Base<engine::Component>();
    MEMBERS(c, Method, Init, ShowShadow, HideShadow, ShowNorShadow, HideNorShadow, ShowProShadow, HideProShadow,
            ChangeShow, SetActive);
}

void CameraLock::Describe(engine::Class<CameraLock>& c) {
    c.Name("CameraLock").Base<engine::Component>();
    MEMBERS(c, Template, m_TargetObj, m_fXOffset, m_fYOffset, m_fZOffset);
}

void CameraFollow::Describe(engine::Class<CameraFollow>& c) {
    c.Name("CameraFollow").Base<engine::Component>();
    MEMBERS(c, Method, jumpToTarget);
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

void RegisterLooks(engine::Registry& registry) {
    registry.Add<EntityShadow>();
    registry.Add<CameraLock>();
    registry.Add<CameraFollow>();
    registry.Add<VRN_EffectQuality>();
    registry.Add<VRN_MaterialQuality>();
    registry.Add<VRN_ParticleScaler>();
}
