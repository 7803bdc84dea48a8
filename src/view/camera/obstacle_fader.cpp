#include "view/camera/obstacle_fader.h"

#include <algorithm>
#include <cmath>

#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/physics/triangle_tree.h"

using engine::Renderer;
using engine::Vec3;

// Returns whether the mesh hides the player, or hides much of the picture because the camera is close to it.
static bool IsInTheWay(const Renderer& renderer, Vec3 camera, Vec3 player) {
    if (!renderer.mesh) return true;  // it looks like its collider
    constexpr float kSides[] = {-4, -2, -0.3f, 0, 0.3f, 2, 4}, kHeights[] = {-2.5f, -0.8f, 0, 0.75f, 2.5f};
    constexpr double kClose = 0.3;  // part of the way to the player
    const Vec3 right = engine::Normalized(engine::Cross(engine::kUp, player - camera));
    const Vec3 from = renderer.node()->ToLocal(camera);
    const bool isTwoSided = std::ranges::any_of(renderer.mesh->surfaces, &engine::Mesh::Surface::isTwoSided);
    for (const float side : kSides)
        for (const float height : kHeights) {
            const bool isBody = std::abs(side) < 1 && std::abs(height) < 1;
            const Vec3 to = renderer.node()->ToLocal(player + right * side + engine::kUp * height);
            const auto hit = renderer.mesh->Tree().Enter({from, to - from});
            if (hit && *hit < (isBody ? 1 : kClose)) return true;
            const auto back = isBody && isTwoSided ? renderer.mesh->Tree().Enter({to, from - to}) : std::nullopt;
            if (back && *back < 1) return true;
        }
    return false;
}

void ObstacleFader::Check(Vec3 camera, Vec3 player, Vec3 ahead, bool atOnce) {
    atOnce ? BringBack() : void(++lastCheck_);
    HideBetween(camera, player, atOnce);
    HideBetween(camera + ahead, player + ahead, atOnce);
}

void ObstacleFader::HideBetween(Vec3 camera, Vec3 player, bool atOnce) {
    constexpr float kNear = 0.5f;  // half the width of a player
    const std::uint32_t layer = engine::LayerMask({"tree"});
    for (const engine::Collider* collider : engine::Physics::Near(camera, player, kNear, layer)) {
        engine::SceneObject& obstacle = *collider->object();
        auto renderers = obstacle.AllBelow<Renderer>();
        std::erase_if(renderers, [&](const auto& r) { return !(layer & engine::LayerBit(r->object()->layer)); });
        if (std::ranges::any_of(renderers, [&](const auto& r) { return IsInTheWay(*r, camera, player); }))
            for (const auto& renderer : renderers) renderer->object()->GetOrAdd<ObstacleFader>()->Hide(atOnce);
        if (!renderers.empty() || obstacle.Get<ObstacleFader>()) continue;
        obstacle.Add<ObstacleFader>();  // the error is logged once for each object
        LogMgr::LogError("{0}no renderer attached！！！", obstacle.name);
    }
}

bool ObstacleFader::IsFaded(const engine::SceneObject& obstacle) {
    const auto* fader = obstacle.GetBelow<ObstacleFader>();
    return fader && fader->until_ >= lastCheck_;
}

void ObstacleFader::Hide(bool atOnce) {
    until_ = lastCheck_ + kLinger;
    SetEnabled(true);
    if (atOnce) SetMaterialsAlpha(0);
}

void ObstacleFader::OnAnimate() {
    constexpr float kSeconds = 0.2f;
    const float step = float(engine::Clock::Delta()) / kSeconds;
    SetMaterialsAlpha(std::clamp(until_ >= lastCheck_ ? alpha_ - step : alpha_ + step, 0.0f, 1.0f));
}

void ObstacleFader::SetMaterialsAlpha(float alpha) {
    auto* renderer = Get<Renderer>();
    if (!renderer) return;
    alpha_ = alpha;
    if (renderer->materials != clear_) MakeClear(*renderer);
    for (const auto& material : clear_) {
        const std::string name = material && material->shader ? material->shader->name : "";
        if (name != "Legacy Shaders/Transparent/Diffuse" && name != "Legacy Shaders/Transparent/Cutout/Diffuse")
            continue;
        engine::Color color = material->Has("_Color") ? material->color() : engine::Color{1, 1, 1, 1};
        color.a = alpha;
        material->SetColor(color);
    }
    if (alpha < 1) return;
    renderer->materials = own_;
    SetEnabled(false);
}

// Called again when a change of the graphics quality has replaced the materials.
void ObstacleFader::MakeClear(Renderer& renderer) {
    own_ = renderer.materials;
    for (std::size_t slot = 0; slot < own_.size(); ++slot) {
        if (!own_[slot]) continue;
        const auto material = own_[slot]->Copy();
        if (!material->shader || material->shader->name.find("Transparent/Diffuse") == std::string::npos)
            material->shader = engine::Shader::Find("Transparent/Diffuse");
        material->Set("_Shadow", engine::Value(1.0f));
        renderer.SetOwnMaterial(material, slot);
    }
    clear_ = renderer.materials;
}
