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
    using Materials = std::vector<std::shared_ptr<engine::Material>>;
    struct Faded {
        engine::Ref<engine::Renderer> renderer;
        Materials own = {};    // the renderer's own materials, which return after the scenery has faded in
        Materials clear = {};  // transparent copies of them
        float alpha = 1;
        bool away = false;  // faded out, or fading out
        engine::Tween::Ptr tween = {};
    };
    Faded& Find(engine::Renderer& renderer);
    void FadeTo(Faded& faded, float alpha);
    static void MakeClear(Faded& faded);
    static void SetMaterialsAlpha(Faded& faded, float alpha);
    void Restore(engine::Renderer& renderer);

    std::vector<Faded> all_;
};
