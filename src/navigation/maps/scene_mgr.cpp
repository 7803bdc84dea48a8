#include "navigation/maps/scene_mgr.h"

#include "actor/actor_object_mgr.h"
#include "actor/player_data.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "combat/skill_cast_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/module_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/scene.h"
#include "engine/services/log.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "navigation/maps/map_files.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "net/manager.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_clip_mgr.h"
#include "sound/sound_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "world/actor_loader.h"
#include "world/entity_mgr.h"
#include "world/preload_pool.h"

namespace {
constexpr double kWaitForLink = 10;  // seconds: as long as one attempt to connect
constexpr double kWaitForData = 60;  // seconds
}  // namespace

void VRN_SceneMgr::OnWake() {
    engine::SceneLoaded().Add({this, &VRN_SceneMgr::OnSceneLoaded});
    events_.On(GE_INIT_DATA_LOAD, this, &VRN_SceneMgr::OnInitDataLoaded);
    events_.On(GE_CLEANUP_USER_DATA, this, &VRN_SceneMgr::OnCleanData);
}

void VRN_SceneMgr::OnRemove() { engine::SceneLoaded().Remove({this, &VRN_SceneMgr::OnSceneLoaded}); }

// ---- loading

void VRN_SceneMgr::LoadScene(const std::string& nextScene) {
    StopLoading();
    mIsLoading = true;
    mSceneLoaded = false;
    mNextScene = nextScene;
    IsAsyncDone = false;
    load_ = Run(LoadScene());
}

void VRN_SceneMgr::StopLoading() {
    load_.Stop();
    mIsLoading = false;
}

void VRN_SceneMgr::Fail(const std::string& why) {
    engine::LogError("the map can't be loaded: " + why);
    mIsLoading = false;
    MapMgr::Instance()->OnLoadFailed();
}

engine::Routine VRN_SceneMgr::LoadScene() {
    float progress = 0.01f;
    Fire(GE_LOADSCENE_PROGRESS, progress);
    co_await engine::NextFrame();

    const engine::Ref<VRN_SceneMgr> self(this);
    const std::string wanted = mNextScene;
    CoreEntry::gResLoader()->LoadSceneAsync(wanted, [self, wanted](bool, std::shared_ptr<engine::Shared>) {
        if (self && self->mNextScene == wanted) self->IsAsyncDone = true;
    });
    while (!IsAsyncDone) {
        progress = std::min(0.05f, progress + 0.01f);
        Fire(GE_LOADSCENE_PROGRESS, progress);
        co_await engine::Seconds(0.1);
    }
    while (double(progress) < 0.9) {
        progress += 0.05f;
        Fire(GE_LOADSCENE_PROGRESS, progress);
        co_await engine::NextFrame();
    }

    const std::string name = mNextScene.substr(mNextScene.rfind('/') + 1);
    const std::shared_ptr<engine::SceneLoad> load = engine::LoadSceneAsync(name);
    while (!load->done) co_await engine::NextFrame();
    if (load->failed) {
        mIsLoading = false;
        MapMgr::Instance()->OnMissingMap("the map can't be loaded: there is no scene " + name);
        co_return;
    }
    for (bool full = false; !full;) {
        full = progress >= 1;
        progress = std::min(1.0f, progress + float(engine::Clock::Delta()));
        Fire(GE_LOADSCENE_PROGRESS, progress);
        co_await engine::NextFrame();
    }
    mSceneLoaded = true;
    LoadSceneFinish();

    // The player's data may still arrive, but not without a connection.
    const double loaded = engine::Clock::Now();
    double linked = loaded;
    while (mIsLoading) {
        co_await engine::Seconds(0.1);
        const double now = engine::Clock::Now();
        if (CoreEntry::netMgr()->IsNetConnectted()) linked = now;
        const bool isLost = now - linked >= kWaitForLink;
        if (!mIsLoading || (!isLost && now - loaded < kWaitForData)) continue;
        Fail(isLost ? "the connection is lost" : "the server doesn't send MsgData_sHunmanDataLoaded");
        co_return;
    }
}

