#include "ui/panels/scene_start.h"

#include "core/core_entry.h"
#include "engine/objects/scene.h"
#include "engine/objects/single.h"
#include "engine/show/audio.h"
#include "navigation/maps/map_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {
struct FirstScene : engine::Single<FirstScene> {
    bool bLoginPanel = true;  // the first scene of a run opens the login
};
}  // namespace

void VRN_MainUIScene::OnBegin() {
    if (MapMgr::Instance()->IsUpdating()) return;  // the game leaves this scene at once
    if (std::exchange(FirstScene::Instance()->bLoginPanel, false)) MainPanelMgr::gotoPanel("LoginPanel");
    if (engine::ActiveScene() != MapMgr::mainCityMapName) MainPanelMgr::Instance()->Init();
    PlayMusic();
}

void VRN_MainUIScene::PlayMusic() {
    auto* music = Get<engine::AudioSource>();
    CoreEntry::flags.g_CurrentSceneMusic = music;
    if (!music) return;
    music->mute = !CoreEntry::flags.bMusicToggle;
    if (!music->mute) music->Play();
}

void VRN_UILoading::OnWake() { MainPanelMgr::Instance()->ShowPanel("PanelLoadingWindow", true); }
