/*
 * Blurs a camera's picture around a point while somebody holds it. `HoldOn` enables the effect and
 * hands out a shared token; the last release restores the settings and disables the effect again.
 * The routine of `VRN_RadialBlurControl` takes such a token, changes the settings each frame along
 * its curves, and drops the token at the end or when deactivated.
 */
#include "view/effects/radial_blur.h"

#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "engine/objects/routine.h"
#include "engine/services/device.h"
#include "engine/show/picture.h"
#include "view/camera/camera_mgr.h"

using engine::Vec2;

void VRN_ImageEffectBase::OnBegin() {
    if (!shader || !engine::Device().imageEffects) SetEnabled(false);
}

const std::shared_ptr<engine::Material>& VRN_ImageEffectBase::material() {
    if (!m_Material && shader) m_Material = std::make_shared<engine::Material>(shader);
    return m_Material;
}

// ---- VRN_RadialBlur

void VRN_RadialBlur::OnWake() {
    if (!shader) shader = engine::Shader::Find("Hidden/Radial Blur");
}

void VRN_RadialBlur::OnImage(const std::shared_ptr<engine::Texture>& source,
                             const std::shared_ptr<engine::Texture>& target) {
    if (const auto& blur = material()) {
        blur->Set("_BlurStrength", blurStrength);
        blur->Set("_BlurWidth", blurWidth);
        blur->Set("_Center", engine::Vec4(center, 0, 0));
    }
    // Draws at least once, otherwise `iteration` times in total: 3 means twice within `source`,
    // then once into `target`.
    for (int i = 1; i < iteration; ++i) engine::Draw(source, source, material());
    engine::Draw(source, target, material());
}

std::shared_ptr<void> VRN_RadialBlur::HoldOn() {
    // `held_` is weak, so the blur itself doesn't keep the token alive. Holders that overlap share
    // one token and one set of saved values.
    std::shared_ptr<void> hold = held_.lock();
    if (hold) return hold;
    // Effects change these values. The next holder, such as a skill, may rely on those of the camera.
    hold = {this, [self = engine::Ref(this), width = blurWidth, strength = blurStrength, at = center](void*) {
                // The token may outlive the component.
                if (!self) return;
                self->blurWidth = width, self->blurStrength = strength, self->center = at;
                self->SetEnabled(false);
            }};
    held_ = hold;
    SetEnabled(true);
    return hold;
}

std::shared_ptr<void> VRN_RadialBlur::HoldOnMainCamera() {
    engine::SceneObject* camera = engine::FindTagged("MainCamera");
    auto* blur = camera ? camera->Get<VRN_RadialBlur>() : nullptr;
    return blur ? blur->HoldOn() : nullptr;
}

// ---- VRN_RadialBlurControl

void VRN_RadialBlurControl::OnActivate() {
    if (!engine::Device().imageEffects) return SetEnabled(false);
    engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!camera) return;
    _radialBlur = camera->Get<VRN_RadialBlur>();
    Run(RadialBlurCo(timeStart, duration, width, strength));
}

void VRN_RadialBlurControl::OnDeactivate() {
    // A stopped routine doesn't reach its own release, so the token is dropped here.
    StopRoutines();
    on_ = nullptr;
}

engine::Routine VRN_RadialBlurControl::RadialBlurCo(float delay, float duration, float width, float strength) {
    co_await engine::Seconds(delay);
    // The comparison also rejects NaN; a zero duration would divide by zero below.
    if (!_radialBlur || !(duration > 0)) co_return;
    on_ = _radialBlur->HoldOn();
    // With a duration of 1 and frames of 0.25 seconds, the curves are read at 0, 0.25, 0.5 and
    // 0.75, not at 1.
    for (float t = 0; t < 1 && _radialBlur; t += float(engine::Clock::Delta()) / duration) {
        _radialBlur->blurWidth = width * blurWidthCurve.At(t);
        _radialBlur->blurStrength = strength * blurStrengthCurve.At(t);
        // Screen pixels become fractions: (320, 180) on 1280 x 720 gives (0.25, 0.25).
        if (const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera())
            _radialBlur->center = Vec2(camera->WorldToScreen(node()->position())) /
                                  Vec2(engine::Device().screenWidth, engine::Device().screenHeight);
        co_await engine::NextFrame();
    }
    on_ = nullptr;
}
