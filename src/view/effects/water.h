#pragma once
#include <vector>

#include "engine/show/camera.h"

// A water surface that reflects the scene. Before a camera draws the surface, a second camera below the water
// draws the reflection.
class CustomWater : public engine::PreDraw {
public:
    enum class WaterMode { Simple = 0, Reflective = 1 };
    void OnPreDraw(engine::Camera& camera) override;
    void OnDeactivate() override { Release(); }

    WaterMode waterMode = WaterMode::Reflective;
    int textureSize = 256;          // of the reflection, in pixels on each side
    float clipPlaneOffset = 0.07f;  // height above the surface; the reflection leaves out everything below it
    std::uint32_t reflectLayers = ~0u;
    bool SoftEdge = false;  // fades the water out towards the shore
    float SoftFactor = 0.5f;
    bool Specular = false;

    // The plane is (a, b, c, d) with ax + by + cz + d = 0.
    static engine::Mat4 CalculateReflectionMatrix(engine::Vec4 plane);

    static void Describe(engine::Class<CustomWater>& c);

private:
    void SetUp(engine::Material& water, engine::Camera& camera);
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
    bool hadSoftEdge_ = false;                 // when it was last drawn
    static inline bool s_InsideWater = false;  // a reflection is being drawn: it shows no other reflections
};
