#include "engine/screen/draw_order.h"

#include "engine/show/renderer.h"

namespace engine {

DrawOrder DrawOrder::Of(const Component& drawn) {
    constexpr int kLastSolid = 2500, kUsual = 3000;  // solid things cover each other by their distance
    const auto* particles = dynamic_cast<const ParticleSystem*>(&drawn);
    const Renderer* renderer =
        particles ? particles->Get<ParticleRenderer>() : dynamic_cast<const Renderer*>(&drawn);
    if (!renderer) return {particles ? particles->sortingOrder : 0};
    const Material* material = renderer->materials.empty() ? nullptr : renderer->materials[0].get();
    const bool hasPlace = material && material->renderQueue > kLastSolid;
    return {renderer->sortingOrder, hasPlace ? material->renderQueue - kUsual : 0};
}

}  // namespace engine
