/*
 * Checks CoreEntry, which hands out managers that live as components on one persistent root
 * object, and the services around it: modules, sound settings, main camera, time scale and actions
 * from other threads. The order of calls matters in these tests. The first use of the event
 * manager creates the root, CoreInit then adds the managers still missing, and enterFight and
 * leaveFight switch between the two states of a fight. Where events matter, the fixture counts
 * them through listeners of its own.
 */
#include <thread>

#include "activities/dungeons/fuben_msg_mgr.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/main_handler.h"
#include "core/module_mgr.h"
#include "engine/show/audio.h"
#include "kit/client.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "start/game_function.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/free_camera_mgr.h"

namespace {

class Hub : public Client {
protected:
    // Returns the index of the new counter in counts_, so the first call in a test gives 0. The
    // listener holds a share of its counter, which stays valid when the vector grows or is
    // destroyed before the event manager. The call also creates the root, because it uses the
    // event manager.
    int Count(GameEvent ge) {
        auto count = std::make_shared<int>(0);
        counts_.push_back(count);
        CoreEntry::gEventMgr()->AddListener(ge, [count](GameEvent, EventArg) { ++*count; });
        return int(counts_.size()) - 1;
    }
    std::vector<std::shared_ptr<int>> counts_;
};

TEST_F(Hub, MakesManagersOnThePersistentRoot) {
    EXPECT_FALSE(CoreEntry::gAutoAIMgr());  // isn't created before the root exists
    // The refused access above hasn't created the root as a side effect.
    EXPECT_FALSE(engine::Find("CoreRoot"));
    EventMgr* events = CoreEntry::gEventMgr().Get();
    EXPECT_EQ(CoreEntry::gEventMgr(), events);
    EXPECT_EQ(engine::Find("CoreRoot")->Get<EventMgr>(), events);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr());
    EXPECT_FALSE(CoreEntry::gSkillMgr());  // only `CoreInit` creates it

    engine::Ref<AutoFightAIMgr> fights = CoreEntry::gAutoAIMgr();
    engine::DestroyNow(fights.Get());
    EXPECT_TRUE(CoreEntry::gAutoAIMgr());  // created again
    engine::DestroyNow(events);
    EXPECT_FALSE(CoreEntry::gEventMgr());  // this one isn't created again
}

TEST_F(Hub, CoreInitCreatesOnlyMissingManagers) {
    Ship("CAMERA_MAX_DISTANCE = 30");
    CoreEntry::CoreInit();
    EXPECT_EQ(FreeCameraMgr::Instance()->MaxDistance(), 30);
    EXPECT_TRUE(CoreEntry::eventTouchComponent());  // without it, taps on the scene do nothing
    EXPECT_TRUE(engine::Device().autoRotation);
    // The number of components shows that the second CoreInit adds nothing, and the pointer below
    // shows that it replaces nothing either.
    const auto count = CoreEntry::CoreRootObj()->Components().size();
    VRN_SkillMgr* skills = CoreEntry::gSkillMgr().Get();
    EXPECT_TRUE(skills);
    CoreEntry::CoreInit();
    EXPECT_EQ(CoreEntry::CoreRootObj()->Components().size(), count);
    EXPECT_EQ(CoreEntry::gSkillMgr(), skills);
}

TEST_F(Hub, FightsEnableAndDisableTheirManagers) {
    Count(GE_FuBen_enter);
    CoreEntry::enterFight();  // before `CoreInit` this does nothing
    EXPECT_FALSE(CoreEntry::flags.InFightScene);
    CoreEntry::CoreInit();
    // SetTimeScale applies the global scale as a factor. If the change left that at 0.5, the clock
    // would end at 0.5 * 1 = 0.5, so a result of 1 means that the change has reset it.
    const auto endsSlowMotion = [](void (*change)()) {
        CoreEntry::gTimeMgr()->SetGlobalScale(0.5f);
        change();
        CoreEntry::gTimeMgr()->SetTimeScale(1);
        return engine::Clock::Scale() == 1;
    };
    EXPECT_TRUE(endsSlowMotion(&CoreEntry::enterFight));
    EXPECT_TRUE(FubenMsgMgr::bLoadFirstUI) << "dungeons show their countdown";
    EXPECT_TRUE(CoreEntry::flags.InFightScene);
    EXPECT_TRUE(endsSlowMotion(&CoreEntry::leaveFight));
    // The manager is disabled and not destroyed, so the next fight can enable the same one again.
    EXPECT_FALSE(CoreEntry::gSkillMgr()->enabled());
    EXPECT_FALSE(CoreEntry::flags.InFightScene);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    CoreEntry::enterFight();
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight()) << "the player isn't there yet";
    EXPECT_TRUE(CoreEntry::gSkillMgr()->enabled());
    // The two calls after CoreInit are counted. The first enterFight, before it, has fired
    // nothing.
    EXPECT_EQ(*counts_[0], 2);
}

