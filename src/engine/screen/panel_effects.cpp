#include "engine/screen/panel_effects.h"

#include <algorithm>

#include "engine/interface/widgets.h"
#include "engine/screen/draw_order.h"

namespace engine {
namespace {

constexpr int kFirstLayer = 17, kLastLayer = 31;  // the objects of the game have lower ones
constexpr std::uint32_t kOwnLayers = (1u << kFirstLayer) - 1;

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

// Returns the list whose borders cut the effect off; null: none does.
const RectNode* ListAround(const SceneObject& object) {
    const auto* effect = object.GetAbove<ListEffect>();
    const auto* list = effect ? effect->object()->GetAbove<ScrollView>() : nullptr;
    return list ? list->node()->AsRect() : nullptr;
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
    const DrawOrder place = DrawOrder::Of(effect);
    const bool isInFront = place.queue > 0;
    const RectNode* list = ListAround(object);

    auto group = std::ranges::find_if(Groups(), [&](const PanelEffects& g) {
        return g.camera == *camera && g.order == place.order && g.isInFront == isInFront && g.list == list;
    });
    if (group == Groups().end())
        group = Groups().insert(
            group,
            {.camera = *camera, .list = list, .order = place.order, .isInFront = isInFront, .layer = FreeLayer()});
    group->layers |= own;
    group->isPresent = true;
    return group->layer;
}

std::uint32_t PanelEffects::LayersOf(const Camera& camera) {
    std::uint32_t layers = camera.cullingMask & kOwnLayers;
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
