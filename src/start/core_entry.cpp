#include "core/core_entry.h"

#include "activities/dungeons/fuben_msg_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/buff_mgr.h"
#include "combat/skill_mgr.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/main_handler.h"
#include "core/module_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/device.h"
#include "engine/services/prefs.h"
#include "engine/show/material.h"
#include "features/growth/tranform_mgr.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/behaviour_tree_system.h"
#include "navigation/maps/scene_mgr.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "net/manager.h"
#include "script/gamedb/game_db_mgr.h"
#include "script/lua_mgr.h"
#include "sound/sound_clip_mgr.h"
#include "sound/sound_mgr.h"
#include "start/game_function.h"
#include "ui/panels/panel_mgr.h"
#include "ui/panels/ui_adapter_info.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/free_camera_mgr.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/touch_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/entity_mgr.h"
#include "world/move_msg_hub.h"
#include "world/player_display_mgr.h"
#include "world/preload_pool.h"

// ---- creating the managers

CoreEntry::Manager<engine::SceneObject> CoreEntry::MakeRoot() {
    m.root = engine::NewObject("CoreRoot");
    engine::Persist(m.root.Get());
    engine::OnResetSingles([] {
        m = {};
        flags = {};
    });
    return m.root;
}

// Creates the manager on "CoreRoot". If it is requested again while it is still waking up, `GetOrAdd` finds it
// there.
template <class T>
CoreEntry::Manager<T> CoreEntry::Make(engine::Ref<T>& slot) {
    T* made = CoreRootObj()->GetOrAdd<T>();
    return slot = made;
}

#define MANAGER(T) template CoreEntry::Manager<T> CoreEntry::Make(engine::Ref<T>&);
MANAGER(ActorLoader)
MANAGER(ActorObjectMgr)
MANAGER(AutoFightAIMgr)
MANAGER(AutoPathFindMgr)
MANAGER(BuffMgr)
MANAGER(EntityMgr)
MANAGER(EventMgr)
MANAGER(LogMgr)
MANAGER(LuaMgr)
MANAGER(MainPanelMgr)
MANAGER(NetMgr)
MANAGER(ResLoader)
MANAGER(SoundMgr)
MANAGER(TranformMgr)
MANAGER(VRN_ActorMsgMgr)
MANAGER(VRN_BaseTool)
MANAGER(VRN_CameraMgr)
MANAGER(VRN_GameActionMgr)
MANAGER(VRN_GameDBMgr)
MANAGER(VRN_GamePadMgr)
MANAGER(VRN_GameTimeMgr)
MANAGER(VRN_MainHandler)
MANAGER(VRN_PlayerDisplayMgr)
MANAGER(VRN_PreloadPoolManager)
MANAGER(VRN_SceneMgr)
MANAGER(VRN_SceneObjectPoolMgr)
#undef MANAGER

UIAdapterInfo* CoreEntry::gUIAdapterInfo() { return UIAdapterInfo::Instance(); }
VRN_SoundClipMgr* CoreEntry::SoundEffectMgr() { return VRN_SoundClipMgr::Instance(); }
MonsterLoaderMgr* CoreEntry::gMonsterPoolMgr() { return MonsterLoaderMgr::Instance(); }

// ---- start

void CoreEntry::Init() {
    engine::GlobalProperties().Set("_FOG_ON", false);
    engine::GlobalProperties().Set("DISTORT_OFF", false);
    gEventMgr()->SetEnabled(true);
    netMgr()->SetEnabled(true);
    gLogMgr()->SetEnabled(true);
    gResLoader()->SetEnabled(true);
    CoreRootObj()->GetOrAdd<VRN_GameFunction>()->netMgr = netMgr();
    SoundMgr::SetSounds(engine::Prefs::GetInt("set_sound", 1) == 1);
    flags.bMusicToggle = engine::Prefs::GetInt("set_music", 1) == 1;
    SoundMgr::SetVolume(flags.cfg_bEaxToggle || flags.bMusicToggle ? 1 : 0);
}

void CoreEntry::CoreInit() {
    engine::Device().autoRotation = true;  // only between the two landscape orientations

    WhenGone(m.baseTool);
    WhenGone(m.skills);
    WhenGone(m.buffs);
    WhenGone(m.gameDB);
    WhenGone(m.preloadPools);
    WhenGone(m.objectPools);
    WhenGone(m.behaviourTrees);
    WhenGone(m.game);
    WhenGone(m.touch);
    WhenGone(m.sceneObjects);
    VRN_MoveMsgHub::Instance()->Init();
    WhenGone(m.morph);
    WhenGone(m.playerDisplay);
    FreeCameraMgr::Instance()->Init();
}

void CoreEntry::InitUI() {
    if (flags.m_bInitUI) return;
    flags.m_bInitUI = true;
    VRN_ModuleMgr::MM()->Initialize();
}

// ---- entering and leaving fights

void CoreEntry::EnableFight(bool enabled) {
    // Before `CoreInit` some of the managers may not exist yet.
    for (engine::Component* manager :
         std::initializer_list<engine::Component*>{m.skills.Get(), m.baseTool.Get(), m.gameDB.Get(),
                                                   m.preloadPools.Get(), m.behaviourTrees.Get(), m.game.Get()})
        if (manager) manager->SetEnabled(enabled);
}

void CoreEntry::enterFight() {
    if (!m.game) return;
    FubenMsgMgr::bLoadFirstUI = true;
    gAutoAIMgr()->SetAutoFight(false);
    flags.InFightScene = true;
    EnableFight(true);
    Fire(GE_FuBen_enter);
    gTimeMgr()->SetGlobalScale(1);
}

void CoreEntry::leaveFight() {
    if (!m.game) return;
    flags.InFightScene = false;
    EnableFight(false);
    flags.m_bInitUI = false;
    gTimeMgr()->SetGlobalScale(1);
}

// ---- the player's settings

void CoreEntry::SetFrameRate(int rate) {
    if (engine::Device().platform != engine::Platform::Editor) engine::SetFrameRate(rate);
}

void CoreEntry::SetMusicToggle(bool on) {
    flags.bMusicToggle = on;
    engine::AudioSource* music = flags.g_CurrentSceneMusic.Get();
    if (!music) return;
    music->mute = !on;
    on ? music->Play() : music->Stop();
}

void CoreEntry::SetModelShow(bool show) {
    if (show == flags.bModelShow) return;
    flags.bModelShow = show;
    Fire(GE_SETTING_ACTORDISPLAYNUM);
}

// ---- the main camera

void CoreEntry::RecordMainCameraObject() {
    if (engine::Camera* camera = gCameraMgr()->MainCamera()) flags.LastMainCameraObject = camera->object();
}

engine::Camera* CoreEntry::GetMainCamera() {
    if (engine::Camera* camera = gCameraMgr()->MainCamera()) return camera;
    engine::SceneObject* last = flags.LastMainCameraObject.Get();
    return last ? last->Get<engine::Camera>() : nullptr;
}
