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

// Returns whether the line enters the mesh within this share of its length. All are in the space of the mesh.
static bool Enters(const engine::Mesh& mesh, Vec3 from, Vec3 to, double share = 1) {
    const auto hit = mesh.Tree().Enter({from, to - from});
    return hit && *hit < share;
}

// Returns whether the parts hide the player, or much of the picture because the camera is close to them or inside.
static bool AreInTheWay(const std::vector<engine::Ref<Renderer>>& parts, Vec3 camera, Vec3 player) {
    constexpr float kSides[] = {-4, -2, -0.3f, 0, 0.3f, 2, 4}, kHeights[] = {-2.5f, -0.8f, 0, 0.75f, 2.5f};
    constexpr double kClose = 0.3;  // part of the way to the player
    const Vec3 right = engine::Normalized(engine::Cross(engine::kUp, player - camera));
    const Vec3 farBehind = camera + (camera - player) * 100.0f;
    // The camera is inside if lines from there and from the player both enter the parts before they reach it.
    const bool mayBeInside = std::ranges::any_of(parts, [&](const auto& part) {
        return Enters(*part->mesh, part->node()->ToLocal(farBehind), part->node()->ToLocal(camera));
    });
    return std::ranges::any_of(parts, [&](const auto& part) {
        const engine::Mesh& mesh = *part->mesh;
        const bool countsFromBehind =
            mayBeInside || std::ranges::any_of(mesh.surfaces, &engine::Mesh::Surface::isTwoSided);
        const auto toLocal = [&](Vec3 point) { return part->node()->ToLocal(point); };
        const Vec3 eye = toLocal(camera), chest = toLocal(player);
        const Vec3 aside = toLocal(player + right) - chest, up = toLocal(player + engine::kUp) - chest;
        for (const float side : kSides)
            for (const float height : kHeights) {
                const bool isBody = std::abs(side) < 1 && std::abs(height) < 1;
                const Vec3 point = chest + aside * side + up * height;
                if (Enters(mesh, eye, point, isBody ? 1 : kClose)) return true;
                if (isBody && countsFromBehind && Enters(mesh, point, eye)) return true;
            }
        return false;
    });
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
        if (parts.empty() ? engine::StandIn().IsNeeded(*collider) : AreInTheWay(parts, camera, player))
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
