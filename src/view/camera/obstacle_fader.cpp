#include "view/camera/obstacle_fader.h"

#include <algorithm>

#include "core/log_mgr.h"
#include "engine/physics/physics.h"

using engine::Renderer;

void ObstacleFader::Check(engine::Vec3 player, engine::Vec3 toCamera) {
    std::erase_if(all_, [](const Faded& faded) { return !faded.renderer; });
    for (Faded& faded : all_) SetMaterialsAlpha(faded, faded.alpha);
    const auto hits = engine::Physics::RaycastAll(player, toCamera, 1000, engine::LayerMask({"tree"}));
    if (hits.empty()) return BringBack();
    for (const auto& hit : hits) {
        auto* renderer = hit.object->Get<Renderer>();
        if (!renderer) return LogMgr::LogError("{0}no renderer attached！！！", hit.object->name);
        Faded& faded = Find(*renderer);
        if (faded.away) return;  // scenery between a faded object and the camera isn't checked
        faded.away = true;
        FadeTo(faded, 0);
    }
}

void ObstacleFader::BringBack() {
    for (Faded& faded : all_)
        if (faded.renderer && std::exchange(faded.away, false)) FadeTo(faded, 1);
}

ObstacleFader::Faded& ObstacleFader::Find(Renderer& renderer) {
    const auto found = std::ranges::find(all_, engine::Ref(&renderer), &Faded::renderer);
    return found != all_.end() ? *found : all_.emplace_back(Faded{.renderer = &renderer});
}

// Fades from the current alpha to the given one within a second.
void ObstacleFader::FadeTo(Faded& faded, float alpha) {
    if (faded.tween) faded.tween->Stop();
    const auto renderer = faded.renderer;
    faded.tween = engine::Tween::On(renderer->node())->Float(faded.alpha, alpha, 1, [this, renderer](float now) {
        if (renderer) SetMaterialsAlpha(Find(*renderer), now);
    });
    if (alpha == 1)
        faded.tween->Then([this, renderer] {
            if (renderer) Restore(*renderer);
        });
}

// Called again when a change of the graphics quality has replaced the materials.
void ObstacleFader::MakeClear(Faded& faded) {
    faded.own = faded.renderer->materials;
    for (std::size_t slot = 0; slot < faded.own.size(); ++slot) {
        if (!faded.own[slot]) continue;
        const auto material = faded.own[slot]->Copy();
        if (!material->shader || material->shader->name.find("Transparent/Diffuse") == std::string::npos)
            material->shader = engine::Shader::Find("Transparent/Diffuse");
        faded.renderer->SetOwnMaterial(material, slot);
    }
    faded.clear = faded.renderer->materials;
}

void ObstacleFader::SetMaterialsAlpha(Faded& faded, float alpha) {
    faded.alpha = alpha;
    if (faded.renderer->materials != faded.clear) MakeClear(faded);
    for (const auto& material : faded.clear) {
        const std::string name = material && material->shader ? material->shader->name : "";
        if (name != "Legacy Shaders/Transparent/Diffuse" && name != "Legacy Shaders/Transparent/Cutout/Diffuse")
            continue;
        engine::Color color = material->Has("_Color") ? material->color() : engine::Color{1, 1, 1, 1};
        color.a = alpha;
        material->SetColor(color);
    }
}

void ObstacleFader::Restore(Renderer& renderer) {
    renderer.materials = Find(renderer).own;
    std::erase_if(all_, [&](const Faded& faded) { return faded.renderer == &renderer; });
}
