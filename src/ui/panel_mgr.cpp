/*
 * Gives access to the panel manager that `CoreEntry` holds.
 */
#include "ui/panel_mgr.h"

#include "core/core_entry.h"

MainPanelMgr* MainPanelMgr::Instance() { return CoreEntry::gMainPanelMgr().Get(); }
