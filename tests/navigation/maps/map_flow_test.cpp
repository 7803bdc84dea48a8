// From the login to a map, from map to map, and what the client does when a load fails.
#include "actor/actor_object_mgr.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "assets/bundle_list.h"
#include "assets/package_cache.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/update_settings.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "engine/objects/scene.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "handlers/role_mgr.h"
#include "kit/map_actors.h"
#include "kit/panel_world.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/scen_load_mgr.h"
#include "navigation/maps/scene_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/boss_cameras.h"
#include "view/camera/camera_follow.h"
#include "world/actor_loader.h"

namespace {

// `City` and `Square` are two maps with the same scene.
enum Map { City = 1, Square = 2, Cave = 3, NoScene = 4, NotLoaded = 5 };

// Sets up a small client with scenes, map rows and a package list, then drives it as the server
// would. Send only fires the message to enter a map; the work happens in the frames that Step
// runs. A test can therefore stop at a chosen moment of a load and interfere. LogIn comes before
// the first GoTo, since it marks the player's data as present.
class MapFlow : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        LuaMgr::DoString("local items = ConfigData.ItemConfig items.BagInitSize, items.StorageInitSize = 60, 40");
        LuaMgr::DoString("t_MainPanelUI = {}");
        Row("GetPlayerInfoCfg", 0, "dress = 1");
        Row("GetEquipCfg", 1, "vmesh0 = 1");
        PlayerData::Instance()->RegisterNetMsg();
        // Leaving a map plays this clip, so for half a second after a Send the old scene is still
        // active. Tests that use Step(0.1) rely on it to act while the player is leaving.
        ShipClip(StateParameter::ANI_SWITCH_LEAVE, 0.5f);
        // Some tests register "city" again with a builder of their own, which has to happen before
        // the map is entered.
        for (const char* scene : {"city", "cave"}) engine::RegisterScene(scene, &MapFlow::BuildMap);
        engine::RegisterScene("VRN_SceneAssets", [] { MapMgr::Instance()->EnterInitScene(); });
        engine::RegisterScene("VRN_SceneLoad", [] { engine::NewObject("loading")->Add<VRN_ScenLoadMgr>(); });
        engine::RegisterScene("VRN_SceneLua", [] {});
        // In the client, the scripts of these scenes clear this flag when their panels are open.
        for (const char* scene : {"VRN_SceneLogin", "VRN_SceneRole"})
            engine::RegisterScene(scene, [] { MapMgr::Instance()->IsLoading = false; });
        // The PK lists differ on purpose: the first test expects IsPKMode() on City with '0,3' and
        // not on Cave with '0'. Type 16 makes Cave a cross-server map, and its monsterType is what
        // GetCurMapType() returns.
        MapRow(City, "city", "type = 1, can_changePK = '0,3'");
        MapRow(Square, "city", "type = 1");
        MapRow(Cave, "cave", "type = 16, monsterType = 4, can_changePK = '0', can_change = false");
        // The next two maps fail in different ways. "nowhere" is neither registered nor in the
        // package list, so its load ends in errors. "notloaded" is listed below without a file on
        // disk, so the client keeps waiting for it.
        MapRow(NoScene, "nowhere", "type = 1");
        MapRow(NotLoaded, "notloaded", "type = 1");

        const auto list = ABCommon::Instance()->ABListPath();
        std::filesystem::create_directories(list.parent_path());
        JsonTool::SaveABConfig(list, std::vector<AssetBundleConfigSimple>{{"assets/scene/notloaded.scene", {}}},
                               false);
        // Has to follow SaveABConfig, or the manager would go on with the list it had before.
        ABMgr::Instance()->UpdateBundleConfigData();

        // Records the order of the events for the tests to compare. GE_LOADSCENE_PROGRESS is left
        // out because it comes repeatedly during a load and would make the lists depend on the
        // number of frames.
        for (const GameEvent ge :
             {GE_OBJ_CLEAR, GE_BEGIN_LOADSCENE, GE_OBJ_CLEAR_ALL, GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED,
              GE_LOADSCENE_FINISH, GE_SWITCH_STATE_END, GE_INIT_DATA_LOAD})
            CoreEntry::gEventMgr()->AddListener(ge,
                                                [this](GameEvent heard, EventArg) { events.push_back(heard); });
    }
    // The camera is returned so that a test can add components to it, as the one about
    // CameraFollow does.
    static engine::SceneObject* BuildMap() {  // returns the camera
        engine::SceneObject* ground = engine::NewObject("Ground");
        ground->layer = engine::LayerOf("ground");
        ground->Add<engine::GroundCollider>();
        engine::SceneObject* camera = engine::NewObject("Main Camera");
        camera->tag = "MainCamera";
        camera->Add<engine::Camera>();
        return camera;
    }
    // `fields` comes after the defaults, and the Cave row uses that to state can_change once more.
    static void MapRow(int id, const std::string& scene, const std::string& fields) {
        Row("GetMapCfg", id, "res = 'Scene/" + scene + "', can_change = true, " + fields);
    }

    MapMgr& map = *MapMgr::Instance();
    std::vector<GameEvent> events;

    // Derives the fields from the map's ID so that a value left from another map is noticed: Cave,
    // which is 3, gets crossType 30, LineID 300 and x = 3. The message's PosY is the z of the
    // world, and a test can change it to tell two messages for the same map apart.
    static void Send(int mapID, int z = 7) {
        auto enter = std::make_shared<MsgData_sEnterScene>();
        enter->MapID = mapID;
        enter->EnterType = 3;
        enter->crossType = 10 * mapID;
        enter->LineID = 100 * mapID;
        enter->PosX = mapID;
        enter->PosY = z;
        Fire(GE_SC_ENTER_SCENE, enter);
    }
    // SetDataInited stands for the arrival of the player's data. Without it a load can't finish,
    // and the client returns to the login after a while.
    void LogIn() {
        map.EnterLoginScene();
        Step();
        PlayerData::Instance()->SetDataInited();
    }
    // Eight seconds are enough for the leave clip, the loading scene and the arrival. The events
    // are cleared afterwards, so a test sees just those of its next step.
    void GoTo(int mapID) {
        Send(mapID);
        Step(8);
        events.clear();
    }
};

}  // namespace

