#include "view/camera/obstacle_fader.h"

#include <algorithm>
#include <cmath>

#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/physics/triangle_tree.h"
#include "engine/screen/stand_ins.h"
#include "engine/show/renderer.h"

using engine::Renderer;
using engine::Vec3;

// Returns whether the line meets the front of the part within this share of its length.
static bool Enters(const Renderer& part, Vec3 from, Vec3 to, double share = 1) {
    const Vec3 start = part.node()->ToLocal(from);
    const auto hit = part.mesh->Tree().Enter({start, part.node()->ToLocal(to) - start});
    return hit && *hit < share;
}

// Returns whether the part hides the player, or hides much of the picture because the camera is close to it.
static bool IsInTheWay(const Renderer& part, Vec3 camera, Vec3 player) {
    constexpr float kSides[] = {-4, -2, -0.3f, 0, 0.3f, 2, 4}, kHeights[] = {-2.5f, -0.8f, 0, 0.75f, 2.5f};
    constexpr double kClose = 0.3;  // part of the way to the player
    const Vec3 right = engine::Normalized(engine::Cross(engine::kUp, player - camera));
    const bool isTwoSided = std::ranges::any_of(part.mesh->surfaces, &engine::Mesh::Surface::isTwoSided);
    for (const float side : kSides)
        for (const float height : kHeights) {
            const bool isBody = std::abs(side) < 1 && std::abs(height) < 1;
            const Vec3 point = player + right * side + engine::kUp * height;
            if (Enters(part, camera, point, isBody ? 1 : kClose)) return true;
            if (isBody && isTwoSided && Enters(part, point, camera)) return true;
        }
    return false;
}

// Returns whether the camera is inside a house, and the player outside: the house is above the camera and between
// the two. In a cave, it is also on the other side of the player.
static bool IsCameraInside(const std::vector<engine::Ref<Renderer>>& house, Vec3 camera, Vec3 player) {
    constexpr float kFar = 100;
    const auto enters = [&](Vec3 from, Vec3 to) {
        return std::ranges::any_of(house, [&](const auto& part) { return Enters(*part, from, to); });
    };
    const Vec3 way = player - camera, onwards(way.x, std::abs(way.y), way.z);
    return enters(camera + engine::kUp * kFar, camera) && enters(player, camera) &&
           !enters(player, player + onwards * kFar);
}

void ObstacleFader::Check(Vec3 camera, Vec3 player, Vec3 ahead, bool atOnce) {
    atOnce ? BringBack() : void(++lastCheck_);
    HideBetween(camera, player, atOnce);
    HideBetween(camera + ahead, player + ahead, atOnce);
}

void ObstacleFader::HideBetween(Vec3 camera, Vec3 player, bool atOnce) {
    constexpr float kNear = 0.5f;  // half the width of a player
    const std::uint32_t layer = engine::LayerMask({"tree"});
    const auto isPart = [&](const engine::SceneObject& object) { return layer & engine::LayerBit(object.layer); };
    for (const engine::Collider* collider : engine::Physics::Near(camera, player, kNear, layer)) {
        engine::SceneObject& obstacle = *collider->object();
        auto parts = obstacle.AllBelow<Renderer>();
        std::erase_if(parts, [&](const auto& part) { return !isPart(*part->object()); });
        if (parts.empty()) {
            if (obstacle.Get<ObstacleFader>()) continue;
            obstacle.Add<ObstacleFader>();  // the error is logged once for each object
            LogMgr::LogError("{0}no renderer attached！！！", obstacle.name);
            continue;
        }
        std::erase_if(parts, [](const auto& part) { return !part->mesh || !part->visible || !part->enabled(); });
        const auto isInTheWay = [&](const auto& part) { return IsInTheWay(*part, camera, player); };
        if (parts.empty() ? engine::StandIn().IsNeeded(*collider)
                          : std::ranges::any_of(parts, isInTheWay) || IsCameraInside(parts, camera, player))
            obstacle.node()->EachBelow([&](engine::Node& part) {
                if (isPart(*part.Owner())) part.Owner()->GetOrAdd<ObstacleFader>()->Hide(atOnce);
            });
    }
}

bool ObstacleFader::IsFaded(const engine::SceneObject& obstacle) {
    const auto* fader = obstacle.GetBelow<ObstacleFader>();
    return fader && fader->until_ >= lastCheck_;
}

void ObstacleFader::Hide(bool atOnce) {
    until_ = lastCheck_ + kLinger;
    SetEnabled(true);
    if (atOnce) object()->opacity = 0;
}

void ObstacleFader::OnAnimate() {
    constexpr float kSeconds = 0.2f;
    const float step = float(engine::Clock::Delta()) / kSeconds;
    float& opacity = object()->opacity;
    opacity = std::clamp(until_ >= lastCheck_ ? opacity - step : opacity + step, 0.0f, 1.0f);
    SetEnabled(opacity < 1);
}
