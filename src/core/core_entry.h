#pragma once
#include <map>
#include <memory>

#include "core/singleton_component.h"
#include "engine/objects/object.h"
#include "lua/lua_handle.h"

namespace engine {
class AudioSource;
class Camera;
}  // namespace engine

class ActorLoader;
class ActorObjectMgr;
class AutoFightAIMgr;
class AutoPathFindMgr;
class BuffMgr;
class EntityMgr;
class EventMgr;
class LuaMgr;
class MainPanelMgr;
class MonsterLoaderMgr;
class NetMgr;
class ResLoader;
class SoundMgr;
class TranformMgr;
class UIAdapterInfo;
class VRN_ActorMsgMgr;
class VRN_BaseTool;
class VRN_BehaviourTreeSystem;
class VRN_CameraMgr;
class VRN_GameActionMgr;
class VRN_GameDBMgr;
class VRN_GamePadMgr;
class VRN_GameTimeMgr;
class VRN_MainHandler;
class VRN_PlayerDisplayMgr;
class VRN_PreloadPoolManager;
class VRN_SceneMgr;
class VRN_SceneObjectPoolMgr;
class VRN_SkillMgr;
class VRN_SoundClipMgr;
class VRN_TouchMgr;

// Flags that native code and scripts share. They last for the whole run.
struct CoreFlags {
    bool m_bInitUI = false;  // set by `InitUI`, cleared by `leaveFight`
    bool m_bUseDistort = false;
    bool m_bUseExEff = false;  // load the "_test" variant of an effect's template if there is one
    bool mAutoTarget = false;
    bool GameStart = true;
    engine::Ref<engine::AudioSource> g_CurrentSceneMusic;
    bool bMusicToggle = true;    // to change it, call `SetMusicToggle`
    bool cfg_bEaxToggle = true;  // sound effects are on
    bool cfg_bQualityToggle = true;
    std::map<int, bool> cfg_bPushToggles;
    bool bModelShow = true;  // show the models of other players; to change it, call `SetModelShow`
    float lastLoadSceneCompleteTime = 0;
    bool bLoadSceneComplete = true;
    bool InFightScene = false;
    LuaTable gCurrentMapDesc;  // the current map's configuration row
    engine::Ref<engine::SceneObject> LastMainCameraObject;
};

// The hub: `CoreEntry::gEventMgr()->…` gives access to a manager. The managers are components of the persistent
// object "CoreRoot", and the first access creates them. Main thread only. When a manager wakes, `CoreEntry::Init`
// may not have run yet.
class CoreEntry : public VRN_SingletonComponent<CoreEntry> {
public:
    template <class T>
    using Manager = const engine::Ref<T>&;

    static Manager<engine::SceneObject> CoreRootObj() { return m.root.IsSet() ? m.root : MakeRoot(); }

    static Manager<EventMgr> gEventMgr() { return WhenEmpty(m.events); }
    static Manager<LogMgr> gLogMgr() { return WhenEmpty(m.log); }
    static Manager<VRN_GameTimeMgr> gTimeMgr() { return WhenEmpty(m.time); }
    static Manager<VRN_GameTimeMgr> Helper() { return gTimeMgr(); }
    static Manager<VRN_GameActionMgr> gGameMgr() { return WhenEmpty(m.game); }
    static Manager<ActorObjectMgr> gActorMgr() { return WhenEmpty(m.actors); }
    static Manager<EntityMgr> gEntityMgr() { return WhenEmpty(m.entities); }
    static Manager<ActorLoader> gSceneLoader() { return WhenEmpty(m.sceneLoader); }
    static Manager<BuffMgr> gBuffMgr() { return WhenEmpty(m.buffs); }
    static Manager<VRN_CameraMgr> gCameraMgr() { return WhenEmpty(m.cameras); }
    static Manager<VRN_BaseTool> gBaseTool() { return WhenEmpty(m.baseTool); }
    static Manager<MainPanelMgr> gMainPanelMgr() { return WhenEmpty(m.panels); }
    static Manager<LuaMgr> gLuaMgr() { return WhenEmpty(m.lua); }
    static Manager<ResLoader> gResLoader() { return WhenEmpty(m.resources); }
    static Manager<NetMgr> netMgr() { return WhenEmpty(m.net); }
    static Manager<VRN_GamePadMgr> gJoystickMgr() { return WhenEmpty(m.joystick); }
    static Manager<VRN_MainHandler> gMainHandler() { return WhenEmpty(m.mainHandler); }
    static Manager<VRN_PlayerDisplayMgr> gPlayerDisplayerMgr() { return WhenEmpty(m.playerDisplay); }
    static Manager<AutoPathFindMgr> gAutoPathFindMgr() { return WhenEmpty(m.autoPathFind); }
    static Manager<VRN_ActorMsgMgr> gSceneObjMgr() { return WhenEmpty(m.sceneObjects); }
    static Manager<TranformMgr> gMorphMgr() { return WhenEmpty(m.morph); }

