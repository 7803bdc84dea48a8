#include "core/ui_sorting_order.h"
#include "engine/objects/class.h"
#include "ui/panels/panel_mgr.h"

void VRN_UISortingOrder::Describe(engine::Class<VRN_UISortingOrder>& c) {
    c.Name("VRN_UISortingOrder").Base<engine::Component>();
    MEMBERS(c, Template, m_Order, m_IsUI);
    MEMBERS(c, Method, SetOrder);
}

void RegisterUi(engine::Registry& registry) {
    registry.Add<VRN_UISortingOrder>();
    auto uIPanelConfig = registry.Begin<UIPanelConfig>("UIPanelConfig");
    MEMBERS(uIPanelConfig, Field, templatePath, preload);
    registry.Begin<PanelBase>("PanelBase").Base<engine::Component>().Property("IsShown", &PanelBase::IsShown);
    auto panelManager = registry.Begin<PanelManager>("PanelManager").Base<engine::Component>();
    MEMBERS(panelManager, Property, PreloadList);
    MEMBERS(panelManager, Method, GetDialog, DestroyPanel, HideAllDialog, HideAllPanel);
    panelManager.Method("HideDialog", &PanelManager::HideDialog, {true});
    MEMBERS(panelManager, Method, Release);
    auto mainPanelMgr = registry.Begin<MainPanelMgr>("MainPanelMgr").Base<PanelManager>();
    MEMBERS(mainPanelMgr, StaticProperty, Instance);
    MEMBERS(mainPanelMgr, Field, uiCamera);
    MEMBERS(mainPanelMgr, Static, gotoPanel);
}
