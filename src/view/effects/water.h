#pragma once
#include <vector>

#include "engine/show/camera.h"

// A surface that mirrors the scene: before a camera draws it, a camera below the water draws what it mirrors.
class CustomWater : public engine::PreDraw {
public:
    enum class WaterMode { Simple = 0, Reflective = 1 };
    void OnPreDraw(engine::Camera& camera) override;
    void OnDeactivate() override { Release(); }

    WaterMode waterMode = WaterMode::Reflective;
    int textureSize = 256;          // pixels on each side
    float clipPlaneOffset = 0.07f;  // things that reach so far above the surface are cut
    std::uint32_t reflectLayers = ~0u;
    bool SoftEdge = false;  // the shore shows through
    float SoftFactor = 0.5f;
    bool Specular = false;

    // The plane is (a, b, c, d) with ax + by + cz + d = 0.
    static engine::Mat4 CalculateReflectionMatrix(engine::Vec4 plane);

    static void Describe(engine::Class<CustomWater>& c);

private:
    void SetUp(engine::Material& water, engine::Camera& camera) const;
    WaterMode FindHardwareWaterSupport() const;
    engine::Camera& CreateWaterObjects(engine::Camera& camera);
    void DrawReflection(engine::Camera& camera, engine::Camera& mirror) const;
    engine::Vec4 CameraSpacePlane(const engine::Camera& camera, engine::Vec3 pos, engine::Vec3 normal) const;
    void Release();

    struct Pair {
        engine::Ref<engine::Camera> camera, mirror;
    };
    std::vector<Pair> m_ReflectionCameras;
    std::shared_ptr<engine::Texture> m_ReflectionTexture;
    int m_OldReflectionTextureSize = 0;
    static inline bool s_InsideWater = false;  // no water shows another one's reflection
};
