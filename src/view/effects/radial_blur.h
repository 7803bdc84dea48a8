#pragma once
#include <memory>

#include "engine/show/camera.h"
#include "engine/show/curve.h"
#include "engine/show/material.h"

// An effect on the camera's picture that has one shader.
class VRN_ImageEffectBase : public engine::ImageEffect {
public:
    void OnBegin() override;  // without its shader, or on a device that has no such effects, it is switched off
    void OnDeactivate() override { m_Material = nullptr; }

    std::shared_ptr<engine::Shader> shader;
    const std::shared_ptr<engine::Material>& material();  // made when it is first needed

private:
    std::shared_ptr<engine::Material> m_Material;
};

// Smears the picture outwards from a point, while anybody holds it on.
class VRN_RadialBlur : public VRN_ImageEffectBase {
public:
    void OnWake() override;
    void OnBegin() override {}  // who switches it on has asked the device
    void OnImage(const std::shared_ptr<engine::Texture>& source,
                 const std::shared_ptr<engine::Texture>& target) override;

    std::shared_ptr<void> HoldOn();                   // on until the last holder lets go
    static std::shared_ptr<void> HoldOnMainCamera();  // nothing when that one has none

    int iteration = 1;
    float blurStrength = 2.2f;
    float blurWidth = 1;
    engine::Vec2 center{0.5f, 0.5f};  // shares of the screen

    static void Describe(engine::Class<VRN_RadialBlur>& c);

private:
    std::weak_ptr<void> held_;
};

// On an effect: each time that it is shown, the main camera's blur pulses around it.
class VRN_RadialBlurControl : public engine::Component {
public:
    void OnActivate() override;
    void OnDeactivate() override;
    engine::Routine RadialBlurCo(float delay, float duration, float width, float strength);

    engine::Curve blurStrengthCurve, blurWidthCurve;  // over the pulse, from 0 to 1
    float strength = 500;
    float width = 0.5f;
    float timeStart = 0;  // seconds before the pulse
    float duration = 1;   // and of the pulse

    static void Describe(engine::Class<VRN_RadialBlurControl>& c);

private:
    engine::Ref<VRN_RadialBlur> _radialBlur;
    std::shared_ptr<void> on_;
};
