/*
 * Prepares a water surface for each camera that is about to draw it. It sets the material's
 * blending, then, if the device and mode allow, renders the scene through a mirrored helper camera
 * into a texture for the material. Helpers are kept per camera and reused; switching to the simple
 * mode or deactivating the surface destroys them. A static flag stops the nested render from
 * starting reflections of its own.
 */
#include "view/effects/water.h"

#include <algorithm>
#include <utility>

#include "engine/services/device.h"
#include "engine/services/text.h"
#include "engine/show/picture.h"
#include "engine/show/renderer.h"

using engine::Camera;
using engine::Mat4;
using engine::Vec3;
using engine::Vec4;

void CustomWater::OnPreDraw(Camera& camera) {
    const auto water = Get<engine::Renderer>()->OwnMaterial();
    // Rendering the mirror camera can lead back here, for this or another surface. The check
    // precedes `inside`, so a nested return doesn't clear the flag.
    if (!water || s_InsideWater) return;
    struct Inside {
        Inside() { s_InsideWater = true; }
        ~Inside() { s_InsideWater = false; }
    } inside;
    SetUp(*water, camera);
    const bool reflects = FindHardwareWaterSupport() == WaterMode::Reflective;
    if (reflects) {
        DrawReflection(camera, CreateWaterObjects(camera));
        water->Set("_ReflectionTex", m_ReflectionTexture);
    } else {
        Release();
    }
    water->Set("ENABLE_REFLECTIVE", reflects);
}

void CustomWater::SetUp(engine::Material& water, Camera& camera) {
    enum Blend { Zero = 0, One = 1, SourceAlpha = 5, OneMinusSourceAlpha = 10 };
    // Other surfaces may need the depth, too: this one ends it only when it has just lost its own soft edges.
    if (std::exchange(hadSoftEdge_, SoftEdge) || SoftEdge) camera.drawsDepth = SoftEdge;
    // Soft water blends over what is already drawn and writes no depth; hard water replaces it.
    water.renderQueue = SoftEdge ? 3000 : 2000;
    if (SoftEdge) water.Set("_EdgeFactor", SoftFactor);
    water.Set("ENABLE_SOFTEDGE", SoftEdge);
    water.Set("RenderType", SoftEdge ? "Transparent" : "Opaque");
    water.Set("_SrcBlend", int(SoftEdge ? SourceAlpha : One));
    water.Set("_DstBlend", int(SoftEdge ? OneMinusSourceAlpha : Zero));
    water.Set("_ZWrite", SoftEdge ? 0 : 1);
    water.Set("ENABLE_SPECULAR", Specular);
}

CustomWater::WaterMode CustomWater::FindHardwareWaterSupport() const {
    return engine::Device().renderTextures ? waterMode : WaterMode::Simple;
}

// ---- the reflection

Camera& CustomWater::CreateWaterObjects(Camera& camera) {
    if (!m_ReflectionTexture || m_OldReflectionTextureSize != textureSize) {
        m_ReflectionTexture = engine::NewRenderTexture(
            engine::Format("__WaterReflection{0}", object()->InstanceId()), textureSize, textureSize);
        m_OldReflectionTextureSize = textureSize;
    }
    // Cleans up first: a mirror whose camera is gone is destroyed, and a pair without a mirror is
    // dropped, so the lookup below returns a living one.
    std::erase_if(m_ReflectionCameras, [](const Pair& pair) {
        if (!pair.camera && pair.mirror) engine::Destroy(pair.mirror->object());
        return !pair.camera || !pair.mirror;
    });
    const auto known = std::ranges::find(m_ReflectionCameras, engine::Ref(&camera), &Pair::camera);
    if (known != m_ReflectionCameras.end()) return *known->mirror;
    engine::SceneObject* made = engine::NewObject(
        engine::Format("Water Refl Camera id{0} for {1}", object()->InstanceId(), camera.object()->InstanceId()));
    auto* mirror = made->Add<Camera>();
    mirror->SetEnabled(false);
    // `UpdateCameraModes` relies on this component.
    made->Add<engine::SkyBox>();
    m_ReflectionCameras.push_back({&camera, mirror});
    return *mirror;
}

static void UpdateCameraModes(const Camera& from, Camera& to) {
    to.clear = from.clear;
    to.background = from.background;
    if (from.clear == Camera::Clear::Sky) {
        const auto* sky = from.Get<engine::SkyBox>();
        auto* ownSky = to.Get<engine::SkyBox>();
        ownSky->SetEnabled(sky && sky->material);
        if (sky && sky->material) ownSky->material = sky->material;
    }
    to.nearPlane = from.nearPlane;
    to.farPlane = from.farPlane;
    to.orthographic = from.orthographic;
    to.orthographicSize = from.orthographicSize;
    to.fieldOfView = from.fieldOfView;
    // The texture is square; without the camera's aspect the reflection would be distorted.
    to.fixedAspect = from.aspect();
}

void CustomWater::DrawReflection(Camera& camera, Camera& mirror) const {
    UpdateCameraModes(camera, mirror);
    const Vec3 pos = node()->position(), normal = engine::kUp;
    // For water at height 2 and an offset of 0.07, the mirror plane lies at 2.07, so a point at
    // height 5 lands at -0.86.
    const Mat4 reflection = CalculateReflectionMatrix(Vec4(normal, -engine::Dot(normal, pos) - clipPlaneOffset));
    mirror.SetView(camera.view() * reflection);
    // Needs the view set above, because the clip plane is expressed in the mirror's space.
    mirror.SetProjection(camera.ObliqueProjection(CameraSpacePlane(mirror, pos, normal)));
    mirror.cullingMask = reflectLayers & ~engine::LayerMask({"water"});
    mirror.target = m_ReflectionTexture;
    const Vec3 at = camera.node()->position(), angles = camera.node()->eulerAngles();
    mirror.node()->SetPosition(reflection * Vec4(at, 1));
    mirror.node()->SetRotation(engine::FromEuler({-angles.x, angles.y, angles.z}));
    mirror.Render();
    mirror.node()->SetPosition(at);
}

Mat4 CustomWater::CalculateReflectionMatrix(Vec4 plane) {
    const Vec3 normal = plane;
    Mat4 reflection(1);  // indexed by column, then by row
    // Subtracts twice the distance to the plane along the normal, which must have length 1. The
    // last row stays 0, 0, 0, 1.
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 3; ++row) reflection[column][row] -= 2 * normal[row] * plane[column];
    return reflection;
}

Vec4 CustomWater::CameraSpacePlane(const Camera& camera, Vec3 pos, Vec3 normal) const {
    // A point takes w = 1, a direction w = 0, so that the camera's translation doesn't affect the
    // normal.
    const Vec3 point = camera.view() * Vec4(pos + normal * clipPlaneOffset, 1);
    const Vec3 up = engine::Normalized(camera.view() * Vec4(normal, 0));
    return Vec4(up, -engine::Dot(point, up));
}

void CustomWater::Release() {
    m_ReflectionTexture = nullptr;
    // The mirrors are objects of their own and don't disappear with the water.
    for (const Pair& pair : std::exchange(m_ReflectionCameras, {}))
        if (pair.mirror) engine::Destroy(pair.mirror->object());
}
