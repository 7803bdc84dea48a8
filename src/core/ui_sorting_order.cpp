#include "core/ui_sorting_order.h"

#include <algorithm>
#include <limits>

#include "engine/interface/widgets.h"
#include "engine/show/renderer.h"

void VRN_UISortingOrder::SetOrderBelow(engine::SceneObject& object, int order, bool same) {
    if (order < 1) return;
    const auto parts = object.AllBelow<VRN_UISortingOrder>();
    int lowest = std::numeric_limits<int>::max();
    for (const auto& part : parts) lowest = std::min(lowest, part->m_Order);
    for (const auto& part : parts) part->SetOrder(same ? order : order + part->m_Order - lowest, false);
}

void VRN_UISortingOrder::SetOrder(int order, bool isUI) {
    m_Order = order;
    m_IsUI = isUI;
    SetOrder();
}

void VRN_UISortingOrder::SetOrder() {
    if (m_IsUI) {
        auto* canvas = object()->GetOrAdd<engine::Canvas>();
        canvas->overrideSorting = true;
        canvas->sortingOrder = m_Order;
    } else {
        constexpr auto kAll = engine::SceneObject::Which::All;
        for (auto& renderer : object()->AllBelow<engine::Renderer>(kAll)) renderer->sortingOrder = m_Order;
        for (auto& particles : object()->AllBelow<engine::ParticleSystem>(kAll)) particles->sortingOrder = m_Order;
    }
}