TEST_F(MapFlow, GoesFromTheLoginToAMapAndToTheNext) {
    LogIn();
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneLogin");
    EXPECT_EQ(map.GetCurSceneID(), 0);
    float progress = 0;
    // The listener stays for both loads of this test. It demands that the progress never falls and
    // that it grows by less than 0.1 from one event to the next.
    CoreEntry::gEventMgr()->AddListener(GE_LOADSCENE_PROGRESS, [&](GameEvent, EventArg p) {
        EXPECT_GE(p->floatParameter, progress);
        EXPECT_LT(p->floatParameter, progress + 0.1f) << "the bar jumps";
        EXPECT_FALSE(CoreEntry::flags.bLoadSceneComplete);  // the camera's moves wait for it
        progress = p->floatParameter;
    });

    Send(City);
    EXPECT_TRUE(map.IsLoading);
    EXPECT_TRUE(map.IsSwtichMap);
    Step(0.2);
    EXPECT_EQ(engine::ActiveScene(), "VRN_SceneLoad");
    Fire(GE_INIT_DATA_LOAD, EventParameter::Get());  // the player's data arrives while the map loads
    Step(8);
    EXPECT_EQ(progress, 1);
    EXPECT_EQ(engine::ActiveScene(), "city");
    EXPECT_FALSE(map.IsLoading);
    EXPECT_TRUE(CoreEntry::flags.bLoadSceneComplete);
    EXPECT_GT(CoreEntry::flags.lastLoadSceneCompleteTime, 0);  // for the scripts
    EXPECT_FALSE(map.IsSwtichMap);
    EXPECT_TRUE(map.IsPKMode());
    EXPECT_FALSE(map.BeautyLock);
    // GE_INIT_DATA_LOAD is the one fired above during the loading scene. There is a single
    // GE_SWITCH_STATE_END, for the arrival, because no player had to leave a map before.
    EXPECT_EQ(events, (std::vector{GE_BEGIN_LOADSCENE, GE_INIT_DATA_LOAD, GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED,
                                   GE_LOADSCENE_FINISH, GE_SWITCH_STATE_END}));
    // A copy of the reference, which turns false once its actor is destroyed. Further down it
    // shows that Cave got a new player instead of keeping this one.
    const auto player = CoreEntry::gActorMgr()->MainPlayer;
    ASSERT_TRUE(player);
    EXPECT_EQ(player->GetPosition(), engine::Vec3(City, 0, 7));

    events.clear();
    // The listener above compares with this variable. Left at 1 from the first load, it would make
    // the first event of the second load look like a step back.
    progress = 0;
    PlayerData::Instance()->SetIsInPortal(true);
    CoreEntry::gTimeMgr()->SetTimeScale(0.5f);  // a boss dies in slow motion
    Send(Cave);
    Step(0.1);
    EXPECT_EQ(engine::ActiveScene(), "city");  // the player jumps out of the old map first
    EXPECT_EQ(player->curActorState(), AS_SWITCH_SCENE);
    Step(8);
    EXPECT_EQ(engine::ActiveScene(), "cave");
    EXPECT_EQ(engine::Clock::Scale(), 1);
    EXPECT_TRUE(map.IsCrossMap());
    EXPECT_EQ(map.GetCrossFlag(), 10 * Cave);
    EXPECT_EQ(map.GetCurMapType(), 4);
    EXPECT_EQ(map.enterType, 3);
    EXPECT_EQ(map.Line, 100 * Cave) << "for links in the chat to the player's place";
    EXPECT_FALSE(map.IsPKMode());
    EXPECT_TRUE(map.BeautyLock);
    EXPECT_FALSE(player);
    EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer);
    EXPECT_FALSE(PlayerData::Instance()->IsInPortal()) << "or it couldn't be teleported";
    // The first GE_SWITCH_STATE_END closes the jump out of City and the last one the landing in
    // Cave. The old scene is replaced between them, so GE_AFTER_LOADSCENE must not come before the
    // first.
    EXPECT_EQ(events, (std::vector{GE_BEGIN_LOADSCENE, GE_SWITCH_STATE_END, GE_AFTER_LOADSCENE, GE_FRIST_UI_LOADED,
                                   GE_LOADSCENE_FINISH, GE_SWITCH_STATE_END}));

    ShipFile("Effect/trap.sceneobject", "{}");
    const engine::Ref<engine::SceneObject> trap = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/trap");
    EXPECT_TRUE(trap);
    // The values are spoilt before both calls, so the second has to reset them by itself and can't
    // pass on the work of the first. The two ways out differ in IsLogin, which survives the return
    // to the roles but not the return to the login.
    for (const auto enter : {&MapMgr::EnterRoleSelectScene, &MapMgr::EnterLoginScene}) {
        map.EnterType = 1;
        map.FirstLoad = false;  // by the scripts
        RoleMgr::Instance()->IsLogin = true;
        (map.*enter)();
        EXPECT_EQ(RoleMgr::Instance()->IsLogin, enter == &MapMgr::EnterRoleSelectScene);
        EXPECT_EQ(map.CurMapConfigType(), 0);
        EXPECT_EQ(map.EnterType, 0);
        EXPECT_TRUE(map.FirstLoad);
    }
    Step();
    EXPECT_FALSE(trap) << "or it would show behind the choice of a role";
    Fire(GE_CLEANUP_USER_DATA);
    events.clear();
    PlayerData::Instance()->SetDataInited();
    // The data alone must not start a load with the map that the previous role was on, so no other
    // event may follow.
    Fire(GE_INIT_DATA_LOAD, EventParameter::Get());  // of the next role, whose map is still to come
    EXPECT_EQ(events, std::vector{GE_INIT_DATA_LOAD});
}

