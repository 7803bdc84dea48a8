#include "core/ui_sorting_order.h"

#include "engine/interface/widgets.h"
#include "engine/show/renderer.h"

void VRN_UISortingOrder::SetOrder(int order, bool isUI) {
    m_Order = order;
    m_IsUI = isUI;
    if (isUI) {
        auto* canvas = object()->GetOrAdd<engine::Canvas>();
        canvas->overrideSorting = true;
        canvas->sortingOrder = order;
    } else {
        for (auto& renderer : object()->AllBelow<engine::Renderer>(engine::SceneObject::Which::All))
            renderer->sortingOrder = order;
    }
}
