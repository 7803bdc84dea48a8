// Things in a map that move or break.
#include "activities/quests/task_mgr.h"
#include "actor/base_tool.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/social/guild_data.h"
#include "kit/map_actors.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "navigation/maps/scene_mgr.h"
#include "script/lua_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/things/broken_object.h"
#include "world/things/collection_object.h"
#include "world/things/elevator.h"
#include "world/things/trap_camp.h"

namespace {

using engine::SceneObject;
using engine::Vec3;

// Things brings no player, so its tests call NewMainPlayer where they need one, while MapActors
// already holds the player that the gathering test uses.
struct Things : Actors {};
struct Plants : MapActors {};

TEST_F(Things, TheElevatorCarriesEverybodyWhoStandsOnIt) {
    SceneObject* shaft = engine::NewObject("elevator");
    SceneObject* floor = engine::NewObject("floor", shaft->node());
    floor->layer = engine::LayerOf("ground");
    // The floor is 0.2 high with its middle at y 1, so its top is at 1.1. The riders are placed
    // there, and after a rise of 4 they must stand at 5.1.
    floor->Add<engine::BoxCollider>()->size = {6, 0.2f, 6};
    floor->node()->SetPosition({20, 1, 0});
    const engine::Node* wall = engine::NewObject("wall", shaft->node())->node();
    auto* elevator = shaft->Add<VRN_CElevatorObject>();
    elevator->m_fTime = 2;
    // The curve gives the height for the finished part of the ride: each key holds the time from 0
    // to 1, the height and the slopes on both sides. A slope of 4 makes an even rise from 0 to 4,
    // which m_fTime stretches to 2 seconds.
    elevator->m_ElevatorYCurve = engine::Curve({{0, 0, 4, 4}, {1, 4, 4, 4}});
    elevator->m_SoundPath = "Sound/lift";
    ShipFile("Sound/lift.sound", R"({"kind": "audioclip", "length": 60})");
    ShipFile("Effect/steam.sceneobject", R"({"tag": "steam"})");
    elevator->m_efxTemplate = CoreEntry::gResLoader()->Load("Effect/steam");
    const auto steams = [] { return !engine::FindAllTagged("steam").empty(); };
    CPlayerObject* player = NewMainPlayer({0, 0, 0});
    Step(2);
    EXPECT_NEAR(floor->node()->position().y, 1, 1e-3) << "the elevator waits for a player";
    EXPECT_FALSE(steams());

    player->node()->SetPosition({22.8f, 1.1f, -2.8f});  // at a corner of the floor
    // The second monster is under the floor but within its outline, so riders have to be told by
    // their height and not just by their place on the map.
    const Fighter *wolf = NewActor(AT_MONSTER, {21, 1.1f, 1}), *below = NewActor(AT_MONSTER, {20, 0, 1});
    Step(0.5);
    EXPECT_NEAR(floor->node()->position().y, 1, 1e-3) << "the elevator starts after a delay";
    Step(2);
    EXPECT_TRUE(shaft->Get<engine::AudioSource>()->IsPlaying());
    EXPECT_TRUE(steams());
    EXPECT_EQ(engine::FindTagged("steam")->node()->position(), Vec3(20, 1, 0));
    // The player was put 2.8 metres off the middle in both directions, almost 4 metres away.
    // Height is left out, since the limit of m_fRadius less 0.2 holds in the floor's plane.
    const Vec3 onFloor = player->GetPosition() - floor->node()->position();
    EXPECT_NEAR(glm::length(engine::Vec2(onFloor.x, onFloor.z)), elevator->m_fRadius - 0.2f, 0.01f)
        << "it has pulled the player away from the edge";
    // One frame of a whole second can reach past the end of the ride. The movement has to be cut
    // off at the curve's last value, so that the floor stops at 5.
    Step(1, 1);  // the client pauses just before the elevator arrives
    Step(1);
    EXPECT_NEAR(floor->node()->position().y, 5, 1e-3);
    EXPECT_NEAR(wall->position().y, 4, 1e-3);
    EXPECT_FALSE(wall->Owner()->Active()) << "the players can leave";
    EXPECT_NEAR(player->GetPosition().y, 5.1, 1e-3);
    EXPECT_NEAR(wolf->GetPosition().y, 5.1, 1e-3);
    EXPECT_EQ(below->GetPosition(), Vec3(20, 0, 1));

    // Beginning to load must undo the ride completely. The next ride, which again ends at 5, shows
    // that the elevator starts from its first height.
    Fire(GE_BEGIN_LOADSCENE);  // the player enters the map again, whose scene is kept
    EXPECT_NEAR(floor->node()->position().y, 1, 1e-3);
    EXPECT_NEAR(wall->position().y, 0, 1e-3);
    EXPECT_TRUE(wall->Owner()->Active());
    EXPECT_FALSE(shaft->Get<engine::AudioSource>()->IsPlaying());
    EXPECT_FALSE(steams());
    player->node()->SetPosition({20, 1.1f, 0});
    Step(5);
    EXPECT_NEAR(floor->node()->position().y, 5, 1e-3);
    // Close switches off the shaft itself. Loading a map has to bring it back, but at rest.
    elevator->Close();  // by an animation of the scene
    EXPECT_FALSE(steams() || shaft->Active() || shaft->Get<engine::AudioSource>()->IsPlaying());
    Fire(GE_BEGIN_LOADSCENE);
    EXPECT_TRUE(shaft->Active());
    EXPECT_FALSE(shaft->Get<engine::AudioSource>()->IsPlaying()) << "it stands still";
}

TEST_F(Things, ActorsCanWalkBelowARaisedElevator) {
    SceneObject* shaft = engine::NewObject("elevator");
    SceneObject* floor = engine::NewObject("floor", shaft->node());
    floor->layer = engine::LayerOf("ground");
    floor->Add<engine::BoxCollider>()->size = {6, 0.2f, 6};
    floor->node()->SetPosition({20, 5, 0});
    auto* elevator = shaft->Add<VRN_CElevatorObject>();
    elevator->m_iUp = -1;
    // m_iUp = -1 turns the curve downwards: the floor sinks from 5 by 5 to 0, and its top ends at
    // 0.1.
    elevator->m_ElevatorYCurve = engine::Curve({{0, 0, 5, 5}, {1, 5, 5, 5}});
    // The search has to skip a floor that hangs above the given height: from y 0 it finds the
    // ground at 0, from y 5 the floor's top at 5.1. The result is used without a check, so there
    // must be ground at both places.
    EXPECT_NEAR(*VRN_BaseTool::GroundToWalkOn({20, 0, 0}), 0, 1e-3);
    EXPECT_NEAR(*VRN_BaseTool::GroundToWalkOn({20, 5, 0}), 5.1, 1e-3);
    // Loads a monster at x 20, sent as 20000 thousandths of a metre, and returns the height at
    // which it was placed. The message gets no height here, so the loader has to choose the ground
    // itself.
    const auto appear = [] {
        MsgData_sSceneObjectEnterMonster es;
        es.ConfigID = 1, es.PosX = 20000;
        return CoreEntry::gSceneLoader()->LoadMonster(es)->node()->position().y;
    };
    Row("GetMonsterCfg", 1, "modelId = 1, scale = 1");
    Row("GetModel", 1, engine::Format("type = 2, skl = '{0}'", kModel));
    EXPECT_NEAR(appear(), 0, 1e-3);
    const SceneObject* companion =  // of a player on the raised floor
        CoreEntry::gSceneLoader()->CreateSceneObject(1, {20, 5.1f, 0}, {}, {1, 1, 1}, false);
    EXPECT_NEAR(companion->node()->position().y, 5.1, 1e-3);

    const Fighter* below = NewActor(AT_MONSTER, {20, 0, 1});
    Step();
    elevator->Open();
    Step(4);
    EXPECT_EQ(below->GetPosition().y, 0);
    Step(2);
    EXPECT_NEAR(below->GetPosition().y, 0.1, 1e-3);  // the floor has come down, and the actor stands on it
    EXPECT_NEAR(appear(), 0.1, 1e-3);
}

TEST_F(Things, ALoopingElevatorClosesAllDoorsOnEachRide) {
    SceneObject* shaft = engine::NewObject("elevator");
    const char* doors[] = {"wall", "edoor1", "edoor2", "edoor3"};
    for (const char* door : doors) engine::NewObject(door, shaft->node());
    const auto shut = [&] {
        int count = 0;
        for (const char* door : doors) count += shaft->node()->Child(door)->Owner()->ActiveSelf();
        return count;
    };
    auto* elevator = shaft->Add<VRN_CElevatorObject>();
    elevator->m_fTime = elevator->m_fLoopStopTime = 1;
    elevator->m_bLoop = true;
    elevator->m_SoundPath = "Sound/lift";
    ShipFile("Sound/lift.sound", R"({"kind": "audioclip", "length": 60})");
    auto* source = shaft->Add<engine::AudioSource>();  // the scene sets its volume
    // A repeating sound doesn't end by itself, so the elevator has to use this source and stop it
    // on arrival.
    source->loop = true;
    Step();
    elevator->Open();
    // A ride and a stop last 1 second each, so one round of this loop, 0.5 + 1 + 0.5, spans both.
    // The checks fall into the middle of the ride, at 0.5, and into the middle of the stop, at
    // 1.5.
    for (int ride = 0; ride < 3; ++ride) {
        Step(0.5);
        EXPECT_TRUE(source->IsPlaying());
        EXPECT_EQ(shut(), 4) << ride;
        Step(1);
        EXPECT_FALSE(source->IsPlaying()) << "it has arrived";
        // One of the four stays shut at a stop: edoor1 after rides 0 and 2, edoor2 after ride 1.
        EXPECT_EQ(shut(), 1) << ride;
        EXPECT_TRUE(shaft->node()->Child(ride % 2 ? "edoor2" : "edoor1")->Owner()->ActiveSelf())
            << "the door at the other end of the ride";
        Step(0.5);
    }
    Fire(GE_BEGIN_LOADSCENE);  // a lost connection, maybe of a player who waits at the other end
    Step(0.5);
    EXPECT_EQ(shut(), 4) << "it runs on";
    elevator->Close();
    Fire(GE_BEGIN_LOADSCENE);
    EXPECT_TRUE(shaft->Active()) << "the next map with this scene has it again";
    EXPECT_FALSE(source->IsPlaying());
}

TEST_F(Things, AnElevatorWithoutPausesWaitsForANewVisit) {
    SceneObject* shaft = engine::NewObject("elevator");
    SceneObject* floor = engine::NewObject("floor", shaft->node());
    floor->layer = engine::LayerOf("ground");
    floor->Add<engine::BoxCollider>()->size = {6, 0.2f, 6};
    auto* elevator = shaft->Add<VRN_CElevatorObject>();
    // With a stop time of 0 the looping elevator doesn't go back by itself. Delay and ride take 1
    // second each, so the 5 seconds below would be enough for another ride if it did.
    elevator->m_fTime = elevator->m_fStartDelayTime = 1, elevator->m_fLoopStopTime = 0;
    elevator->m_bLoop = true;
    elevator->m_ElevatorYCurve = engine::Curve({{0, 0, 4, 4}, {1, 4, 4, 4}});
    ShipClip("turn", 60);
    auto* wheel = engine::NewObject("wheel", floor->node())->Add<engine::ClipPlayer>();
    wheel->playOnWake = false;
    wheel->defaultClip = CoreEntry::gResLoader()->Load<engine::Clip>("Model/hero/turn");
    CPlayerObject* player = NewMainPlayer({0, 0.1f, 0});
    for (const float height : {4, 0, 4}) {
        Step(5);
        EXPECT_TRUE(wheel->IsPlaying());
        EXPECT_LT(engine::Distance(floor->node()->position(), {0, height, 0}), 1e-3);
        // Leaving for a moment and coming back makes a new visit. After 0.5 seconds the start
        // delay of 1 second isn't over, and the next round of the loop sees the ride to the other
        // end.
        player->SetPosition({9, 0, 0});
        Step(0.1);
        player->SetPosition({0, height + 0.1f, 0});
        Step(0.5);
        EXPECT_FALSE(elevator->m_bActive) << "it waits for others who want to ride along";
    }
    player->SetPosition({9, 0, 0});
    // The floor is at the top, would go down next, and a new visit has begun. Loading has to reset
    // the direction as well as the height, or the floor wouldn't end at 4.
    Fire(GE_BEGIN_LOADSCENE);  // on the next map with the same scene, the first ride goes up, too
    Step(0.1);
    player->SetPosition({0, 0.1f, 0});
    Step(5);
    EXPECT_NEAR(floor->node()->position().y, 4, 1e-3);
    elevator->Close();  // this one has no sound
    EXPECT_FALSE(shaft->Active());
}

TEST_F(Things, TheWarningOfATrapIsAsLargeAsTheTrap) {
    ShipFile("Effect/skill/remain/fx_yujing_yuan.sceneobject", R"({"tag": "ring"})");
    // range = 1 is the round kind, and rangepei holds its radius: 3 metres make a ring scaled to
    // the diameter of 6, while its height stays 1.
    Row("GetTrapCfg", 1, "range = 1, rangepei = '3'");
    auto* trap = engine::NewObject("trap")->Add<VRN_CTrapObject>();
    trap->Init(0, 1, 7, "");
    // The same trap object is set up twice, and the second use must again show one ring and not
    // two.
    for (int use = 0; use < 2; ++use) {
        trap->InitTrap(nullptr, {20, 0, 0});
        Step(0.5);
        const auto rings = engine::FindAllTagged("ring");
        ASSERT_EQ(rings.size(), 1u);
        EXPECT_EQ(rings[0]->node()->localScale(), Vec3(6, 1, 6));
        EXPECT_EQ(rings[0]->node()->position() * Vec3(1, 0, 1), Vec3(20, 0, 0));
        Step(2);
        EXPECT_TRUE(engine::FindAllTagged("ring").empty());
    }
    Row("GetTrapCfg", 1, "range = 2, rangepei = '3'");
    trap->InitTrap(nullptr, {20, 0, 0});
    EXPECT_TRUE(engine::FindAllTagged("ring").empty()) << "only round traps have a warning";
    Row("GetTrapCfg", 1, "range = 1, rangepei = '3'");
    trap->InitTrap(nullptr, {20, 0, 0});
    trap->RecycleObj();
    EXPECT_TRUE(engine::FindAllTagged("ring").empty()) << "the trap has left before it went off";
}

TEST_F(Things, PropsBreakOnceAndDisappear) {
    SceneObject* crate = engine::NewObject("crate");
    auto* whole = crate->Add<engine::MeshRenderer>();
    SceneObject* piece = engine::NewObject("piece", crate->node());
    auto* body = piece->Add<engine::RigidBody>();
    auto* prop = crate->Add<CBrokenObject>();
    // Breaking swaps two renderers: the whole mesh goes off, the skinned one goes on. The piece's
    // body is kinematic until then, so it doesn't fall off early.
    prop->m_staticMesh = whole;
    auto* broken = piece->Add<engine::SkinnedRenderer>();
    broken->SetEnabled(false);
    prop->m_skinMesh = broken;
    crate->node()->SetPosition({0, 0, 3});
    Step();
    EXPECT_TRUE(body->isKinematic);
    EXPECT_EQ(CoreEntry::gSceneMgr()->brokedObjArray().size(), 1u);

    CPlayerObject* player = NewMainPlayer();
    prop->DoBroked(player->object(), 3);
    EXPECT_TRUE(broken->enabled() && !whole->enabled());
    EXPECT_FALSE(body->isKinematic);
    // The whole mesh is switched on by hand, so that a second break would show itself by switching
    // it off again.
    whole->SetEnabled(true);
    prop->DoBroked(player->object(), 3);
    EXPECT_TRUE(whole->enabled()) << "a prop can't break twice";
    // Ref notices when its object is destroyed, so the check below accepts a crate that is
    // destroyed as well as one that is just switched off.
    const engine::Ref<SceneObject> gone = crate;
    Step(20);
    EXPECT_FALSE(gone && gone->Active());

    const engine::Ref<SceneObject> solid = engine::NewObject("a prop without pieces");
    solid->Add<CBrokenObject>();
    Step();
    solid->Get<CBrokenObject>()->DoBroked(player->object(), 3);
    Step(20);
    EXPECT_TRUE(solid && solid->Active());
}

TEST_F(Things, SomePropsBurstIntoLight) {
    for (const char* kind : {"baoji", "fafang", "shanbi"})
        ShipFile(engine::Format("Effect/scence/sf_buff_{0}.sceneobject", kind), R"({"tag": "burst"})");
    const CPlayerObject* player = NewMainPlayer();
    constexpr int kProps = 40;
    for (int i = 0; i < kProps; ++i) {
        SceneObject* vase = engine::NewObject("vase");
        vase->Add<engine::RigidBody>();
        vase->Add<CBrokenObject>()->DoBroked(player->object(), 3);
    }
    const auto bursts = engine::FindAllTagged("burst").size();
    // Chance decides about each burst, so the test asks merely that some props burst and some
    // don't. At even odds, 40 equal results would come up twice in 2 to the power of 40 runs.
    EXPECT_TRUE(bursts > 0 && bursts < kProps) << bursts;
}

TEST_F(Things, PiecesOfPropsFlyAwayFromThePlayer) {
    CPlayerObject* player = NewMainPlayer();
    // The forces fit push = 120 + 10 * weight / mass and lift = 80 + 20 * weight / mass: weight 3
    // and mass 2 give 120 + 15 = 135 and 80 + 30 = 110. The last row has a mass of 0 and must
    // still come out at the plain 120 and 80.
    const struct {
        int weight;
        float mass;
        Vec3 place;
        // The first prop stands 18 degrees beside the player's line of sight and yet flies along
        // z; straight away from him would be about (0.32, 0, 0.95). Props beside or behind him do
        // fly straight away.
        Vec3 away;  // the player looks along z
        float push, lift;
    } cases[] = {{3, 1, {1, 0, 3}, {0, 0, 1}, 150, 140},
                 {3, 2, {0, 0, 3}, {0, 0, 1}, 135, 110},
                 {0, 1, {0, 0, 3}, {0, 0, 1}, 120, 80},
                 {0, 1, {3, 0, 0}, {1, 0, 0}, 120, 80},
                 {0, 0, {0, 0, -3}, {0, 0, -1}, 120, 80}};
    for (const auto& c : cases) {
        SCOPED_TRACE(engine::Format("{0} {1}", c.weight, c.mass));
        SceneObject* crate = engine::NewObject("crate");
        const auto* piece = engine::NewObject("piece", crate->node())->Add<engine::RigidBody>();
        crate->node()->SetPosition(c.place);
        auto* prop = crate->Add<CBrokenObject>();
        prop->m_Mass = c.mass;
        Step();
        prop->DoBroked(player->object(), c.weight);
        EXPECT_TRUE(piece->useGravity) << "or it would never come down";
        // The count is asserted because the next lines index the list. The order is fixed: a
        // random push, the push away from the player, the lift.
        ASSERT_EQ(piece->forces.size(), 3u);
        EXPECT_NEAR(engine::Length(piece->forces[0]), c.lift, 0.1f) << "in a random direction";
        EXPECT_LT(engine::Distance(piece->forces[1], c.away * c.push), 0.1f);
        EXPECT_EQ(piece->forces[2], Vec3(0, c.lift, 0));
    }
}

TEST_F(Things, HalfOfThePropsBreakWithABurst) {
    for (const char* burst : {"baoji", "fafang", "shanbi"})
        ShipFile(engine::Format("Effect/scence/sf_buff_{0}.sceneobject", burst), R"({"tag": "burst"})");
    CPlayerObject* player = NewMainPlayer();
    for (int i = 0; i < 40; ++i) {
        SceneObject* crate = engine::NewObject("crate");
        crate->Add<engine::RigidBody>();
        crate->Add<CBrokenObject>()->DoBroked(player->object(), 3);
    }
    // At even odds the count strays by about 3 around 20, so a limit of 15 fails by chance less
    // than once in a million runs.
    EXPECT_NEAR(engine::FindAllTagged("burst").size(), 20, 15);
}

TEST_F(Things, PropsAreWholeOnTheNextMapWithTheSameScene) {
    const Vec3 place(1, 0, 3);
    SceneObject* crate = engine::NewObject("crate");
    engine::NewObject("piece", crate->node())->Add<engine::RigidBody>();
    crate->node()->SetPosition(place);
    crate->Add<CBrokenObject>();
    ShipFile("Sound/common/broked/xiangzi01.sound", R"({"kind": "audioclip", "length": 1})");
    std::size_t sounds = 0;
    CPlayerObject* player = NewMainPlayer();
    // The first round waits until the broken prop has vanished, the others load while it is still
    // there. Each time the same prop must come back, registered once and ready to break with one
    // more sound.
    for (const double seconds : {10, 1, 1}) {  // after one second, the pieces still lie there
        Step();
        const auto props = CoreEntry::gSceneMgr()->brokedObjArray();
        ASSERT_EQ(props.size(), 1u);
        EXPECT_EQ(props[0]->node()->position(), place);
        EXPECT_TRUE(props[0]->Active());
        props[0]->Get<CBrokenObject>()->DoBroked(player->object(), 3);
        EXPECT_FALSE(props[0]->GetBelow<engine::RigidBody>()->isKinematic);
        EXPECT_EQ(engine::Audio::Started().size(), ++sounds);
        Step(seconds);
        Fire(GE_BEGIN_LOADSCENE);
    }
}

TEST_F(Things, BannersOfPlantsFollowThePlayersGuild) {
    constexpr int kGuild = 3;
    ShipFile("Model/herb.sceneobject", "{}");
    for (const char* banner : {"B", "G"})
        ShipFile(engine::Format("Effect/scence/Banner_vfx_{0}.sceneobject", banner), "{}");
    Row("GetModel", 900, "skl = 'Model/herb'");
    Row("GetCollectCfg", 1, "modelId = 900, scale = 1");
    MsgData_sSceneObjectEnterCollection es;
    es.Guid = es.ConfigID = 1, es.OwnType = Belong_Guild, es.OwnId = kGuild;
    const SceneObject* herb = CoreEntry::gSceneLoader()->LoadCollection(es);
    const auto banner = [&] {
        Step();  // removes the last banner
        return herb->node()->ChildAt(0)->Name();
    };
    // The plant belongs to guild 3. B is the banner for plants of others, here because the player
    // has no guild yet, and G the one for plants of his own guild.
    EXPECT_EQ(banner(), "Banner_vfx_B(Clone)");
    GuildData::Instance()->GuildInfo = std::make_shared<MsgData_sQueryMyGuildInfo>();
    GuildData::Instance()->GuildInfo->GuidId = kGuild;
    Fire(GE_GUILD_INFO);
    EXPECT_EQ(banner(), "Banner_vfx_G(Clone)");
    GuildData::Instance()->ClearData();
    // The guild data must be cleared before the event, because the banner is chosen anew when the
    // event arrives.
    Fire(GE_GUILD_QUIT, 0);
    EXPECT_EQ(banner(), "Banner_vfx_B(Clone)");

    // Sends a change of one value of the plant: type 2 carries the owner's id, type 3 the kind of
    // owner.
    const auto change = [&](int type, int value) {
        auto owner = std::make_shared<MsgData_sViewAttr>();
        owner->AttrType = type, owner->AttrValue = value;
        MsgData_sViewChangeInfoNotify change;
        change.RoleID = es.Guid, change.ObjectType = i8(EntityType::EnEntType_GatherObj),
        change.AttrList = {owner};
        Fire(GE_SC_VIEWCHANGE, std::make_shared<MsgData_sViewChangeInfoNotify>(change));
    };
    GuildData::Instance()->GuildInfo = std::make_shared<MsgData_sQueryMyGuildInfo>();
    GuildData::Instance()->GuildInfo->GuidId = kGuild + 1;
    // The player is in guild 4 now, so the banners are turned round: the plant shows G when guild
    // 4 gets it, and B when it goes back to guild 3.
    for (const int guild : {kGuild + 1, kGuild}) {
        change(2, guild);
        EXPECT_EQ(banner(), guild == kGuild ? "Banner_vfx_B(Clone)" : "Banner_vfx_G(Clone)");
    }
    change(3, Belong_None);
    Step();
    EXPECT_TRUE(herb->node()->Children().empty());
}

// Each player may gather each plant once, so gathered plants stay for the others.
TEST_F(Plants, AreGatheredOneAfterTheOther) {
    ShipFile("Model/herb.sceneobject", R"({"children": [{"name": "glow", "tag": "effect"}]})");
    ShipClip("open", 1, true);
    Row("GetModel", 900, "skl = 'Model/herb', scaleSelect = 1.5");
    // cast_time is in milliseconds: 1 second after the start of the run the player is gathering,
    // and 1.5 seconds after the server's answer he stands again.
    Row("GetCollectCfg", 1, "modelId = 900, scale = 1, distance = 2, cast_time = 1500");
    Row("GetMainTask", 1, "id = 1, kind = 4, questGoals = '1,3'");
    LuaMgr::DoString("function Common.CanCollectByNumLimit() return false end");
    const TaskMgr& quests = *TaskMgr::Instance();
    auto quest = std::make_shared<MsgData_sQueryAdd>();
    quest->id = 1;
    Fire(GE_SC_QuestAdd, quest);
    std::vector<VRN_CCollectionObject*> plants;
    for (const int id : {1, 2, 3}) {
        MsgData_sSceneObjectEnterCollection es;
        // The plants stand in a row at x 2.5, 5 and 7.5, so for a player who works his way along
        // it, the nearest one left is the next in the list.
        es.ConfigID = 1, es.Guid = id, es.PosX = id * 2500, es.PosY = 1500;
        plants.push_back(CoreEntry::gSceneLoader()->LoadCollection(es)->Get<VRN_CCollectionObject>());
    }
    for (const char* ring : {"fx_select", "fx_select_lv"})
        ShipFile(engine::Format("Effect/common/{0}.sceneobject", ring), R"({"name": "ring"})");
    ShipFile("Effect/skill/dun/fx_buff_caiji_001.sceneobject", R"({"tag": "circle"})");
    Fighter* wolf = NewActor(AT_MONSTER, player->GetPosition());
    const auto ringIsAround = [](const engine::Component& thing) {
        const SceneObject* ring = engine::Find("ring(Clone)");
        return ring && ring->Active() && ring->node()->Parent() == thing.node() &&
               ring->node()->localPosition().y > 0;
    };
    // Doesn't check that there is a ring, so ringIsAround must have held before.
    const auto ringSize = [] { return engine::Find("ring(Clone)")->node()->localScale().x; };
    std::int64_t asked = 0;
    CoreEntry::gEventMgr()->AddListener(
        GE_CS_SEND_COLLECT,
        EventMgr::EventFunction([&](GameEvent, EventArg event) { asked = event->longParameter; }));
    for (auto* plant : plants) {
        // The second plant is gathered without a selected target, so both cases are covered:
        // afterwards the ring returns to the wolf, or it doesn't.
        const bool hasTarget = plant != plants[1];
        player->SelectTarget(hasTarget ? wolf : nullptr);
        quests.Send_CS_CollectData(1);
        // exchange clears the id, so the later check of asked holds just if gathering has sent a
        // request of its own.
        EXPECT_EQ(std::exchange(asked, 0), plant->serverID) << "scripts request the nearest plant that is left";
        EXPECT_TRUE(plant->CanCollect());
        EXPECT_TRUE(CommonTools::RunToCollect(plant->serverID));
        Step(1);
        EXPECT_EQ(player->curActorState(), AS_COLLECT);
        EXPECT_TRUE(player->IsPlayingAction("open"));
        ASSERT_TRUE(ringIsAround(*plant));
        EXPECT_EQ(ringSize(), 1.5f);
        const auto circles = engine::FindAllTagged("circle");
        ASSERT_EQ(circles.size(), 1u);
        EXPECT_LT(engine::Distance(circles[0]->node()->position(), player->GetPosition()), 0.5f);
        EXPECT_EQ(asked, plant->serverID);
        MsgData_sStructDefResult done;
        done.cID = asked;
        Fire(GE_SC_STRUCT_DEFResult, std::make_shared<MsgData_sStructDefResult>(done));
        Step(1.5);
        EXPECT_EQ(player->curActorState(), AS_STAND);
        EXPECT_EQ(ringIsAround(*wolf), hasTarget);
        EXPECT_FALSE(plant->CanCollect());
        EXPECT_FALSE(plant->node()->Child("glow")->Owner()->Active());
    }
    EXPECT_FALSE(CommonTools::RunToCollect(4));
}

TEST_F(Things, PlantsHaveANameWheneverTheyAreShown) {
    ShipFile("Model/herb.sceneobject", "{}");
    Row("GetModel", 900, "skl = 'Model/herb'");
    Row("GetCollectCfg", 1, "modelId = 900, scale = 1");
    int names = 0;
    // Counts the names created and not yet removed: 1 while the plant is shown, otherwise 0. The
    // first SetActive(true) finds the plant already shown and must not add a second name.
    CoreEntry::gEventMgr()->AddListener(GE_COLLECT_INFO_CREATE, [&](GameEvent, EventArg) { ++names; });
    CoreEntry::gEventMgr()->AddListener(GE_COLLECT_INFO_DESTORY, [&](GameEvent, EventArg) { --names; });
    MsgData_sSceneObjectEnterCollection es;
    es.Guid = es.ConfigID = 1;
    SceneObject* herb = CoreEntry::gSceneLoader()->LoadCollection(es);
    for (const bool shown : {true, false, true}) {  // a script may hide it for a while
        herb->SetActive(shown);
        EXPECT_EQ(names, shown);
    }
    engine::DestroyNow(herb);
    EXPECT_EQ(names, 0);
}

TEST_F(Things, PlantsOfAQuestGlowAndCanBeGatheredWhileItAsksForThem) {
    ShipFile("Model/herb.sceneobject", R"({"children": [{"name": "glow", "tag": "effect"}]})");
    for (const int model : {900, 901}) Row("GetModel", model, "skl = 'Model/herb'");
    Row("GetMapCfg", 0, "type = 1");
    std::vector<const SceneObject*> glows;
    std::vector<const VRN_CCollectionObject*> plants;
    for (const int plant : {1, 2}) {
        Row("GetCollectCfg", plant, engine::Format("modelId = {0}, scale = 1, taskType = 1", 899 + plant));
        // The first number in questGoals is the plant that the quest asks for, so quest 1 wants
        // plant 1 and quest 2 wants plant 2.
        Row("GetMainTask", plant, engine::Format("id = {0}, kind = 4, questGoals = '{0},3'", plant));
        MsgData_sSceneObjectEnterCollection es;
        es.Guid = es.ConfigID = plant;
        plants.push_back(CoreEntry::gSceneLoader()->LoadCollection(es)->Get<VRN_CCollectionObject>());
        glows.push_back(plants.back()->node()->Child("glow")->Owner());
    }
    Row("GetMainTask", 3, "id = 3, kind = 1");
    // Each added quest takes the place of the last one: with 2 the first plant goes dark, with 3,
    // which is of another kind, both are dark, and 1 lights the first again.
    for (const int quest : {1, 2, 3, 1}) {
        MsgData_sQueryAdd added;
        added.id = quest;
        Fire(GE_SC_QuestAdd, std::make_shared<MsgData_sQueryAdd>(added));
        for (const int plant : {1, 2}) {
            EXPECT_EQ(glows[std::size_t(plant - 1)]->Active(), quest == plant) << quest;
            EXPECT_EQ(plants[std::size_t(plant - 1)]->CanCollect(), quest == plant) << quest;
        }
    }
    Row("GetMapCfg", 0, "type = 3");
    // Quest 1 was added last, so on a map of type 1 this second plant would be refused.
    EXPECT_TRUE(plants[1]->CanCollect()) << "quests matter only on ordinary maps";
    MsgData_sSceneObjectEnterCollection es;
    es.Guid = 3, es.ConfigID = 2;
    EXPECT_TRUE(CoreEntry::gSceneLoader()->LoadCollection(es)->node()->Child("glow")->Owner()->Active());
    Row("GetMapCfg", 0, "type = 2");
    // Plant 2 has been dark since quest 1 came back, so its glow below shows that plants look
    // again when a quest is updated.
    for (const int quest : {1, 2}) {
        MsgData_sQueryUpdate accepted;
        accepted.id = quest, accepted.state = 1;
        Fire(GE_SC_QuestUpdate, std::make_shared<MsgData_sQueryUpdate>(accepted));
    }
    for (const std::size_t plant : {0, 1}) {
        EXPECT_TRUE(glows[plant]->Active()) << "both quests ask for their plants";
        EXPECT_TRUE(plants[plant]->CanCollect());
    }
}

}  // namespace