// Row 9 is written without MapRow, which would add a `res`. The message is refused at once: the ID
// is still City's although no frame has run since.
TEST_F(MapFlow, TheLogNamesMapsWithoutAScene) {
    LogIn();
    GoTo(City);
    Row("GetMapCfg", 9, "type = 1");
    Send(9);
    EXPECT_EQ(map.GetCurSceneID(), City);
    EXPECT_TRUE(std::ranges::any_of(log, [](const engine::LogEntry& line) {
        return line.text.find("t_map names no scene in row 9") != line.text.npos;
    }));
}

// Both calls come before the next frame, so the second arrives while the first is still pending.
// After 0.1 of the clip's 0.5 seconds the wait must be over, while the switch itself is still
// going on.
TEST_F(MapFlow, ThePlayerJumpsIntoTheNextMapEvenAfterTwoNewBodiesInAFrame) {
    LogIn();
    GoTo(City);
    Send(Cave);
    map.OnBodyChanged();
    map.OnBodyChanged();
    Step(0.1);
    EXPECT_FALSE(map.waitsForLeave);
    EXPECT_TRUE(map.IsSwtichMap);
}

// Between maps with one scene, the old actors are cleared without a jump or a loading scene. That
// clearing has to remove the old player but spare what belongs to the scene, even when it is
// inactive, like the statue.
TEST_F(MapFlow, AMapWithTheSameSceneKeepsTheScene) {
    engine::Ref<engine::SceneObject> statue;  // a script of the scene may place a model and hide it for a while
    engine::RegisterScene("city", [&] {
        BuildMap();
        statue = CoreEntry::gSceneLoader()->CreateSceneObject(1);
        statue->SetActive(false);
    });
    LogIn();
    GoTo(City);
    // Watches the old player without keeping it alive, so it reads false after the reload has
    // destroyed it.
    const engine::Ref<CPlayerObject> old = CoreEntry::gActorMgr()->MainPlayer;
    Send(Square);
    EXPECT_TRUE(map.IsSameMap);
    EXPECT_FALSE(map.IsSwtichMap);
    Step(3);
    EXPECT_TRUE(statue);
    EXPECT_FALSE(old);  // otherwise the old actors would stay in memory
    EXPECT_FALSE(map.IsLoading);
    EXPECT_EQ(map.GetCurSceneID(), Square);
    EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->GetPosition().x, Square);
    // Unlike a change of scene, a reload starts with GE_OBJ_CLEAR, and the client sends
    // GE_INIT_DATA_LOAD itself, as the test doesn't fire it. GE_SWITCH_STATE_END is absent because
    // the player neither jumps out nor lands.
    EXPECT_EQ(events, (std::vector{GE_OBJ_CLEAR, GE_BEGIN_LOADSCENE, GE_OBJ_CLEAR_ALL, GE_AFTER_LOADSCENE,
                                   GE_INIT_DATA_LOAD, GE_LOADSCENE_FINISH, GE_FRIST_UI_LOADED}));
}

