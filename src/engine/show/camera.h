#pragma once
#include <cstdint>
#include <glm/mat4x4.hpp>
#include <optional>

#include "engine/objects/object.h"

namespace engine {

struct Texture;
class Material;
using Mat4 = glm::mat4;

struct Ray {
    Vec3 origin{0};
    Vec3 direction{kForward};  // of length 1
};

// The enabled cameras draw in each frame, after the late ticks, by `depth` and then by age, when
// `Device().imageEffects` is on. Others draw when they are told to.
class Camera : public Component {
public:
    enum class Clear { Sky, Color, Depth, Nothing };

    std::uint32_t cullingMask = ~0u;
    float depth = 0;  // the higher one draws later
    bool orthographic = false;
    float orthographicSize = 5;  // half the height of the view
    float fieldOfView = 60;      // of the height, in degrees
    float nearPlane = 0.3f;
    float farPlane = 1000;
    float fixedAspect = 0;  // width by height of the view; 0: as its picture has them
    Clear clear = Clear::Sky;
    Color background;
    bool drawsDepth = false;          // also into a texture, for shaders with soft edges
    std::shared_ptr<Texture> target;  // what it draws into; none: the screen

    int pixelWidth() const;
    int pixelHeight() const;
    float aspect() const;

    // From the world to the camera's own space (x right, y up, z forward), and from there to the picture: x and y
    // from -1 to 1, z from -1 at the near plane to 1 at the far one, all times w. Both follow its pose and
    // settings unless one is set.
    Mat4 view() const;
    Mat4 projection() const;
    void SetView(std::optional<Mat4> view) { view_ = view; }
    void SetProjection(std::optional<Mat4> projection) { projection_ = projection; }
    // The projection with another near plane, in the camera's own space: what lies where x·p + w is above 0 is
    // seen.
    Mat4 ObliqueProjection(Vec4 plane) const;

    // Screen points are pixels from the lower left; z is the distance before the camera.
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 ScreenToWorld(Vec3 screen) const;
    Ray ScreenRay(Vec2 screen) const;
    // Pose and settings, but not the target.
    void CopyFrom(const Camera& other);

    // Draws at once, also when it is disabled.
    void Render();
    static void RenderAll();  // called by the frame

    // The first enabled one on an active object tagged "MainCamera".
    static Camera* Main();
    static std::vector<Ref<Camera>> Enabled();

    void OnPresence(bool here) override;

private:
    Vec2 HalfView(float distance) const;
    void ApplyEffects();
    std::optional<Mat4> view_, projection_;
};

// A camera's own sky, in place of the scene's.
class SkyBox : public Component {
public:
    std::shared_ptr<Material> material;
};

class Light : public Component {
public:
    Color color{1, 1, 1, 1};
    float intensity = 1;
};

// Hears of each camera that is about to draw its object, which must have an enabled renderer.
class PreDraw : public Component {
public:
    virtual void OnPreDraw(Camera& camera) = 0;
    void OnPresence(bool here) override;
};

// On a camera: gets each picture that it has drawn, or that the effect before it made of one, and draws it into
// the target (picture.h).
class ImageEffect : public Component {
public:
    virtual void OnImage(const std::shared_ptr<Texture>& source, const std::shared_ptr<Texture>& target) = 0;
};

}  // namespace engine
