#pragma once
#include "core/panel_widget.h"
#include "engine/objects/routine.h"
#include "engine/show/camera.h"
#include "engine/show/material.h"
#include "engine/show/picture.h"

// Draws the picture through one pass of the material. Returns the result as a new picture of the same size.
engine::Picture Drawn(const engine::Picture& from, const std::shared_ptr<engine::Material>& material, int pass);

// Selects the passes of the shader that blur.
enum class BlurType { Standard = 0, Sgx = 1 };

// On a raw image of a panel: shows the game behind the panel, blurred and darkened. The picture is taken once,
// when the panel is shown.
class VRN_BackGroundBlur : public PanelWidget {
public:
    void OnWake() override;
    void OnShown() override;
    void OnHidden() override;
    engine::Routine CutImage();
    void BalckBG();  // darkens the background instead, on devices that don't support the blur

    int blurIterations = 6;
    engine::Color m_GrayColor{0.7f, 0.7f, 0.7f, 1};

    static void Describe(engine::Class<VRN_BackGroundBlur>& c);

private:
    bool DrawScreen();
    void Show(std::shared_ptr<engine::Texture> texture, engine::Color tint);

    std::shared_ptr<engine::Material> m_BlurMaterial;
    engine::Picture m_Rt, rtTempA;  // the captured screen, and its blurred copy
};

// On a camera: provides the shaders of the interface with a small, blurred picture when a script calls `OnDo`. A
// script must switch it on first, with `BlurImp(true)`.
class VRN_MobileBlur : public engine::Component {
public:
    void OnBegin() override;
    void OnDeactivate() override;
    void BlurImp(bool open) { isOpenBlur = open; }
    void OnDo();

    int downsample = 4;  // how often width and height are halved
    float blurSize = 0;
    int blurIterations = 3;
    BlurType blurType = BlurType::Standard;
    std::shared_ptr<engine::Shader> blurShader;
    bool IsFirstPage = false;  // blurs the picture of the game instead of the interface

    static void Describe(engine::Class<VRN_MobileBlur>& c);

private:
    void DrawView(const engine::Camera& own);

    std::shared_ptr<engine::Material> m_blurMaterial;
    engine::Picture cameraRenderTexture;
    engine::Ref<engine::SceneObject> shaderCamera;
    bool isOpenBlur = false;
};