TEST_F(Hub, ModulesStartOnceForTheWholeRun) {
    ShipScript("");
    CoreEntry::CoreInit();
    CoreEntry::InitUI();
    // Leaving a fight resets the flag of the interface, so the second InitUI runs again. The
    // modules must not be added twice by that, and their number stays at seven.
    CoreEntry::leaveFight();
    EXPECT_FALSE(CoreEntry::GetInitUI());
    CoreEntry::InitUI();
    EXPECT_EQ(engine::Find("ModuleRoot")->Components().size(), 7u);
    EXPECT_TRUE(VRN_ModuleMgr::MM()->GRobotMgr.IsSet());
}

struct BrokenModule : VRN_IModuleBase {
    bool LoadSrv(VRN_ModuleMgr&) override { return true; }
    void InitializeSrv() override { throw std::runtime_error("broken"); }
};
struct GoodModule : VRN_IModuleBase {
    bool started = false;
    bool LoadSrv(VRN_ModuleMgr&) override { return true; }
    void InitializeSrv() override { started = true; }
};

TEST_F(Hub, ABrokenModuleDoesNotKeepTheOthersFromStarting) {
    engine::SceneObject* root = engine::NewObject("modules");
    VRN_ModuleMgr& registry = *VRN_ModuleMgr::MM();
    registry.Register([](engine::SceneObject* go) -> VRN_IModuleBase* { return go->Add<BrokenModule>(); }, root);
    registry.Register([](engine::SceneObject*) -> VRN_IModuleBase* { return nullptr; }, root);
    // Registered last, so it starts only if the registry goes on after the exception and after the
    // factory that returned null. The exception still reaches the caller, once the others have
    // started.
    registry.Register([](engine::SceneObject* go) -> VRN_IModuleBase* { return go->Add<GoodModule>(); }, root);
    EXPECT_THROW(registry.InitializeAllModules(), std::runtime_error);
    EXPECT_TRUE(root->Get<GoodModule>()->started);
}

TEST_F(Hub, SoundSettingsDecideTheVolume) {
    engine::Prefs::SetInt("set_sound", 0);
    engine::Prefs::SetInt("set_music", 0);
    CoreEntry* hub = CoreEntry::Instance();
    EXPECT_EQ(engine::Audio::Volume, 0);
    // A missing setting counts as switched on. Init has to run again, because changing a
    // preference doesn't by itself change the volume or the flag.
    engine::Prefs::Delete("set_music");
    hub->Init();
    EXPECT_EQ(engine::Audio::Volume, 1);
    EXPECT_FALSE(CoreEntry::flags.cfg_bEaxToggle);
    engine::Prefs::Delete("set_sound");
    hub->Init();
    EXPECT_TRUE(CoreEntry::flags.cfg_bEaxToggle) << "a new player hears sounds";
    EXPECT_TRUE(CoreEntry::CoreRootObj()->Get<VRN_GameFunction>()->netMgr);
}

