#include "view/effects/fog.h"

#include "actor/kinds/main_player.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/show/material.h"
#include "engine/show/renderer.h"

using engine::Color;
using engine::Lerp;

FogLook FogLook::Between(const FogLook& a, const FogLook& b, float t) {
    const auto mix = [t](const Color& from, const Color& to) {
        return Color{Lerp(from.r, to.r, t), Lerp(from.g, to.g, t), Lerp(from.b, to.b, t), Lerp(from.a, to.a, t)};
    };
    return {mix(a.heightFogColor, b.heightFogColor),
            Lerp(a.top, b.top, t),
            Lerp(a.bottom, b.bottom, t),
            mix(a.distanceFogColor, b.distanceFogColor),
            Lerp(a.near, b.near, t),
            Lerp(a.far, b.far, t),
            b.bFog};
}

// ---- FogManager

void FogManager::OnWake() {
    teset();
    engine::GlobalProperties().Set("_FOG_ON", false);
}

void FogManager::teset() { object()->tag = "fogManager"; }

void FogManager::OnDeactivate() { engine::GlobalProperties().Set("_FOG_ON", false); }

void FogManager::BeginChange(FogTriggerObject* to) {
    if (!shown_) own_ = *this;
    before_ = *this;
    isChanging_ = true;
    start_ = engine::Clock::Now();
    seconds_ = (to ? to : shown_.Get())->m_needTime;
    shown_ = to;
}

void FogManager::OnTick() {
    FogTriggerObject* last = entered.empty() ? nullptr : entered.back().Get();
    if (!isChanging_ && shown_.Get() != last) BeginChange(last);
    if (isChanging_) {
        const auto elapsed = float(engine::Clock::Now() - start_);
        isChanging_ = elapsed < seconds_;
        static_cast<FogLook&>(*this) =
            Between(before_, shown_ ? *shown_ : own_, isChanging_ ? elapsed / seconds_ : 1);
    }

    engine::Properties& shaders = engine::GlobalProperties();
    shaders.Set("_FOG_ON", bFog);
    if (!bFog) return;
    shaders.Set("_HeightFogColor", heightFogColor);
    shaders.Set("_DistanceFogColor", distanceFogColor);
    shaders.Set("_FogParam", engine::Vec4(top, bottom, near, far));
}

// ---- FogTriggerObject

void FogTriggerObject::OnWake() {
    if (auto* shape = Get<engine::MeshRenderer>()) shape->SetEnabled(false);  // the shape is only for editors
}

void FogTriggerObject::OnBegin() {
    const engine::SceneObject* fog = engine::FindTagged("fogManager");
    if (!fog) return engine::Destroy(object());
    m_fogManager = fog->Get<FogManager>();
}

void FogTriggerObject::OnTick() {
    const CPlayerObject* player = MainPlayer();
    auto* body = player ? player->Get<engine::Collider>() : nullptr;
    auto* volume = Get<engine::Collider>();
    // The collider is off while the player is dead or changes shape, neither of which leaves the volume.
    if (!body || !volume || !body->ActiveAndEnabled()) return;
    const engine::Vec3 now = player->GetPosition(), from = std::exchange(last_, now).value_or(now);
    const bool wasInside = std::exchange(isInside_, engine::Physics::Overlap(*body, *volume));
    if (wasInside) return;
    // A player who is teleported, or dashes during a long frame, may skip the volume.
    if (isInside_ || std::ranges::count(engine::Physics::JumpedOver(*body, from), volume)) Pass();
}

void FogTriggerObject::Pass() {
    m_isEnter = !m_isEnter;
    StartChange(m_isEnter);
}

void FogTriggerObject::StartChange(bool isEnter) {
    if (!m_fogManager) return;
    auto& entered = m_fogManager->entered;
    std::erase_if(entered, [&](const auto& volume) { return volume == this; });
    if (isEnter) entered.push_back(this);
}
