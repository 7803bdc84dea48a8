#pragma once
#include <cstdint>
#include <glm/mat4x4.hpp>
#include <optional>

#include "engine/objects/object.h"
#include "engine/show/visible.h"

namespace engine {

struct Texture;
class Material;
using Mat4 = glm::mat4;

struct Ray {
    Vec3 origin{0};
    Vec3 direction{kForward};  // of length 1
};

// When `Device().imageEffects` is on, all enabled cameras draw in each frame, after the late ticks, ordered by
// `depth` and then by when they were enabled. Disabled cameras draw only when `Render` is called.
class Camera : public Component {
public:
    enum class Clear { Sky, Color, Depth, Nothing };

    std::uint32_t cullingMask = ~0u;
    float depth = 0;  // cameras with a higher depth draw later
    bool orthographic = false;
    float orthographicSize = 5;  // half the height of the view
    float fieldOfView = 60;      // vertical angle of view, in degrees
    float nearPlane = 0.3f;
    float farPlane = 1000;
    float fixedAspect = 0;  // width / height of the view; 0: that of the target
    Clear clear = Clear::Sky;
    Color background;
    bool drawsDepth = false;          // also draws a depth texture, for shaders with soft edges
    std::shared_ptr<Texture> target;  // the texture it draws into; null: the screen

    int pixelWidth() const;
    int pixelHeight() const;
    float aspect() const;

    // `view` transforms a point of the world into the camera's own space: x right, y up, z forward. `projection`
    // transforms it from there into the picture: x and y from -1 to 1, z from -1 at the near plane to 1 at the far
    // plane, all multiplied by w. Both follow the camera's pose and settings unless a matrix is set.
    Mat4 view() const;
    Mat4 projection() const;
    void SetView(std::optional<Mat4> view) { view_ = view; }
    void SetProjection(std::optional<Mat4> projection) { projection_ = projection; }
    // Returns the projection with another near plane, given in the camera's own space: points p with plane.xyz · p
    // + plane.w > 0 are visible.
    Mat4 ObliqueProjection(Vec4 plane) const;

    // Screen points are pixels from the lower left; z is the distance in front of the camera.
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 ScreenToWorld(Vec3 screen) const;
    Ray ScreenRay(Vec2 screen) const;
    // Copies the pose and settings of the other camera, but not its target.
    void CopyFrom(const Camera& other);

    // Draws at once, even when the camera is disabled. Does nothing while `Device().imageEffects` is off.
    void Render();
    static void RenderAll();  // called by the frame

    // Returns the first enabled camera on an active object tagged "MainCamera".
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
    float range = 0;  // metres that a lamp lights around it; 0: a sun, which lights everything from one side
    bool forFigures = false;  // lights no scenery while there is another light
    void OnPresence(bool here) override { Visible::Set(*this, here); }
};

// Marks a scene of its own, which a panel shows: its lights don't reach the map.
class SmallScene : public Component {};

// `OnPreDraw` is called before a camera draws the object. The object needs an enabled, visible renderer.
class PreDraw : public Component {
public:
    virtual void OnPreDraw(Camera& camera) = 0;
    void OnPresence(bool here) override;
};

// An effect on a camera's object. It gets the picture that the camera has drawn, or the result of the effect
// before it, and draws its own result into `target`, for example with `Draw` (picture.h).
class ImageEffect : public Component {
public:
    virtual void OnImage(const std::shared_ptr<Texture>& source, const std::shared_ptr<Texture>& target) = 0;
};

}  // namespace engine
