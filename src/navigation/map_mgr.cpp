#include "navigation/map_mgr.h"

#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "handlers/role_mgr.h"
#include "ui/panel_mgr.h"

void MapMgr::Init() { mCurMapType = mLastMapType = Map_None; }

void MapMgr::ChangeMapType(MapType type) {
    mLastMapType = mCurMapType;
    mCurMapType = type;
}

void MapMgr::EnterUpdateScene() {
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    CoreEntry::gResLoader()->LoadLevel("VRN_SceneAssets", 8);
}

void MapMgr::EnterInitScene() {
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/VRN_SceneLua");
}

void MapMgr::EnterLoginScene() {
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    IsLoading = true;
    CoreEntry::CoreInit();
    RoleMgr::Instance()->IsLogin = false;
    ChangeMapType(Map_Login);
    Fire(GE_BEGIN_LOADSCENE_LOGIN);
    MainPanelMgr::gotoPanel("LoginPanel");
    CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/VRN_SceneLogin");
}

void MapMgr::EnterRoleSelectScene() {
    if (IsLoading) return;
    IsLoading = true;
    ChangeMapType(Map_SelectRole);
    Fire(GE_BEGIN_LOADSCENE_CREATE_ROLE);
    MainPanelMgr::gotoPanel("UIRoleSelect");
    CoreEntry::gResLoader()->LoadLevel("Scene/allMap/ui/VRN_SceneRole");
}
