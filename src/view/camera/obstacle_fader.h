#pragma once
#include <vector>

#include "engine/objects/single.h"
#include "engine/show/renderer.h"
#include "engine/show/tween.h"

// Scenery that hides the player fades, and comes back when nothing hides him any more.
class ObstacleFader : public engine::Single<ObstacleFader> {
public:
    void Check(engine::Vec3 player, engine::Vec3 toCamera);
    void BringBack();

private:
    struct Faded {
        engine::Ref<engine::Renderer> renderer;
        std::shared_ptr<engine::Shader> shader = {};  // its own, given back in the end
        float alpha = 1;
        bool away = false;  // or on its way there
        engine::Tween::Ptr tween = {};
    };
    Faded& Find(engine::Renderer& renderer);
    void FadeTo(Faded& faded, float alpha);
    void SetMaterialsAlpha(engine::Renderer& renderer, float alpha);
    void Restore(engine::Renderer& renderer);

    std::vector<Faded> all_;
};