// A boss dies in slow motion, which the end of its clip should end. Meanwhile the player leaves the map, or loses
// the connection.
TEST_F(MapFlow, SlowMotionEndsWhenItsBossIsGone) {
    LogIn();
    GoTo(City);
    // Both kinds of change must restore the speed: Square clears the actors in place, while Cave
    // replaces the scene along with them.
    for (const int next : {Square, Cave}) {  // the first has the same scene
        ASSERT_TRUE(VRN_TimeScaleTool::SetValue(0.2f)) << next;
        Send(next);
        Step(8);
        EXPECT_EQ(map.GetCurSceneID(), next);
        EXPECT_FALSE(map.IsLoading);
        EXPECT_EQ(engine::Clock::Scale(), 1);
    }
    ASSERT_TRUE(VRN_TimeScaleTool::SetValue(0.2f));
    // No load follows here. The event alone has to bring the scale back to 1, before another frame
    // runs.
    Fire(GE_OBJ_CLEAR);
    EXPECT_EQ(engine::Clock::Scale(), 1);
}

// The player may leave a dungeon during a boss fight, for which a script has changed the camera's mode.
TEST_F(MapFlow, TheCameraFollowsThePlayerAgainOnAMapWithTheSameScene) {
    engine::RegisterScene("city", [] { BuildMap()->Add<CameraFollow>(); });
    LogIn();
    GoTo(City);
    const auto place = [] { return engine::FindTagged("MainCamera")->node()->position(); };
    // Compares the camera's offset from the player, not its place, because the player stands at x
    // = 1 on City and at x = 2 on Square.
    const auto away = [&] { return place() - CoreEntry::gActorMgr()->MainPlayer->GetPosition(); };
    const engine::Vec3 usual = away(), tower(9, 99, 9);
    int next = City;
    const auto fixed = [&] {
        // The check proves that the camera really was moved to the tower. Otherwise the later
        // comparison would pass without anything having been undone.
        VRN_CameraBossProcess::FollowToFocusPos(tower, {0, 0, 0});
        EXPECT_EQ(place(), tower);
    };
    // `fixed` is listed twice in a row, so the same change has to work again after a map change
    // has undone it, once on either map.
    for (const std::function<void()>& change : std::initializer_list<std::function<void()>>{
             &VRN_CameraBossProcess::FollowToRotate, &VRN_CameraBossProcess::FollowToFocus, fixed, fixed,
             [] { Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE); }}) {
        change();
        Step(1);
        // Alternates between the two maps of the scene: 1 + 2 - 1 gives Square, and 1 + 2 - 2
        // gives City again. The scene is thus never loaded anew, which would reset the camera by
        // itself.
        GoTo(next = City + Square - next);
        EXPECT_LT(engine::Distance(away(), usual), 0.1f);
    }
}

struct CoveredFlow : WithPanels<MapFlow> {
    // Registers a plain full-screen panel under a name that the client opens by itself, so that a
    // test can ask whether it is shown.
    void RegisterCover(const char* name) {
        const auto cover = std::make_shared<UIPanelConfig>();
        cover->type = UIPanelConfig::kFull;
        cover->templatePath = "ui/plain";
        Panels().RegPanel(cover, name);
    }
};

TEST_F(CoveredFlow, ALoadingScreenShowsBetweenTwoMaps) {
    constexpr const char* kScreen = "PanelLoadingWindow";
    LogIn();
    GoTo(City);
    RegisterCover(kScreen);
    EXPECT_FALSE(Panels().IsShow(kScreen));
    Send(Cave);
    // Stops in the first frame of the loading scene. The limit of 200 frames turns a load that
    // never gets there into a failed check instead of an endless loop. The extra Step gives the
    // screen a frame to open.
    for (int frame = 0; frame < 200 && engine::ActiveScene() != "VRN_SceneLoad"; ++frame) Step();
    Step();
    EXPECT_TRUE(Panels().IsShow(kScreen));
    EXPECT_FALSE(Panels().ShowsOtherUIRoots()) << "texts wait";
    Step(8);
    EXPECT_EQ(engine::ActiveScene(), "cave");
    EXPECT_FALSE(Panels().IsShow(kScreen));
    EXPECT_TRUE(Panels().ShowsOtherUIRoots());
}

TEST_F(CoveredFlow, TheFadeRestartsForAMapWithTheSameScene) {
    // Counts activations: the first comes when the component is added to the open panel, the
    // second when the reload starts the fade again. A panel that merely stayed open would leave
    // the count at 1.
    struct Effect : engine::Component {
        int begun = 0;
        void OnActivate() override { ++begun; }
    };
    RegisterCover("UIWeiManEffect");
    LogIn();
    GoTo(City);
    PanelBase* panel = Panels().Open("UIWeiManEffect");
    ASSERT_TRUE(panel);
    const engine::Ref<Effect> effect = panel->object()->Add<Effect>();
    Send(Square);
    Step(0.1);
    // The component must be the same one as before, so the panel was restarted and not destroyed
    // and built again.
    ASSERT_TRUE(effect);
    EXPECT_EQ(effect->begun, 2);
}