    // These are created again when they have been destroyed.
    static Manager<SoundMgr> gAudioMgr() { return WhenGone(m.audio); }
    static Manager<VRN_GameDBMgr> gGameDBMgr() { return WhenGone(m.gameDB); }
    static Manager<VRN_SceneObjectPoolMgr> gGameObjPoolMgr() { return WhenGone(m.objectPools); }
    // These return null while "CoreRoot" doesn't exist.
    static Manager<AutoFightAIMgr> gAutoAIMgr() { return m.root ? WhenGone(m.autoFight) : m.autoFight; }
    static Manager<VRN_SceneMgr> gSceneMgr() { return m.root ? WhenGone(m.scenes) : m.scenes; }

    // These return null until `CoreInit` has created the managers.
    static Manager<VRN_SkillMgr> gSkillMgr() { return m.skills; }
    static Manager<VRN_PreloadPoolManager> gObjPoolMgr() { return m.preloadPools; }
    static Manager<VRN_BehaviourTreeSystem> gBehaviourTreeSystem() { return m.behaviourTrees; }
    static Manager<VRN_TouchMgr> eventTouchComponent() { return m.touch; }

    // These aren't components.
    static UIAdapterInfo* gUIAdapterInfo();
    static VRN_SoundClipMgr* SoundEffectMgr();
    static MonsterLoaderMgr* gMonsterPoolMgr();

    void Init() override;
    void OnRemove() override {}  // nothing to do: all state is static, and the managers outlive this component

    static void CoreInit();  // runs each time the login scene is entered; creates only missing managers
    static void InitUI();    // called after a map scene has loaded
    static bool GetInitUI() { return flags.m_bInitUI; }
    static void enterFight();
    static void leaveFight();

    static void SetFrameRate(int rate);  // does nothing in the editor
    static void SetUIFrameRate() {}
    static void SetBattleFrameRate() {}
    static bool IsMobaGamePlay() { return false; }
    static void RecordMainCameraObject();
    static engine::Camera* GetMainCamera();

    static void SetMusicToggle(bool on);  // also starts or stops the scene's music
    static void SetModelShow(bool show);

    static inline CoreFlags flags;

    static void Describe(engine::Class<CoreEntry>& c);

private:
    struct Managers {
        engine::Ref<engine::SceneObject> root;
        engine::Ref<EventMgr> events;
        engine::Ref<LogMgr> log;
        engine::Ref<VRN_GameTimeMgr> time;
        engine::Ref<VRN_GameActionMgr> game;
        engine::Ref<ActorObjectMgr> actors;
        engine::Ref<EntityMgr> entities;
        engine::Ref<ActorLoader> sceneLoader;
        engine::Ref<BuffMgr> buffs;
        engine::Ref<VRN_CameraMgr> cameras;
        engine::Ref<VRN_BaseTool> baseTool;
        engine::Ref<MainPanelMgr> panels;
        engine::Ref<LuaMgr> lua;
        engine::Ref<ResLoader> resources;
        engine::Ref<NetMgr> net;
        engine::Ref<VRN_GamePadMgr> joystick;
        engine::Ref<VRN_MainHandler> mainHandler;
        engine::Ref<VRN_PlayerDisplayMgr> playerDisplay;
        engine::Ref<AutoPathFindMgr> autoPathFind;
        engine::Ref<VRN_ActorMsgMgr> sceneObjects;
        engine::Ref<TranformMgr> morph;
        engine::Ref<SoundMgr> audio;
        engine::Ref<VRN_GameDBMgr> gameDB;
        engine::Ref<VRN_SceneObjectPoolMgr> objectPools;
        engine::Ref<AutoFightAIMgr> autoFight;
        engine::Ref<VRN_SceneMgr> scenes;
        engine::Ref<VRN_SkillMgr> skills;
        engine::Ref<VRN_PreloadPoolManager> preloadPools;
        engine::Ref<VRN_BehaviourTreeSystem> behaviourTrees;
        engine::Ref<VRN_TouchMgr> touch;
    };
    static inline Managers m;

    // start/core_entry.cpp instantiates this for each manager, so that this header doesn't have to include theirs.
    template <class T>
    static Manager<T> Make(engine::Ref<T>& slot);
    template <class T>
    static Manager<T> WhenEmpty(engine::Ref<T>& slot) {
        return slot.IsSet() ? slot : Make(slot);
    }
    template <class T>
    static Manager<T> WhenGone(engine::Ref<T>& slot) {
        return slot.Alive() ? slot : Make(slot);
    }
    static Manager<engine::SceneObject> MakeRoot();
    static void EnableFight(bool enabled);
};
