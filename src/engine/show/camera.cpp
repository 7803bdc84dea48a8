/*
 * Converts between the world and a camera's picture, and runs the drawing of the cameras. A matrix
 * that was set replaces the one derived from pose and settings, in the conversions as well as in
 * `view` and `projection`. `RenderAll` takes the enabled cameras by depth; for each, `Render`
 * first calls the `PreDraw` listeners, and then `ApplyEffects` records the drawing and passes the
 * picture through the effects. Listeners and effects are foreign code that may destroy objects, so
 * references are tested again after such calls.
 */
#include "engine/show/camera.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/world.h"
#include "engine/services/device.h"
#include "engine/show/picture.h"
#include "engine/show/renderer.h"

namespace engine {
namespace {
std::vector<Ref<PreDraw>>& Listeners() {
    static auto& listeners = *new std::vector<Ref<PreDraw>>;
    return listeners;
}
std::vector<Ref<Camera>>& EnabledOnes() {  // cameras in the order of their activation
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

// Returns a copy without empty references or objects that are leaving, so callers can loop over it
// while cameras come and go.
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

int Camera::pixelWidth() const { return target ? target->width : Device().screenWidth; }
int Camera::pixelHeight() const { return target ? target->height : Device().screenHeight; }
float Camera::aspect() const {
    return fixedAspect > 0 ? fixedAspect : float(pixelWidth()) / float(std::max(pixelHeight(), 1));
}

// ---- from the world to the picture

Vec2 Camera::HalfView(float distance) const {
    // At 60 degrees and distance 10 the half height is 10 * tan(30°), about 5.77. An orthographic
    // view has the same size at any distance.
    const float height = orthographic ? orthographicSize : distance * std::tan(fieldOfView * kDegToRad / 2);
    return {height * aspect(), height};
}

Mat4 Camera::view() const {
    if (view_) return *view_;
    const Quat turn = glm::conjugate(node()->rotation());
    Mat4 view = glm::mat4_cast(turn);
    // The view undoes the pose, so the position is negated and turned back: an unturned camera at
    // (0, 0, -10) sees the world's origin at z = 10.
    view[3] = Vec4(turn * -node()->position(), 1);
    return view;
}

Mat4 Camera::projection() const {
    if (projection_) return *projection_;
    const Vec2 half = HalfView(1);
    const float depth = farPlane - nearPlane;
    Mat4 projection(0);  // by columns
    projection[0][0] = 1 / half.x;
    projection[1][1] = 1 / half.y;
    if (orthographic) {
        projection[2][2] = 2 / depth;
        projection[3] = {0, 0, -(farPlane + nearPlane) / depth, 1};
    } else {
        // The 1 copies z into w, and the division by w then shrinks distant things. With planes at
        // 1 and 3, z becomes 2z - 3: at 1 that is -1 / 1 = -1, at 3 it is 3 / 3 = 1.
        projection[2] = {0, 0, (farPlane + nearPlane) / depth, 1};
        projection[3][2] = -2 * farPlane * nearPlane / depth;
    }
    return projection;
}

Mat4 Camera::ObliqueProjection(Vec4 plane) const {
    // With another near plane, the far plane tilts, too. The factor is chosen so that the view's corner that is
    // farthest behind the new near plane is still visible.
    const Mat4 rows = glm::transpose(projection());
    // The plane in the projection's space. The signs of its x and y pick the corner of the far
    // plane that lies farthest along its normal.
    const Vec4 across = glm::transpose(glm::inverse(projection())) * plane;
    const auto side = [](float v) { return v < 0 ? -1.0f : 1.0f; };
    const Vec4 corner = glm::inverse(projection()) * Vec4(side(across.x), side(across.y), 1, 1);
    Mat4 oblique = rows;
    // The new z is a multiple of the plane's value minus w, so z / w is -1 exactly on the plane.
    // The multiple makes z equal to w at `corner`, which puts that corner on the far limit.
    oblique[2] = plane * (2 * glm::dot(rows[3], corner) / glm::dot(plane, corner)) - rows[3];
    return glm::transpose(oblique);
}

Vec3 Camera::WorldToScreen(Vec3 world) const {
    const Vec3 seen =
        view_ ? Vec3(*view_ * Vec4(world, 1)) : glm::conjugate(node()->rotation()) * (world - node()->position());
    const Vec2 size{pixelWidth(), pixelHeight()};
    if (projection_) {
        const Vec4 drawn = *projection_ * Vec4(seen, 1);
        return {(Vec2(drawn) / drawn.w + 1.0f) / 2.0f * size, seen.z};
    }
    const Vec2 half = HalfView(seen.z);
    const auto pixel = [](float at, float halfSize, float pixels) {
        // At distance 0 a perspective view has no size, so the point goes to the middle instead of
        // dividing by zero. Otherwise, 2.5 of a half size of 5 on 800 pixels gives (0.5 + 1) / 2 *
        // 800 = 600. Behind a perspective camera the half size is negative, which mirrors x and y;
        // the negative z tells such points apart.
        return halfSize == 0 ? pixels / 2 : (at / halfSize + 1) / 2 * pixels;
    };
    return {pixel(seen.x, half.x, size.x), pixel(seen.y, half.y, size.y), seen.z};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
    const Vec2 at = Vec2(screen) / Vec2(pixelWidth(), pixelHeight()) * 2.0f - 1.0f;
    Vec3 seen{at * HalfView(screen.z), screen.z};
    if (projection_) {
        // Solve the projection for x and y at this distance.
        const Mat4 rows = glm::transpose(*projection_);
        // A point appears at `at.x` when row 0 times the point equals `at.x` times w, which is row
        // 3 times the point. The difference of the rows must therefore give 0, and likewise for y.
        // With z known, two linear equations for x and y remain.
        const Vec4 x = rows[0] - at.x * rows[3], y = rows[1] - at.y * rows[3];
        const glm::mat2 both{x.x, y.x, x.y, y.y};
        seen = {glm::inverse(both) * -Vec2(x.z * screen.z + x.w, y.z * screen.z + y.w), screen.z};
    }
    if (view_) return glm::inverse(*view_) * Vec4(seen, 1);
    return node()->position() + node()->rotation() * seen;
}

Ray Camera::ScreenRay(Vec2 screen) const {
    // Two points under the same pixel, 1 apart in depth, give the direction. This suits both kinds
    // of view: orthographic rays start at different places and run parallel.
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
    fixedAspect = other.fixedAspect;
    clear = other.clear;
    background = other.background;
    drawsDepth = other.drawsDepth;
    // Absent matrices are copied, too: if the other camera has none set, this one follows its pose
    // and settings again.
    view_ = other.view_;
    projection_ = other.projection_;
}

// ---- drawing

void PreDraw::OnPresence(bool here) {
    if (here)
        Listeners().push_back(this);
    else
        std::erase(Listeners(), Ref<PreDraw>(this));
}

void Camera::Render() {
    if (!Device().imageEffects) return;
    const Ref<Camera> self = this;
    // A copy, because a listener may enable or disable others, which changes the shared list
    // during the loop.
    const auto listeners = Listeners();
    for (const auto& listener : listeners) {
        if (!self) return;
        // The layer's bit must be set in the mask: a mask of 8 lets only layer 3 through.
        if (!listener || !(cullingMask >> listener->object()->layer & 1)) continue;
        const auto* renderer = listener->Get<Renderer>();
        if (renderer && renderer->enabled() && renderer->visible)
            GuardOn(*listener, "OnPreDraw", [&] { listener->OnPreDraw(*this); });
    }
    if (self) ApplyEffects();
}

// Each effect draws into a picture that the next effect gets as its source; the last one draws into the target.
void Camera::ApplyEffects() {
    auto effects = object()->GetAll<ImageEffect>();
    std::erase_if(effects, [](const auto& effect) { return !effect->ActiveAndEnabled(); });
    // Target and size are read before any effect runs. The loop then needs only local values and
    // works even if an effect destroys the camera.
    const auto goal = target;
    const int width = pixelWidth(), height = pixelHeight();
    Picture drawn;
    if (!effects.empty()) drawn = Picture(width, height);
    Record({.camera = this, .target = effects.empty() ? goal : drawn.texture()});
    for (std::size_t i = 0; i < effects.size(); ++i) {
        const bool last = i + 1 == effects.size();
        // With two effects, the first draws from `drawn` into `next`, which becomes `drawn` for
        // the second; that one draws into `goal` and needs no further picture.
        Picture next = last ? Picture() : Picture(width, height);
        if (const auto& effect = effects[i])
            GuardOn(*effect, "OnImage", [&] { effect->OnImage(drawn.texture(), last ? goal : next.texture()); });
        drawn = std::move(next);
    }
}

void Camera::RenderAll() {
    if (!Device().imageEffects) return;
    auto cameras = Enabled();
    // The stable sort keeps the order of activation among equal depths. It may follow the
    // references unchecked, since `Enabled` has just left out the empty ones.
    std::stable_sort(cameras.begin(), cameras.end(),
                     [](const auto& a, const auto& b) { return a->depth < b->depth; });
    // Tested again, because callbacks during an earlier camera's drawing may have destroyed this
    // one.
    for (const auto& camera : cameras)
        if (camera) camera->Render();
}

}  // namespace engine