// While a map's package is missing, a dialog says what the game waits for. A cutscene may hide it.
TEST_F(CoveredFlow, ADialogShowsUntilThePackageOfTheNextMapIsThere) {
    constexpr const char* kDialog = "UIResDownload";
    RegisterCover(kDialog);
    // Makes the scene loadable, yet the map still counts as missing, because the package list
    // names a file that isn't on disk.
    engine::RegisterScene("notloaded", &MapFlow::BuildMap);
    LogIn();
    GoTo(City);
    Send(NotLoaded);
    EXPECT_TRUE(Panels().IsShow(kDialog));
    Panels().HideAllDialog();
    EXPECT_FALSE(Panels().IsShow(kDialog));
    // The event doesn't say which package has arrived, so the client must look for its own. The
    // file is still missing here, and the dialog, hidden meanwhile, has to come back.
    Fire(GE_ASSET_DOWNLOAD_COMPLETE);  // of another package
    EXPECT_TRUE(Panels().IsShow(kDialog));
    const auto folder = ABCommon::Instance()->ABListPath().parent_path();
    // An empty package will do: what counts is that the file exists, while the scene's content
    // comes from the builder registered above.
    ASSERT_TRUE(
        engine::WriteFileAtomically(folder / "assets/scene/notloaded.scene", engine::PackageWriter().Finish()));
    Fire(GE_ASSET_DOWNLOAD_COMPLETE);
    EXPECT_FALSE(Panels().IsShow(kDialog));
    Step(8);
    EXPECT_EQ(engine::ActiveScene(), "notloaded");
}

// After a lost connection, for example, the server may send the map that is being loaded again.
TEST_F(MapFlow, ThePlayerAppearsWhereTheServersLastMessageSays) {
    LogIn();
    int loads = 0;
    CoreEntry::gEventMgr()->AddListener(GE_AFTER_LOADSCENE, [&](GameEvent, EventArg) { ++loads; });
    // With "city" the loop below ends without a frame, as that scene is still active, so the
    // second message meets the player leaving. The other two names let it arrive in the loading
    // scene and in the first frame of the new map.
    for (const char* scene : {"city", "VRN_SceneLoad", "cave"}) {  // leaving, loading, having arrived
        SCOPED_TRACE(scene);
        GoTo(City);
        // GoTo has loaded a map as well, which must not be counted.
        loads = 0;
        Send(Cave);
        for (int frame = 0; frame < 200 && engine::ActiveScene() != scene; ++frame) Step();
        Send(Cave, 9);
        Step(12);
        EXPECT_EQ(CoreEntry::gActorMgr()->MainPlayer->GetPosition(), engine::Vec3(Cave, 0, 9));
        // A message during the leave or the load just replaces the target, so one load serves
        // both. Once the cave is there, the second message costs a reload, hence 2. The z of 9
        // instead of 7 shows that the later message won.
        EXPECT_EQ(loads, scene == std::string("cave") ? 2 : 1);
    }
}

// In the arena, the message about the opponent may arrive while the map is loading.
TEST_F(MapFlow, ThePlayerAppearsAlsoAfterAModelWasCreatedDuringTheLoad) {
    LogIn();
    GoTo(City);
    Send(Cave);
    for (int frame = 0; frame < 200 && engine::ActiveScene() != "VRN_SceneLoad"; ++frame) Step();
    // Made after the old scene is gone and before the new one is there. The loader must not take
    // this model for the end of its own work and leave out the player.
    EXPECT_TRUE(CoreEntry::gSceneLoader()->CreateSceneObject(1));
    Step(8);
    EXPECT_EQ(engine::ActiveScene(), "cave");
    EXPECT_TRUE(CoreEntry::gActorMgr()->MainPlayer);
}

// The panel's package may arrive after the player has left the game.
TEST_F(MapFlow, APanelOfTheGameDoesntOpenOverTheLogin) {
    const std::string package = "assets/resources/ui/bag.sceneobject";
    const auto list = ABCommon::Instance()->ABListPath();
    // Replaces the list written by SetUp. With the file absent, opening the panel has to wait.
    JsonTool::SaveABConfig(list, std::vector<AssetBundleConfigSimple>{{package, {}}}, false);
    ABMgr::Instance()->UpdateBundleConfigData();
    LogIn();
    GoTo(City);
    const auto bag = std::make_shared<UIPanelConfig>();
    bag->type = UIPanelConfig::kFull;
    bag->templatePath = "ui/bag";
    MainPanelMgr& panels = *MainPanelMgr::Instance();
    panels.RegPanel(bag, "Bag");
    std::string told;
    // Appends instead of assigning, so a second call of the callback would show as "nonenone". A
    // null panel means that the request was given up.
    panels.OpenAsyn("Bag", MainPanelMgr::Opened([&](PanelBase* panel) { told += panel ? "a panel" : "none"; }));
    Step(1);
    // The request must still be pending here, or the login would have nothing to cancel.
    EXPECT_EQ(told, "");
    map.EnterLoginScene();
    // The package is empty, so opening the panel would log an error.
    ASSERT_TRUE(engine::WriteFileAtomically(list.parent_path() / package, engine::PackageWriter().Finish()));
    Step(0.5);
    EXPECT_EQ(told, "none");
}

// ---- loads that go wrong

class DisturbedLoad;
// One way to disturb a load, with the state expected in the end. `happens` starts with the player
// settled on City, `map` is 0 when the client ends outside a map, and `errors` is the number of
// log errors that the case may cause.
struct Disturbance {
    const char* name;
    std::function<void(DisturbedLoad&)> happens;
    const char* scene;  // the scene that is shown in the end
    int map;
    int errors;
};