void VRN_SceneMgr::LoadSceneFinish() {
    if (!mSceneLoaded || !PlayerData::Instance()->DataIsInited()) return;
    mIsLoading = false;
    CoreEntry::flags.bLoadSceneComplete = true;
    CoreEntry::flags.lastLoadSceneCompleteTime = float(engine::Clock::Now());
    Call<&VRN_SceneMgr::PlayAudio>(0.01);
    Fire(GE_LOADSCENE_FINISH, EventParameter::Get());
}

void VRN_SceneMgr::OnCleanData() {
    mSceneLoaded = false;
    StopLoading();
}

// ---- after a scene was loaded

void VRN_SceneMgr::OnSceneLoaded(const std::string& scene) {
    LeaveScene();
    const int map = MapMgr::Instance()->GetCurSceneID();
    if (scene == "VRN_SceneLoad") return CoreEntry::gGameObjPoolMgr()->Release();
    if (map < 1) return CoreEntry::gGameObjPoolMgr()->LeaveMap();
    CoreEntry::InitUI();
    if (const auto& casts = VRN_ModuleMgr::MM()->GSkillCastMgr) casts->Enable();
    if (const auto& camera = CoreEntry::gMainPanelMgr()->uiCamera) camera->cullingMask = engine::LayerMask({"UI"});
    // Models that messages have created during the load are about to end with the loading scene.
    CoreEntry::gObjPoolMgr()->LeaveScene();
    LoadSceneObjects(map);
    Fire(GE_AFTER_LOADSCENE, map);
}

void VRN_SceneMgr::LeaveScene() {
    m_brokedObjList.clear();
    if (const auto& casts = VRN_ModuleMgr::MM()->GSkillCastMgr) casts->Disable();
}

void VRN_SceneMgr::LoadSceneObjects(int mapID) {
    CoreEntry::gActorMgr()->ClearActor();
    CoreEntry::gEntityMgr()->ClearObjs();
    CoreEntry::gObjPoolMgr()->initObjectPool();
    VRN_SceneDataMgr::Instance()->LoadSceneData();
    CoreEntry::flags.gCurrentMapDesc = ConfigDataMgr::Instance()->Map().GetMapConfig(mapID);
    CoreEntry::gSceneLoader()->LoadPlayer();
    LoadAudio();
}

// ---- music

void VRN_SceneMgr::LoadAudio() {
    CoreEntry::flags.g_CurrentSceneMusic = nullptr;
    engine::SceneObject* place = engine::Find("Audio1");
    auto* music = place ? place->Get<engine::AudioSource>() : nullptr;
    if (!music) return;
    CoreEntry::flags.g_CurrentSceneMusic = music;
    // The last map may have had the same scene, and other music.
    if (std::exchange(music_, music) == music)
        music->clip = sceneClip_;
    else
        sceneClip_ = music->clip;
    music->mute = !CoreEntry::flags.bMusicToggle;
    if (!music->mute) music->Stop();
}

void VRN_SceneMgr::PlayAudio() {
    engine::AudioSource* music = CoreEntry::flags.g_CurrentSceneMusic.Get();
    const LuaTable& map = CoreEntry::flags.gCurrentMapDesc;
    if (music && map)
        if (auto clip =
                CoreEntry::SoundEffectMgr()->GetAudioClip(SoundMgr::GetAudioPath(map.GetOr<int>("sound_id"))))
            music->clip = clip;
    CoreEntry::SetMusicToggle(CoreEntry::flags.bMusicToggle);
}

// ---- for the scripts

void VRN_SceneMgr::LoadBirth() {
    const auto* sets = MapEntities(MapMgr::Instance()->EnterMapId);
    if (!sets) return;
    for (const auto& set : *sets) {
        if (set->type != ECT_BIRTH) continue;
        for (const auto& place : set->entityList) {
            engine::SceneObject* effect =
                CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/scence/sf_effect/sf_Spawn_vfx");
            if (!effect) continue;
            const engine::Vec3 at = place->position;
            effect->node()->SetPosition({at.x, CommonTools::GetTerrainHeight(at), at.z});
            effect->node()->SetLocalScale({1, 1, 1});
            effect->node()->SetRotation({1, 0, 0, 0});
        }
    }
}

void VRN_SceneMgr::DisableMesh() {
    engine::EachComponent([](engine::Component& component) {
        if (auto* renderer = dynamic_cast<engine::Renderer*>(&component)) renderer->SetEnabled(false);
    });
}
