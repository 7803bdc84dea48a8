#include "engine/show/camera.h"

#include <algorithm>
#include <cmath>

#include "engine/services/device.h"

namespace engine {
namespace {
std::vector<Ref<Camera>>& EnabledOnes() {  // in the order of their activation
    static auto& enabled = *new std::vector<Ref<Camera>>;
    return enabled;
}
}  // namespace

void Camera::OnPresence(bool here) {
    if (here)
        EnabledOnes().push_back(this);
    else
        std::erase(EnabledOnes(), Ref<Camera>(this));
}

std::vector<Ref<Camera>> Camera::Enabled() {
    std::vector<Ref<Camera>> enabled;
    for (auto& camera : EnabledOnes())
        if (camera && !camera->object()->Leaving()) enabled.push_back(camera);
    return enabled;
}

Camera* Camera::Main() {
    for (auto& camera : EnabledOnes())
        if (camera && camera->object()->tag == "MainCamera" && !camera->object()->Leaving()) return camera.Get();
    return nullptr;
}

int Camera::pixelWidth() const { return Device().screenWidth; }
int Camera::pixelHeight() const { return Device().screenHeight; }

Vec2 Camera::HalfView(float distance) const {
    float height = orthographic ? orthographicSize : distance * std::tan(fieldOfView * kDegToRad / 2);
    return {height * float(pixelWidth()) / float(pixelHeight()), height};
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
    Vec3 seen = glm::conjugate(node()->rotation()) * (world - node()->position());
    Vec2 half = HalfView(seen.z);
    auto pixel = [](float at, float halfSize, int pixels) {
        return halfSize == 0 ? float(pixels) / 2 : (at / halfSize + 1) / 2 * float(pixels);
    };
    return {pixel(seen.x, half.x, pixelWidth()), pixel(seen.y, half.y, pixelHeight()), seen.z};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
    Vec2 half = HalfView(screen.z);
    Vec3 seen{(screen.x / float(pixelWidth()) * 2 - 1) * half.x,
              (screen.y / float(pixelHeight()) * 2 - 1) * half.y, screen.z};
    return node()->position() + node()->rotation() * seen;
}

Ray Camera::ScreenRay(Vec2 screen) const {
    Vec3 from = ScreenToWorld({screen, nearPlane});
    return {from, Normalized(ScreenToWorld({screen, nearPlane + 1}) - from)};
}

void Camera::CopyFrom(const Camera& other) {
    node()->SetPosition(other.node()->position());
    node()->SetRotation(other.node()->rotation());
    cullingMask = other.cullingMask;
    depth = other.depth;
    orthographic = other.orthographic;
    orthographicSize = other.orthographicSize;
    fieldOfView = other.fieldOfView;
    nearPlane = other.nearPlane;
    farPlane = other.farPlane;
}

}  // namespace engine
