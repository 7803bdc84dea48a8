#include "engine/class.h"
#include "ui/ui_sorting_order.h"

void VRN_UISortingOrder::Describe(engine::Class<VRN_UISortingOrder>& c) {
    c.Name("VRN_UISortingOrder").Base<engine::Component>();
    c.Field("m_Order", &VRN_UISortingOrder::m_Order).Field("m_IsUI", &VRN_UISortingOrder::m_IsUI);
    c.Method("SetOrder", &VRN_UISortingOrder::SetOrder);
}

void RegisterUi(engine::Registry& registry) { registry.Add<VRN_UISortingOrder>(); }