// Runs the same checks after every disturbance. The using-declaration makes protected members
// public, because the lambdas of the table aren't members and reach the fixture through a plain
// reference.
class DisturbedLoad : public MapFlow, public testing::WithParamInterface<Disturbance> {
public:
    using MapFlow::map, MapFlow::Send, World::Step;
    void UntilScene(const std::string& name) {
        for (int frame = 0; frame < 200 && engine::ActiveScene() != name; ++frame) Step();
        EXPECT_EQ(engine::ActiveScene(), name);
    }
    // Changes the player's body in the middle of a map change. The message leads through ChangeID
    // 9 to model_id 1 and from there to kModel; it carries the player's own serverID so that the
    // change applies to the main player.
    static void TakeAnotherShape() {
        CoreEntry::flags.cfg_bEaxToggle = false;  // no sounds
        Row("GetModel", 1, engine::Format("type = 2, skl = '{0}'", kModel));
        Row("GetChangeCfg", 9, "model_id = 1, scale = 2");
        auto begin = std::make_shared<MsgData_sChangeBegin>();
        begin->ID = RoleData::Instance()->serverID;
        begin->ChangeID = 9;
        CoreEntry::gMorphMgr()->OnChangeBegin(begin);
    }

protected:
    void SetUp() override {
        MapFlow::SetUp();
        LogIn();
        GoTo(City);
        // A fatal failure in SetUp keeps the body from running, so a disturbance never starts from
        // the wrong scene.
        ASSERT_EQ(engine::ActiveScene(), "city");
    }
};
using D = DisturbedLoad&;

TEST_P(DisturbedLoad, LeavesAWorkingClient) {
    ExpectErrors(GetParam().errors);
    GetParam().happens(*this);
    // Longer than the time after which the client gives up waiting for the player's data, so that
    // case has also settled before the checks.
    Step(20);
    EXPECT_EQ(engine::ActiveScene(), GetParam().scene);
    EXPECT_EQ(map.GetCurSceneID(), GetParam().map);
    EXPECT_FALSE(map.IsLoading);
    EXPECT_FALSE(CoreEntry::gSceneMgr()->IsLoading());
    EXPECT_FALSE(map.IsSwtichMap);
    EXPECT_FALSE(map.IsUpdating()) << "the login scene would stay empty";

    // The player can still go to the next map.
    PlayerData::Instance()->SetDataInited();
    Send(Cave);
    Step(8);
    EXPECT_EQ(engine::ActiveScene(), "cave");
    EXPECT_FALSE(map.IsLoading);
}

