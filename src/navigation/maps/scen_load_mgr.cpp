#include "navigation/maps/scen_load_mgr.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_mgr.h"
#include "ui/panels/panel_mgr.h"

void VRN_ScenLoadMgr::LoadScene(const std::string& strLevel) {
    strNextLevel = strLevel;
    engine::LoadScene("VRN_SceneLoad");
    CoreEntry::gMainPanelMgr()->ShowPanel("PanelLoadingWindow");
}

void VRN_ScenLoadMgr::OnActivate() {
    CoreEntry::flags.bLoadSceneComplete = false;
    VRN_TimeScaleTool::ResetValue();  // a boss may have died in slow motion while the player left
    CoreEntry::gSceneMgr()->LoadScene(strNextLevel);
}

void VRN_ScenLoadMgr::OnRemove() {
    // No map was loaded if the client quits or goes to the login scene.
    if (engine::Quitting() || !MapMgr::Instance()->IsInMap()) return;
    CoreEntry::gMainPanelMgr()->Release();  // removes the loading panels
    CoreEntry::gMainPanelMgr()->Init();
    Fire(GE_FRIST_UI_LOADED);
}
