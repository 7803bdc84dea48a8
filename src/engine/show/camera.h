#pragma once
#include <cstdint>

#include "engine/objects/object.h"

namespace engine {

struct Ray {
    Vec3 origin{0};
    Vec3 direction{kForward};  // of length 1
};

class Camera : public Component {
public:
    std::uint32_t cullingMask = ~0u;
    float depth = 0;  // the higher one draws later
    bool orthographic = false;
    float orthographicSize = 5;  // half the height of the view
    float fieldOfView = 60;      // of the height, in degrees
    float nearPlane = 0.3f;
    float farPlane = 1000;

    int pixelWidth() const;
    int pixelHeight() const;

    // Screen points are pixels from the lower left; z is the distance before the camera.
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 ScreenToWorld(Vec3 screen) const;
    Ray ScreenRay(Vec2 screen) const;
    void CopyFrom(const Camera& other);  // pose and settings

    // The first enabled one on an active object tagged "MainCamera".
    static Camera* Main();
    static std::vector<Ref<Camera>> Enabled();

    void OnPresence(bool here) override;

private:
    Vec2 HalfView(float distance) const;
};

}  // namespace engine
