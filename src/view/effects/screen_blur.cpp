/*
 * Produces blurred pictures for the interface in two ways. One waits for the end of a frame,
 * renders the screen's cameras into a picture, blurs a copy and shows it on a raw image. The
 * other, on request, renders a shrunken view with a helper camera and publishes it as a global
 * texture. Both blur by feeding the result of `Drawn` back into it, pass after pass.
 */
#include "view/effects/screen_blur.h"

#include <algorithm>

#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/interface/widgets.h"
#include "engine/services/device.h"
#include "view/camera/camera_mgr.h"

using engine::Camera;
using engine::Picture;

Picture Drawn(const Picture& from, const std::shared_ptr<engine::Material>& material, int pass) {
    Picture to(from.texture()->width, from.texture()->height);
    engine::Draw(from.texture(), to.texture(), material, pass);
    return to;
}

static Picture ScreenSized() { return {engine::Device().screenWidth, engine::Device().screenHeight}; }

// ---- VRN_BackGroundBlur

void VRN_BackGroundBlur::OnWake() {
    m_BlurMaterial = CoreEntry::gResLoader()->Load<engine::Material>("Shaders/UI/Gaussian Blur");
}

void VRN_BackGroundBlur::OnShown() {
    // Stays hidden until `Show` has a picture for it, so that no old content is seen or captured.
    if (Get<engine::RawImage>()) CommonTools::SetRenderActive(node(), false);
    if (engine::Device().imageEffects && engine::Shader::Find("Unlit/Transparent Colored Gaussian Blur"))
        Run(CutImage());
    else
        BalckBG();
}

void VRN_BackGroundBlur::OnHidden() {
    // `CutImage` may still be waiting for the end of the frame and would fill the pictures of a
    // hidden panel.
    StopRoutines();
    if (auto* image = Get<engine::RawImage>()) image->texture = nullptr;
    m_Rt.Release();
    rtTempA.Release();
}

engine::Routine VRN_BackGroundBlur::CutImage() {
    co_await engine::EndOfFrame();
    m_Rt = ScreenSized();
    // On failure the image stays hidden; `OnHidden` releases the picture.
    if (!DrawScreen() || !m_BlurMaterial || !Get<engine::RawImage>()) co_return;
    rtTempA = Drawn(m_Rt, nullptr, 0);
    for (int i = 0; i < blurIterations; ++i) {
        // Six iterations use sizes from 0 to 4.5 in steps of 0.9.
        m_BlurMaterial->Set("_blurSize", float(i) * 0.9f);
        for (const int pass : {0, 1}) rtTempA = Drawn(rtTempA, m_BlurMaterial, pass);
    }
    Show(rtTempA.texture(), m_GrayColor);
}

// Draws all cameras of the screen into `m_Rt`, in the order of their depth. Returns false when there is none.
bool VRN_BackGroundBlur::DrawScreen() {
    auto cameras = Camera::Enabled();
    // Cameras with a target of their own don't draw to the screen, and the reset to null below
    // would detach it.
    std::erase_if(cameras, [](const auto& camera) { return camera->target != nullptr; });
    std::ranges::stable_sort(cameras, {}, [](const auto& camera) { return camera->depth; });
    for (const auto& camera : cameras) {
        if (!camera) continue;
        camera->target = m_Rt.texture();
        camera->Render();
        // Rendering may destroy the camera.
        if (camera) camera->target = nullptr;
    }
    return !cameras.empty();
}

void VRN_BackGroundBlur::BalckBG() {
    Show(engine::NewRenderTexture("", engine::Device().screenWidth, engine::Device().screenHeight),
         {0, 0, 0, 0.7f});
}

void VRN_BackGroundBlur::Show(std::shared_ptr<engine::Texture> texture, engine::Color tint) {
    auto* image = Get<engine::RawImage>();
    if (!image) return;
    image->texture = std::move(texture);
    image->color = tint;
    CommonTools::SetRenderActive(node(), true);
}

// ---- VRN_MobileBlur

void VRN_MobileBlur::OnBegin() {
    if (!blurShader || !engine::Device().imageEffects) SetEnabled(false);
}

void VRN_MobileBlur::OnDeactivate() {
    m_blurMaterial = nullptr;
    cameraRenderTexture.Release();
    if (shaderCamera) engine::Destroy(shaderCamera.Get());
    shaderCamera = nullptr;
}

void VRN_MobileBlur::OnDo() {
    const auto* own = Get<Camera>();
    if (!isOpenBlur || !own || !blurShader || !ActiveAndEnabled()) return;
    // Keeps the shifts within the range of an int. At 4, a view of 1920 x 1080 becomes 120 x 67.
    const int halvings = std::clamp(downsample, 0, 30);
    cameraRenderTexture = Picture(own->pixelWidth() >> halvings, own->pixelHeight() >> halvings);
    DrawView(*own);
    if (!m_blurMaterial) m_blurMaterial = std::make_shared<engine::Material>(blurShader);
    // With 4 halvings, a `blurSize` of 4 gives 0.25; three iterations then use 0.25, 1.25 and
    // 2.25.
    const float size = blurSize / float(1 << halvings);
    const int first = blurType == BlurType::Sgx ? 3 : 1;
    for (int i = 0; i < blurIterations; ++i) {
        m_blurMaterial->Set("_Parameter", engine::Vec4(size + float(i), -size - float(i), 0, 0));
        for (const int pass : {first, first + 1})
            cameraRenderTexture = Drawn(cameraRenderTexture, m_blurMaterial, pass);
    }
    engine::GlobalProperties().Set("_blurTexture", cameraRenderTexture.texture());
}

void VRN_MobileBlur::DrawView(const Camera& own) {
    if (!shaderCamera) {
        shaderCamera = engine::NewObject("ShaderCamera");
        // Disabled, so that it draws just when `Render` is called.
        shaderCamera->Add<Camera>()->SetEnabled(false);
    }
    auto& camera = *shaderCamera->Get<Camera>();
    const Camera* game = IsFirstPage ? CoreEntry::gCameraMgr()->MainCamera() : nullptr;
    // Copied anew for each picture, before the mask and target are replaced.
    camera.CopyFrom(game ? *game : own);
    if (!game) camera.cullingMask = engine::LayerMask({"UI"});
    camera.target = cameraRenderTexture.texture();
    camera.Render();
    camera.target = nullptr;
}