constexpr const char *kLogin = "VRN_SceneLogin", *kUpdated = "VRN_SceneLua";  // kUpdated: after an update
// Where a case ends depends on what is missing. A missing package leaves the player on City
// without an error, while a scene or map that doesn't exist leads to kUpdated with map 0.
const Disturbance kDisturbances[] = {
    {"PackageMissing", [](D t) { t.Send(NotLoaded); }, "city", City, 0},
    {"SceneMissing", [](D t) { t.Send(NoScene); }, kUpdated, 0, 2},
    {"UnknownMap", [](D t) { t.Send(77); }, kUpdated, 0, 1},
    {"ContentMissingAtTheLogin",
     [](D t) {
         t.map.EnterLoginScene();
         t.Step(1);
         t.map.UpdateContent();
     },
     kUpdated, 0, 0},
    {"ConnectionLostBeforeThePlayersData",
     [](D t) {
         // Undoes the SetDataInited of LogIn. Nothing brings the data back, so the client has to
         // give up with one error.
         Fire(GE_CLEANUP_USER_DATA);
         t.Send(Cave);
     },
     kLogin, 0, 1},
    {"ThePlayersDataComesLate",
     [](D t) {
         Fire(GE_CLEANUP_USER_DATA);
         t.Send(Cave);
         t.UntilScene("cave");
         // Five seconds in the new scene without data must still count as waiting. The client's
         // patience therefore has to be longer than this, yet end within the 20 seconds that the
         // test allows.
         t.Step(5);
         PlayerData::Instance()->SetDataInited();
         Fire(GE_INIT_DATA_LOAD, EventParameter::Get());
     },
     "cave", Cave, 0},
    {"LoginWhileThePlayerLeaves",
     [](D t) {
         t.Send(Cave);
         t.Step(0.1);
         t.map.EnterLoginScene();
     },
     kLogin, 0, 0},
    {"LoginDuringTheLoad",
     [](D t) {
         t.Send(Cave);
         t.UntilScene("VRN_SceneLoad");
         t.map.EnterLoginScene();
     },
     kLogin, 0, 0},
    {"TheLastMessageDuringALoadCounts",
     [](D t) {
         t.Send(Cave);
         // City is the scene still on screen, but the player is already leaving, so the loading
         // scene comes nevertheless. The third message then changes the target once more.
         t.Send(City);
         t.UntilScene("VRN_SceneLoad");
         t.Send(Square);
     },
     "city", Square, 0},
    {"TheServerChangesItsMindTwice",
     [](D t) {
         t.Send(Cave);
         // Square alone would be a reload in place. Here it falls between two messages for another
         // scene within one frame, and nothing of that reload may remain.
         t.Send(Square);
         t.Send(Cave);
     },
     "cave", Cave, 0},
    {"TheServerSendsThePlayerOnAtOnce",
     [](D t) {
         t.Send(Cave);
         t.UntilScene("cave");
         // The scene is active, but the load isn't finished. The next message arrives in this gap
         // and must not be lost when the load ends.
         EXPECT_TRUE(t.map.IsLoading);
         t.Send(Square);
     },
     "city", Square, 0},
    {"TheServerSendsThePlayerOnAfterAReload",
     [](D t) {
         // A reference to the manager's own member, not a copy, so that the loop sees the new
         // player. It may be empty between the two, and x = 2 tells the new one from the old at x
         // = 1.
         const auto& player = CoreEntry::gActorMgr()->MainPlayer;
         t.Send(Square);
         while (!player || player->GetPosition().x != float(Square)) t.Step();
         EXPECT_TRUE(t.map.IsLoading);
         t.Send(City);
     },
     "city", City, 0},
    {"SecondMessageBeforeAReload",
     [](D t) {
         t.Send(Square);
         // One second is before the reload of the same scene begins, while the 1.55 seconds used
         // in other cases fall into it. If the delay before a reload changes, these numbers must
         // follow.
         t.Step(1);
         t.Send(Cave);
     },
     "cave", Cave, 0},
    {"TwoReloads",
     [](D t) {
         t.Send(Square);
         t.Step(1);
         t.Send(City);
     },
     "city", City, 0},
    {"TheSameMapAgainDuringItsReload",
     [](D t) {
         t.Send(Square);
         t.Step(1.55);
         t.map.DoEnterScene();
     },
     "city", Square, 0},
    {"RoleSelectionDuringTheLoad",
     [](D t) {
         t.Send(Cave);
         t.UntilScene("VRN_SceneLoad");
         Fire(GE_CLEANUP_USER_DATA);
         t.map.EnterRoleSelectScene();
     },
     "VRN_SceneRole", 0, 0},
    {"RoleSelectionWhileThePlayerLeaves",
     [](D t) {
         t.Send(Cave);
         t.Step(0.1);
         Fire(GE_CLEANUP_USER_DATA);
         t.map.EnterRoleSelectScene();
     },
     "VRN_SceneRole", 0, 0},
    {"AMessageToEnterAMapDuringTheReturnToTheRoleSelection",
     [](D t) {
         Fire(GE_CLEANUP_USER_DATA);
         t.map.EnterRoleSelectScene();
         // The player has chosen to leave, so this late message must be ignored. The one that the
         // test sends afterwards has to work again.
         t.Send(Cave);
     },
     "VRN_SceneRole", 0, 0},
    {"LoginDuringAReload",
     [](D t) {
         t.Send(Square);
         t.Step(1.55);
         t.map.EnterLoginScene();
     },
     kLogin, 0, 0},
    {"ThePlayerDiesWhileLeaving",
     [](D t) {
         t.Send(Cave);
         t.Step(0.1);
         // Death replaces the state whose end the map change waits for, so the change must go on
         // without the clip being finished.
         EXPECT_TRUE(static_cast<CActorObject&>(*CoreEntry::gActorMgr()->MainPlayer)
                         .RequestChangeState(NewState(AS_DEATH)));
     },
     "cave", Cave, 0},
    {"ThePlayerTakesAnotherShapeWhileLeaving",
     [](D t) {
         t.Send(Cave);
         t.Step(0.1);
         t.TakeAnotherShape();
     },
     "cave", Cave, 0},
    {"ThePlayerTakesAnotherShapeWhileArriving",
     [](D t) {
         t.Send(Cave);
         t.UntilScene("cave");
         // Again the manager's member itself, as the player who lands in the cave isn't the one
         // who left the city.
         const auto& player = CoreEntry::gActorMgr()->MainPlayer;
         while (player->curActorState() != AS_SWITCH_SCENE) t.Step();
         t.TakeAnotherShape();
     },
     "cave", Cave, 0},
};
// The names become part of the test names, so they must be unique and consist of letters, digits
// or underscores.
INSTANTIATE_TEST_SUITE_P(All, DisturbedLoad, testing::ValuesIn(kDisturbances),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(MapFlow, RecognisesCrossServerMapsAndSafeZones) {
    for (const auto& [type, kind] : std::map<int, int>{{15, 1}, {16, 2}, {30, 1}, {40, 2}, {41, 1}, {50, 2}})
        EXPECT_EQ(MapMgr::GetMapType(type), kind) << type;
    // The last two groups hold a number and four corners as x,z pairs: a square from 0 to 10, and
    // another with x from 20 to 30. At z = 5, x = 5 is safe for faction 1, so the leading 0
    // doesn't shut it out, while x = 25 is safe for faction 2 alone. The height of 99 plays no
    // part.
    MapRow(City, "city", "type = 1, safearea = '1,2,3#0,0,0,0,10,10,10,10,0#2,20,0,20,10,30,10,30,0'");
    map.EnterMapId = City;
    const auto isSafe = [&](int faction, float x) { return map.IsInSafeArea(faction, {x, 99, 5}); };
    EXPECT_TRUE(isSafe(1, 5));
    EXPECT_FALSE(isSafe(1, 0));  // on the border
    EXPECT_FALSE(isSafe(1, 25));
    EXPECT_TRUE(isSafe(2, 25));
}

TEST_F(MapActors, MapsPlayTheirMusicIfTheSceneHasAPlaceForIt) {
    ShipFile("sound/hills.sound", R"({"kind": "audioclip", "length": 9})");
    Row("GetAudioDesc", 1, "triggerRatio = 100, fileName_0 = 'sound/hills'");
    // The map's sound_id 1 leads to row 1 of the sounds, whose fileName_0 is the clip shipped
    // above.
    Row("GetMapCfg", 2, "sound_id = 1");
    CoreEntry::flags.gCurrentMapDesc = ConfigDataMgr::Instance()->Map().GetMapConfig(2);
    CoreEntry::flags.bMusicToggle = true;
    CoreEntry::gSceneMgr()->PlayAudio();  // no place, no music
    // LoadAudio finds the place for the music by this name.
    auto* music = engine::NewObject("Audio1")->Add<engine::AudioSource>();
    CoreEntry::gSceneMgr()->LoadAudio();
    CoreEntry::gSceneMgr()->PlayAudio();
    EXPECT_TRUE(music->IsPlaying());
    CoreEntry::flags.gCurrentMapDesc = {};  // the next map has the same scene, and no music
    // Loading has to silence the previous map's music even though there is nothing new to load,
    // and PlayAudio must not start the old clip again.
    CoreEntry::gSceneMgr()->LoadAudio();
    EXPECT_FALSE(music->IsPlaying()) << "while the map loads";
    CoreEntry::gSceneMgr()->PlayAudio();
    EXPECT_FALSE(music->IsPlaying());
}

TEST_F(MapFlow, AMapWithoutMusicPlaysThatOfItsScene) {
    ShipFile("sound/hills.sound", R"({"kind": "audioclip", "length": 9})");
    Row("GetAudioDesc", 1, "triggerRatio = 100, fileName_0 = 'sound/hills'");
    MapRow(City, "city", "type = 1, sound_id = 1");
    const auto wind = std::make_shared<engine::AudioClip>();
    wind->length = 9;
    engine::Ref<engine::AudioSource> music;
    engine::RegisterScene("city", [&] {
        BuildMap();
        music = engine::NewObject("Audio1")->Add<engine::AudioSource>();
        music->clip = wind;
    });
    CoreEntry::gEventMgr()->AddListener(GE_AFTER_LOADSCENE, [&](GameEvent, EventArg) {
        EXPECT_FALSE(music && music->IsPlaying()) << "while the map loads";
    });
    LogIn();
    // City brings its own clip and Square none, so Square should play the scene's wind. The order
    // covers a reload in both directions, where the source still holds the other clip, and a fresh
    // load of the scene after Cave.
    for (const int next : {City, Square, City, Cave, Square}) {
        GoTo(next);
        if (next == Cave) continue;  // which has no place for music
        ASSERT_TRUE(music);
        EXPECT_TRUE(music->IsPlaying()) << next;
        EXPECT_EQ(music->clip == wind, next == Square) << next;
    }
}

TEST_F(MapActors, ScriptsMarkWherePlayersAppearAndHideEverything) {
    ShipFile("Effect/scence/sf_effect/sf_Spawn_vfx.sceneobject",
             R"({"components": [{"class": "ParticleSystem"}]})");
    ShipFile("Data/MapData/2.xml", R"(<root><First>
        <birth><p id="0" wave_index="0" index="1" x="3" y="0" z="4"/></birth>
        <npc><p id="1" wave_index="0" index="1" x="5" y="0" z="6"/></npc></First></root>)");
    MapMgr::Instance()->EnterMapId = 2;
    engine::SceneObject* rock = engine::NewObject("rock");
    rock->layer = engine::LayerOf("ground");
    // The box is 2 high with its centre at y = 1, so its top is at 2. The birth point is given
    // with y = 0, and its light must be lifted to (3, 2, 4). The point under npc gets no light.
    rock->node()->SetPosition({3, 1, 4});
    rock->Add<engine::BoxCollider>()->size = {2, 2, 2};
    LuaMgr::DoString("CoreEntry.gSceneMgr:LoadBirth()");
    std::vector<engine::Vec3> lights;
    engine::EachComponent([&](engine::Component& component) {
        if (dynamic_cast<engine::ParticleSystem*>(&component) && component.object()->Active())
            lights.push_back(component.node()->position());
    });
    EXPECT_EQ(lights, (std::vector{engine::Vec3(3, 2, 4)}));

    // Switches off the renderer and not the object, so the player goes on existing unseen.
    const auto* body = player->object()->GetBelow<engine::SkinnedRenderer>();
    EXPECT_TRUE(body->enabled());
    LuaMgr::DoString("CoreEntry.gSceneMgr:DisableMesh()");
    EXPECT_FALSE(body->enabled());
}
