#pragma once
#include <vector>

#include "engine/objects/single.h"
#include "engine/show/renderer.h"
#include "engine/show/tween.h"

// Fades out scenery that hides the player, and fades it in again when nothing hides the player any more.
class ObstacleFader : public engine::Single<ObstacleFader> {
public:
    void Check(engine::Vec3 player, engine::Vec3 toCamera);
    void BringBack();

private:
    struct Faded {
        engine::Ref<engine::Renderer> renderer;
        // The original shader of each material, restored after the scenery has faded in.
        std::vector<std::shared_ptr<engine::Shader>> shaders = {};
        float alpha = 1;
        bool away = false;  // faded out, or fading out
        engine::Tween::Ptr tween = {};
    };
    Faded& Find(engine::Renderer& renderer);
    void FadeTo(Faded& faded, float alpha);
    void SetMaterialsAlpha(engine::Renderer& renderer, float alpha);
    void Restore(engine::Renderer& renderer);

    std::vector<Faded> all_;
};
