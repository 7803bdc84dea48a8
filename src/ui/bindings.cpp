#include "core/ui_sorting_order.h"
#include "engine/class.h"
#include "ui/panel_mgr.h"

void VRN_UISortingOrder::Describe(engine::Class<VRN_UISortingOrder>& c) {
    c.Name("VRN_UISortingOrder").Base<engine::Component>();
    c.Template("m_Order", &VRN_UISortingOrder::m_Order).Template("m_IsUI", &VRN_UISortingOrder::m_IsUI);
    c.Method("SetOrder", &VRN_UISortingOrder::SetOrder);
}

void RegisterUi(engine::Registry& registry) {
    registry.Add<VRN_UISortingOrder>();
    registry.Begin<UIPanelConfig>("UIPanelConfig")
        .Field("templatePath", &UIPanelConfig::templatePath)
        .Field("preload", &UIPanelConfig::preload);
    registry.Begin<PanelBase>("PanelBase").Base<engine::Component>().Property("IsShown", &PanelBase::IsShown);
    registry.Begin<PanelManager>("PanelManager")
        .Base<engine::Component>()
        .Property("PreloadList", &PanelManager::PreloadList)
        .Method("GetDialog", &PanelManager::GetDialog)
        .Method("DestroyPanel", &PanelManager::DestroyPanel)
        .Method("HideAllDialog", &PanelManager::HideAllDialog)
        .Method("HideAllPanel", &PanelManager::HideAllPanel)
        .Method("HideDialog", &PanelManager::HideDialog, {true})
        .Method("Release", &PanelManager::Release);
    registry.Begin<MainPanelMgr>("MainPanelMgr")
        .Base<PanelManager>()
        .StaticProperty("Instance", &MainPanelMgr::Instance)
        .Field("uiCamera", &MainPanelMgr::uiCamera)
        .Static("gotoPanel", &MainPanelMgr::gotoPanel);
}
