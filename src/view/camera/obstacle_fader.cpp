#include "view/camera/obstacle_fader.h"

#include <algorithm>

#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"

using engine::Renderer;

void ObstacleFader::Check(engine::Vec3 camera, engine::Vec3 player, bool atOnce) {
    constexpr float kNear = 0.5f;  // half the width of a player
    const std::uint32_t layer = engine::LayerMask({"tree"});
    ++lastCheck_;
    for (const engine::Collider* collider : engine::Physics::Near(camera, player, kNear, layer)) {
        engine::SceneObject& obstacle = *collider->object();
        auto renderers = obstacle.AllBelow<Renderer>();
        std::erase_if(renderers, [&](const auto& r) { return !(layer & engine::LayerBit(r->object()->layer)); });
        for (const auto& renderer : renderers) renderer->object()->GetOrAdd<ObstacleFader>()->Hide(atOnce);
        if (!renderers.empty() || obstacle.Get<ObstacleFader>()) continue;
        obstacle.Add<ObstacleFader>();  // the error is logged once for each object
        LogMgr::LogError("{0}no renderer attached！！！", obstacle.name);
    }
}

void ObstacleFader::Hide(bool atOnce) {
    check_ = lastCheck_;
    SetEnabled(true);
    if (atOnce) SetMaterialsAlpha(0);
}

void ObstacleFader::OnAnimate() {
    constexpr float kSeconds = 0.2f;
    const float step = float(engine::Clock::Delta()) / kSeconds;
    SetMaterialsAlpha(std::clamp(check_ == lastCheck_ ? alpha_ - step : alpha_ + step, 0.0f, 1.0f));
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
