#include "engine/screen/panel_effects.h"

#include <algorithm>

#include "engine/show/renderer.h"

namespace engine {
namespace {

constexpr int kFirstLayer = 17, kLastLayer = 31;  // the objects of the game have lower ones

std::vector<Ref<Camera>>& Cameras() {
    static auto& cameras = *new std::vector<Ref<Camera>>;
    return cameras;
}
std::vector<PanelEffects>& Groups() {
    static auto& groups = *new std::vector<PanelEffects>;
    return groups;
}

// The lowest free one, so that a group keeps its layer: trails stay where they began.
int FreeLayer() {
    int layer = kFirstLayer;
    while (layer < kLastLayer && std::ranges::find(Groups(), layer, &PanelEffects::layer) != Groups().end())
        ++layer;
    return layer;
}

}  // namespace

void PanelEffects::Begin(std::vector<Ref<Camera>> cameras) {
    Cameras() = std::move(cameras);
    std::erase_if(Groups(), [](PanelEffects& group) { return !std::exchange(group.isPresent, false); });
}

int PanelEffects::LayerOf(const Component& effect) {
    const SceneObject& object = *effect.object();
    const std::uint32_t own = LayerBit(object.layer);
    const auto camera = std::ranges::find_if(Cameras(), [&](auto& c) { return c->cullingMask & own; });
    if (camera == Cameras().end()) return object.layer;
    const auto* renderer = dynamic_cast<const Renderer*>(&effect);
    if (!renderer) renderer = object.Get<Renderer>();
    const int order = renderer ? renderer->sortingOrder : 0;
    const Material* material = renderer && !renderer->materials.empty() ? renderer->materials[0].get() : nullptr;
    const ScrollView* list = material && material->Has("_MinX") ? object.GetAbove<ScrollView>() : nullptr;

    auto group = std::ranges::find_if(Groups(), [&](const PanelEffects& g) {
        return g.camera == *camera && g.order == order && g.list == list;
    });
    if (group == Groups().end())
        group = Groups().insert(group, {.camera = *camera, .list = list, .order = order, .layer = FreeLayer()});
    if (list)
        group->borders = {material->GetFloat("_MinX"), material->GetFloat("_MinY"), material->GetFloat("_MaxX"),
                          material->GetFloat("_MaxY")};
    group->layers |= own;
    group->isPresent = true;
    return group->layer;
}

std::uint32_t PanelEffects::LayersOf(const Camera& camera) {
    std::uint32_t layers = camera.cullingMask;
    for (const PanelEffects& group : Groups())
        if (group.layers & camera.cullingMask) layers |= LayerBit(group.layer);
    return layers;
}

std::vector<PanelEffects*> PanelEffects::Present() {
    std::vector<PanelEffects*> present;
    for (PanelEffects& group : Groups())
        if (group.isPresent) present.push_back(&group);
    return present;
}

}  // namespace engine