// Scripts use the camera also while a cutscene has switched it off.
TEST_F(Hub, RemembersTheMainCamera) {
    EXPECT_EQ(CoreEntry::GetMainCamera(), nullptr);
    auto* camera = engine::NewObject("camera")->Add<engine::Camera>();
    camera->object()->tag = "MainCamera";
    EXPECT_EQ(CoreEntry::GetMainCamera(), camera);
    CoreEntry::RecordMainCameraObject();
    // With this pointer cleared and the object inactive, only the recorded object can still lead
    // to the camera.
    CoreEntry::gCameraMgr()->mainCamera = nullptr;
    camera->object()->SetActive(false);
    EXPECT_EQ(CoreEntry::GetMainCamera(), camera);
}

TEST_F(Hub, TheMusicFollowsItsSwitch) {
    for (const bool on : {false, true}) {  // without music, for example during a load
        CoreEntry::SetMusicToggle(on);
        EXPECT_EQ(CoreEntry::flags.bMusicToggle, on);
    }
    auto* music = engine::NewObject("music")->Add<engine::AudioSource>();
    music->clip = std::make_shared<engine::AudioClip>();
    music->loop = true;
    CoreEntry::flags.g_CurrentSceneMusic = music;
    // The second true shows that music that was switched off starts again. Switching off both
    // stops and mutes the source.
    for (const bool on : {true, false, true}) {
        CoreEntry::SetMusicToggle(on);
        EXPECT_EQ(std::pair(music->IsPlaying(), music->mute), std::pair(on, !on));
    }
}

TEST_F(Hub, ASecondSingletonComponentIsRemovedWithItsObject) {
    // The first one must exist before the second is added, because the earlier component keeps the
    // place.
    CoreEntry* first = CoreEntry::Instance();
    EXPECT_EQ(first->object()->name, "CoreEntry");
    engine::NewObject("second")->Add<CoreEntry>();
    Step();
    EXPECT_FALSE(engine::Find("second"));
    EXPECT_EQ(CoreEntry::Instance(), first);
}

TEST_F(Hub, ShowingOtherPlayersFiresAnEventOnlyOnAChange) {
    Count(GE_SETTING_ACTORDISPLAYNUM);
    CoreEntry::SetModelShow(true);
    EXPECT_EQ(*counts_[0], 0);
    CoreEntry::SetModelShow(false);
    EXPECT_EQ(*counts_[0], 1);
}

TEST_F(Hub, TheTimeScaleCantBeSetAgainBeforeItsReset) {
    CoreEntry::gTimeMgr()->SetGlobalScale(0.5f);
    CoreEntry::gTimeMgr()->SetTimeScale(2);
    EXPECT_EQ(engine::Clock::Scale(), 1);
    // Above, 0.5 * 2 gave 1. This call leaves the clock at 1 and not at 2, so it doesn't bring the
    // earlier factor of 2 back.
    CoreEntry::gTimeMgr()->SetGlobalScale(1);
    EXPECT_EQ(engine::Clock::Scale(), 1);

    EXPECT_TRUE(VRN_TimeScaleTool::SetValue(0.1f));
    // The first value holds until ResetValue, and a refused call leaves the scale at 0.1.
    EXPECT_FALSE(VRN_TimeScaleTool::SetValue(0.5f));
    EXPECT_FLOAT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 0.1f);
    VRN_TimeScaleTool::ResetValue();
    EXPECT_EQ(CoreEntry::gTimeMgr()->TimeScale(), 1);
    EXPECT_TRUE(VRN_TimeScaleTool::SetValue(0.5f));
}

TEST_F(Hub, ActionsFromOtherThreadsRunInTheNextFrameDespiteErrors) {
    std::string ran;
    // Joining the thread before the first Step means that all three actions are queued by then,
    // and that no two threads touch the string at once.
    std::thread([&] {
        VRN_MainHandler::AddAction([&] {
            ran += '1';
            // Added while the queue is being run, so it waits for the next frame: the first Step
            // gives "13" and the second appends the 4.
            VRN_MainHandler::AddAction([&] { ran += '4'; });
        });
        VRN_MainHandler::AddAction([] { throw std::runtime_error("broken"); });
        VRN_MainHandler::AddAction([&] { ran += '3'; });
    }).join();
    ExpectErrors(1);
    Step();
    EXPECT_EQ(ran, "13");
    Step();
    EXPECT_EQ(ran, "134");
}

}  // namespace
