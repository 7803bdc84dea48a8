#include "ui/panels/panel_mgr.h"

#include "assets/package_cache.h"

#include "core/core_entry.h"

MainPanelMgr* MainPanelMgr::Instance() { return CoreEntry::gMainPanelMgr().Get(); }

std::vector<std::string> PanelsToPreload() {
    std::vector<std::string> templates;
    for (const auto& panel : MainPanelMgr::Instance()->PreloadList())
        if (panel->preload) templates.push_back(panel->templatePath);
    return templates;
}
