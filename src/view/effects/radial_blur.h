#pragma once
#include <memory>

#include "engine/show/camera.h"
#include "engine/show/curve.h"
#include "engine/show/material.h"

// Base of effects on a camera's picture that use one shader.
class VRN_ImageEffectBase : public engine::ImageEffect {
public:
    void OnBegin() override;  // disables the effect without a shader, or on devices without image effects
    void OnDeactivate() override { m_Material = nullptr; }

    std::shared_ptr<engine::Shader> shader;
    const std::shared_ptr<engine::Material>& material();  // created at the first call; null without a shader

private:
    std::shared_ptr<engine::Material> m_Material;
};

// Blurs the picture outwards from a point, as long as anybody holds the result of `HoldOn`.
class VRN_RadialBlur : public VRN_ImageEffectBase {
public:
    void OnWake() override;
    void OnBegin() override {}  // unlike the base, never disables the effect: `HoldOn` controls it
    void OnImage(const std::shared_ptr<engine::Texture>& source,
                 const std::shared_ptr<engine::Texture>& target) override;

    std::shared_ptr<void> HoldOn();                   // enables the blur until the last holder releases it
    static std::shared_ptr<void> HoldOnMainCamera();  // returns null when the main camera has no radial blur

    int iteration = 1;
    float blurStrength = 2.2f;
    float blurWidth = 1;
    engine::Vec2 center{0.5f, 0.5f};  // in fractions of the screen

    static void Describe(engine::Class<VRN_RadialBlur>& c);

private:
    std::weak_ptr<void> held_;
};

// On an effect: each time the effect is shown, the main camera's picture is blurred around it for a moment.
class VRN_RadialBlurControl : public engine::Component {
public:
    void OnActivate() override;
    void OnDeactivate() override;
    engine::Routine RadialBlurCo(float delay, float duration, float width, float strength);

    engine::Curve blurStrengthCurve, blurWidthCurve;  // over the duration of the blur, from 0 to 1
    float strength = 500;
    float width = 0.5f;
    float timeStart = 0;  // seconds until the blur begins
    float duration = 1;   // seconds that the blur lasts

    static void Describe(engine::Class<VRN_RadialBlurControl>& c);

private:
    engine::Ref<VRN_RadialBlur> _radialBlur;
    std::shared_ptr<void> on_;
};
