#include "ui/ui_sorting_order.h"

#include "engine/log.h"

void VRN_UISortingOrder::SetOrder(int order, bool isUI) {
    m_Order = order;
    m_IsUI = isUI;
    NOT_BUILT();  // the renderers and canvases themselves
}
