// Visits the fairground, which has a stand for each thing that the other maps of the sample game don't show. At
// each stand, the test looks at the one result that matters to a player.
#include <set>

#include "actor/base_tool.h"
#include "actor/kinds/other_player.h"
#include "client/play.h"
#include "combat/projectiles.h"
#include "combat/skill_cast_mgr.h"
#include "core/module_mgr.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/interface/widgets.h"
#include "engine/show/clip_player.h"
#include "engine/show/motion.h"
#include "engine/show/renderer.h"
#include "engine/show/timeline.h"
#include "kit/gait_watch.h"
#include "messages/account.h"
#include "navigation/maps/scene_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "ui/views/ride_model_show.h"
#include "ui/widgets/buttons.h"
#include "view/camera/boss_cameras.h"
#include "view/camera/camera_follow.h"
#include "view/controls/game_pad_mgr.h"
#include "world/entity_mgr.h"
#include "world/things/door_object.h"
#include "world/things/status_object.h"

namespace {

constexpr int kFairground = 1005, kJuggler = 3004, kDancer = 3005, kWrestler = 2004, kSwordOfLight = 10401;
using engine::Vec3;

class Fairground : public Play {
protected:
    void SetUp() override {
        Play::SetUp();
        Rest();
    }
    // Returns false when the player doesn't get there. A cutscene at this place stops the player a little before
    // it.
    bool WalkTo(Vec3 place) {
        PlayerData::Instance()->MoveToPos(place, MapMgr::Instance()->GetCurSceneID(), 0);
        const auto isThere = [&] {
            const float near = PlotAniMgr::Instance()->CurID() ? 3 : 1;
            return VRN_BaseTool::GetDistanceInXZ(Player()->GetPosition(), place) < near;
        };
        return Until(isThere, 60);
    }
    void Heal() {
        world.With([id = Me().id](sample::GameWorld& w) { w.objects.at(id).hp = w.objects.at(id).maxHp; });
    }
    static engine::SceneObject* Visitor() {  // another player's figure in the panel UIFigures
        return engine::Find("OtherPlayerModelShow(Clone)/ModelParent/festive(Clone)");
    }
    template <class T>
    static std::vector<T*> All() {
        std::vector<T*> all;
        engine::EachComponent([&](engine::Component& component) {
            if (auto* found = dynamic_cast<T*>(&component)) all.push_back(found);
        });
        return all;
    }

public:  // one function for each stand
    void Doors() {
        constexpr int kFirst = 2;
        const auto open = [] {
            std::string ids;
            for (int id = kFirst; id < kFirst + 3; ++id)
                if (!DoorObjectMgr::Instance()->GetDoor(id)) ids += std::to_string(id);  // removed once it is open
            return ids;
        };
        EXPECT_TRUE(WalkTo({25, 0, 40}) && WalkTo({15, 0, 40}));
        EXPECT_TRUE(Until([&] { return open() == "2"; }, 2)) << open();
        EXPECT_TRUE(WalkTo({20, 0, 44}));  // onto the plate
        EXPECT_TRUE(Until([&] { return open() == "23"; }, 2)) << open();
        EXPECT_TRUE(WalkTo({25, 0, 40}));
        EXPECT_TRUE(Until([&] { return open() == "234"; }, 2)) << open();
    }
    void Elevator() {
        const auto height = [&] { return Player()->GetPosition().y; };
        EXPECT_TRUE(Until([&] { return height() > 4.9; }, 8));
        EXPECT_TRUE(Until([&] { return height() < 0.2; }, 10));
        EXPECT_TRUE(WalkTo({38, 0, 44}));
        EXPECT_NEAR(height(), 0, 0.01);
        EXPECT_TRUE(Until([] { return engine::Find("Stands/Elevator/floor")->node()->position().y > 4.9; }, 10));
        EXPECT_TRUE(WalkTo({38, 0, 38}));
        EXPECT_NEAR(height(), 0, 0.01);
        EXPECT_TRUE(WalkTo({38, 0, 44}));
    }
    void Camp() {
        const auto areas = [] { return CoreEntry::gEntityMgr()->GetAllCamps().size(); };
        EXPECT_EQ(areas(), 2);
        world.server.Cut();
        EXPECT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) == 1; }, 60));
        Wait(2);
        EXPECT_EQ(areas(), 2);
        ExpectErrorsOfLostLinks();
    }
    void Crates() {
        EXPECT_TRUE(WalkTo({60, 0, 40}));  // looks at the first crate
        EXPECT_TRUE(Until([&] { return Player()->curActorState() == AS_STAND; }, 2));
        const auto count = [] { return CoreEntry::gSceneMgr()->brokedObjArray().size(); };
        const auto crates = count();
        VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(kSwordOfLight);
        EXPECT_TRUE(Until([&] { return count() == crates - 1; }, 10));
    }
    void Statue() {
        const auto statues = All<StatusObject>();
        ASSERT_EQ(statues.size(), 1);
        EXPECT_TRUE(statues[0]->MdodelGo());
        EXPECT_EQ(statues[0]->node()->ChildCount(), 2) << "the seat and the figure";
    }
    void Showroom() {
        const auto* panel = MainPanelMgr::Instance()->GetPanel("UIShowroom");
        ASSERT_TRUE(panel && panel->object()->Active());
        const auto part = [&](const char* name) { return panel->node()->DeepFindChild(name); };
        for (int i = 0; i < 5; ++i) part("More")->Get<OnButtonPressed>()->action();
        Wait(2);
        EXPECT_EQ(part("Score")->Get<engine::Text>()->text, "50");
        EXPECT_FLOAT_EQ(part("EvenFill")->Get<engine::Image>()->fillAmount, 0.5f);
        EXPECT_FLOAT_EQ(part("GrowFill")->Get<engine::Image>()->fillAmount, 0.5f);
        EXPECT_EQ(part("Star2")->Get<engine::Image>()->sprite->name, "star");
        EXPECT_EQ(part("Star3")->Get<engine::Image>()->sprite->name, "dark");
        for (const bool tapped : {true, false}) {  // the second tap changes nothing
            part("ModelsTab")->Get<engine::Toggle>()->SetIsOn(tapped);
            EXPECT_TRUE(part("ModelsTab")->Get<engine::Toggle>()->isOn());
            EXPECT_FALSE(part("WidgetsTab")->Get<engine::Toggle>()->isOn());
        }
        Wait(1);  // the watch looks at the models
        ASSERT_TRUE(RideModelShow::CurModeShow && RideModelShow::CurModeShow->GetHorseModel());
        ASSERT_TRUE(WalkTo({22, 0, 54}));
        EXPECT_FALSE(MainPanelMgr::Instance()->IsShow("UIShowroom"));
    }
    void Figures() {
        ASSERT_TRUE(Until([] { return Visitor() != nullptr; }, 20));
        EXPECT_TRUE(Visitor()->node()->DeepFindChild("wing(Clone)"));
        EXPECT_TRUE(engine::Find("UIRoot3D/TreasureView(Clone)/modelParent4/fox(Clone)"));
        ASSERT_TRUE(WalkTo({30, 0, 54}));
        EXPECT_FALSE(engine::Find("UIRoot3D/TreasureView(Clone)"));
        EXPECT_FALSE(Visitor());
    }
    void Roles() {
        const auto part = [](const char* name) {
            return engine::Find("UIRoot3D/RoleView(Clone)/" + std::string(name));
        };
        EXPECT_TRUE(part("modelParent/swordsman_DL(Clone)"));
        const auto* created = part("RolePlatform/swordsman_DL(Clone)");
        ASSERT_TRUE(created);
        EXPECT_TRUE(created->node()->DeepFindChild("wing(Clone)"));
        const auto* panel = MainPanelMgr::Instance()->GetPanel("UIRoleFigures");
        panel->node()->DeepFindChild("Next")->Get<engine::Button>()->Click();
        EXPECT_TRUE(part("Fox"));
        EXPECT_FALSE(part("Elder"));
    }
    void Widgets() {
        const auto* panel = MainPanelMgr::Instance()->GetPanel("UIWidgets");
        ASSERT_TRUE(panel && panel->object()->Active());
        const auto part = [&](const char* name) { return panel->node()->DeepFindChild(name); };
        part("Start")->Get<engine::Button>()->Click();
        EXPECT_TRUE(Until([&] { return part("StartText")->Get<engine::Text>()->text == "Done"; }, 2));
        EXPECT_TRUE(part("Coin(Clone)"));
        EXPECT_EQ(part("Star1")->Get<engine::Image>()->sprite->name, "star");
        EXPECT_EQ(part("Star2")->Get<engine::Image>()->sprite->name, "dark");
    }
    void Dancer() {
        const engine::Node& dancer = *CoreEntry::gActorMgr()->GetActorByConfigID(kDancer)->node();
        EXPECT_EQ(dancer.DeepFindChild("Ribbon")->position(), dancer.DeepFindChild("E_top")->position());
    }
    void Walkers() {
        const auto walks = [&](const CActorObject* actor) {
            const Vec3 from = actor->GetPosition();
            return Until([&] { return engine::Distance(from, actor->GetPosition()) > 5; }, 30);
        };
        EXPECT_TRUE(walks(CoreEntry::gActorMgr()->GetActorByConfigID(kDancer)));
        const auto visitors = All<VRN_COtherPlayer>();
        ASSERT_FALSE(visitors.empty());
        EXPECT_TRUE(walks(visitors[0]));
    }
    // Waits for a cutscene that starts at this place, and for what it shows. Then skips the rest.
    template <class F>
    void Scene(int id, F&& shown) {
        PlotAniMgr& scenes = *PlotAniMgr::Instance();
        ASSERT_TRUE(Until([&] { return scenes.CurID() == id; }, 2));
        EXPECT_TRUE(Until(shown, 10));
        scenes.SkipCutScene();
        EXPECT_EQ(scenes.CurID(), 0);
    }
    void PlayWithPeople() {
        Scene(11, [] { return Player()->curActorState() == AS_STORY_PLAY_ANIM_LOOP; });
    }
    void PlayWithFigures() {
        Scene(12, [] {
            const auto* deer = engine::Find("Deer");
            return deer && deer->Active();
        });
    }
    void PlayWithPanels() {
        MainPanelMgr& panels = *MainPanelMgr::Instance();
        Scene(13, [&] {
            if (panels.IsShow("UIChapter"))
                panels.GetPanel("UIChapter")->node()->DeepFindChild("Next")->Get<engine::Button>()->Click();
            // After the talk, the scene lets the player steer.
            return CoreEntry::gJoystickMgr()->IsShow() && !VRN_GamePadMgr::IsPositionOverUI({320, 270});
        });
    }
    void Sequence() {
        MainPanelMgr& panels = *MainPanelMgr::Instance();
        const auto talks = [&] { return panels.IsShow("NPCCommonTkPanel"); };
        EXPECT_TRUE(WalkTo({64, 0, 17}));  // runs past
        EXPECT_FALSE(Until(talks, 4));
        EXPECT_TRUE(WalkTo({54, 0, 17}));
        EXPECT_TRUE(Until([] { return Player()->IsPlayingAction("open"); }, 1));
        EXPECT_TRUE(Until(talks, 6));
        EXPECT_LT(
            engine::Distance(CoreEntry::gActorMgr()->GetActorByConfigID(kJuggler)->GetPosition(), {52, 0, 20}),
            0.2f);
        panels.ReturnPrePanel(true);
    }
    void Hill() {
        const auto away = [] {
            return engine::Distance(engine::FindTagged("MainCamera")->node()->position(), Player()->GetPosition());
        };
        const float below = away();
        EXPECT_TRUE(WalkTo({45, 0, 8}));
        EXPECT_GT(away(), below + 0.5f);
    }
    void Pottery() {  // its models come from artists' files
        const auto* potter = engine::Find("Stands/Pottery/Potter");
        EXPECT_EQ(potter->GetBelow<engine::SkinnedRenderer>()->mesh->surfaces.size(), 1u);
        EXPECT_EQ(potter->Get<engine::ClipPlayer>()->pose().clip->motion->length, 3);
    }
    void Looks() { EXPECT_TRUE(engine::Find("Blue")->Active()); }  // a flower that only strong phones show
    void Boss() {
        const auto* camera = engine::FindTagged("MainCamera");
        const auto leave = [&] {
            EXPECT_TRUE(WalkTo({50, 0, 28}));
            EXPECT_TRUE(Until([&] { return camera->Get<CameraFollow>(); }, 5));
            Heal();
        };
        EXPECT_TRUE(camera->Get<CameraFollow>());
        EXPECT_TRUE(WalkTo({84, 0, 14}));
        EXPECT_TRUE(Until([&] { return camera->Get<VRN_CameraRotate>(); }, 1));
        engine::Find("Stands/Elevator/floor")->tag = "boss";  // as if another boss comes into sight
        EXPECT_TRUE(Until([&] { return camera->Get<VRN_CameraFocus>(); }, 8));
        EXPECT_EQ(engine::FindTagged("boss"), CoreEntry::gActorMgr()->GetActorByConfigID(kWrestler)->object());
        leave();
        EXPECT_TRUE(WalkTo({84, 0, 14}));
        EXPECT_TRUE(Until([&] { return camera->Get<VRN_CameraFocus>(); }, 1));  // without another entrance
        leave();
    }
    void Quake() {
        const auto* mode = engine::FindTagged("MainCamera")->Get<VRN_ICameraBase>();
        EXPECT_TRUE(Until([&] { return mode->m_cameraShake(); }, 3));
        EXPECT_TRUE(engine::Find("Dust"));
        EXPECT_TRUE(WalkTo({60, 0, 14}));
        EXPECT_FALSE(engine::Find("Dust"));
        EXPECT_FALSE(Until([&] { return mode->m_cameraShake(); }, 3));
    }
    void Trap() {
        EXPECT_TRUE(Until([&] { return Body().hp < Body().maxHp; }, 20));
        Heal();
    }
    void Buffs() {
        constexpr int kLarger = 2111, kPolymorphed = 2115, kAfraid = 2116;
        const auto dummy = [](int kind) { return CoreEntry::gActorMgr()->GetActorByConfigID(kind); };
        EXPECT_TRUE(Until([&] { return dummy(kLarger)->node()->localScale().x == 1.5f; }, 20));
        EXPECT_TRUE(Until([&] { return !dummy(kPolymorphed)->mVisiable; }, 20));
        const auto flees = [&] {
            return dummy(kAfraid)->curActorState() == AS_FEAR && dummy(kAfraid)->IsPlayingAction("run");
        };
        EXPECT_TRUE(Until(flees, 20));
    }
    void Skills() {
        const auto wolves = [] { return Player()->m_skillSummonList; };
        EXPECT_TRUE(Until([&] { return wolves().size() == 2; }, 20));
        EXPECT_TRUE(Until([&] { return Player()->curActorState() != AS_ATTACK; }, 5) && WalkTo({53, 0, 62}));
        for (const SummonData& wolf : wolves()) {
            const CActorObject* actor = CoreEntry::gActorMgr()->GetActorByEntityID(wolf.entityid);
            EXPECT_TRUE(
                Until([&] { return engine::Distance(actor->GetPosition(), Player()->GetPosition()) < 5; }, 10));
        }
    }
    void LeapingShot() {
        std::set<int> struck;
        const auto leaps = [&] {
            for (const VRN_TanTanLe* shot : All<VRN_TanTanLe>())
                for (const auto& monster : CoreEntry::gActorMgr()->GetAllMonsterActors())
                    if (VRN_BaseTool::GetDistanceInXZ(shot->node()->position(), monster->GetPosition()) < 0.5f)
                        struck.insert(monster->m_nEntity);
            return struck.size() > 1;
        };
        EXPECT_TRUE(Until(leaps, 8));
    }
};

TEST_F(Fairground, ShowsEachStand) {
    const auto gait = kit::GaitWatch::Begin();
    ASSERT_TRUE(WalkTo({13, 0, 59}));
    PlayerData::Instance()->MoveToPos({5, 0, 70}, kQingyun, 0);  // into the portal
    ASSERT_TRUE(Until([&] { return IsInMap(kFairground) && Player()->curActorState() == AS_STAND; }, 60))
        << Lines();
    const struct {
        const char* name;
        Vec3 place;
        void (Fairground::*look)();
    } stands[] = {
        {"showroom", {22, 0, 60}, &Fairground::Showroom},
        {"figures", {30, 0, 60}, &Fairground::Figures},
        {"widgets", {14, 0, 60}, &Fairground::Widgets},
        {"roles", {38, 0, 60}, &Fairground::Roles},
        {"walkers", {38, 0, 50}, &Fairground::Walkers},
        {"doors", {20, 0, 50}, &Fairground::Doors},
        {"elevator", {38, 0, 38}, &Fairground::Elevator},
        {"trap", {44, 0, 60}, &Fairground::Trap},
        {"hidden trap", {50, 0, 60}, &Fairground::Trap},
        {"camp", {52, 0, 42}, &Fairground::Camp},
        {"crates", {56, 0, 40}, &Fairground::Crates},
        {"statue", {76, 0, 44}, &Fairground::Statue},
        {"skills", {53, 0, 74}, &Fairground::Skills},
        {"leaping shot", {41, 0, 74}, &Fairground::LeapingShot},
        {"dancer", {69, 0, 60}, &Fairground::Dancer},
        {"buffs", {78, 0, 62}, &Fairground::Buffs},
        {"pottery", {90, 0, 54}, &Fairground::Pottery},
        {"boss", {64, 0, 22}, &Fairground::Boss},
        {"quake", {68, 0, 10}, &Fairground::Quake},
        {"sequence", {44, 0, 17}, &Fairground::Sequence},
        {"hill", {55, 0, 8}, &Fairground::Hill},
        {"play with panels", {39, 0, 17}, &Fairground::PlayWithPanels},
        {"play with figures", {26, 0, 17}, &Fairground::PlayWithFigures},
        {"looks", {20, 0, 10}, &Fairground::Looks},
        {"play with people", {13, 0, 22}, &Fairground::PlayWithPeople},
    };
    for (const auto& stand : stands) {
        SCOPED_TRACE(stand.name);
        ASSERT_TRUE(WalkTo(stand.place)) << Lines();
        (this->*stand.look)();
    }
    EXPECT_EQ(gait->Faults(), "");
}

// The floors of a tower may use the same scene, which is loaded only once.
TEST_F(Fairground, StartsAgainOnTheNextFloorOfATower) {
    const auto arrives = [&](engine::Vec2 place) {
        world.With([&, id = Me().id](sample::GameWorld& w) { w.Send(w.players.at(id), kFairground, place); });
        return Until([&] { return MapMgr::Instance()->IsLoading; }, 10) &&
               Until([&] { return IsInMap(kFairground); }, 60);
    };
    for (int floor = 0; floor < 2; ++floor) {
        ASSERT_TRUE(arrives({84, 14})) << Lines();
        EXPECT_TRUE(Until([] { return engine::FindTagged("MainCamera")->Get<VRN_CameraRotate>(); }, 5)) << floor;
        Wait(2);  // the boss roars
    }
    const auto* sequence = engine::Find("Stands/Sequence")->Get<engine::Timeline>();
    for (int floor = 0; floor < 2; ++floor) {
        ASSERT_TRUE(arrives({54, 17})) << Lines();
        EXPECT_TRUE(Until([&] { return sequence->IsPlaying(); }, 5)) << floor;
    }
    for (int floor = 0; floor < 2; ++floor) {
        ASSERT_TRUE(arrives({22, 60})) << Lines();
        EXPECT_FALSE(sequence->IsPlaying());
        Wait(2);  // the end of the load closes dialogs
        EXPECT_TRUE(MainPanelMgr::Instance()->IsShow("UIShowroom")) << floor;
    }
}

TEST_F(Fairground, ShowsAFigureAfterALoginBesideIt) {
    Send(kFairground);
    ASSERT_TRUE(Until([&] { return IsInMap(kFairground) && WalkTo({30, 0, 60}); }, 60)) << Lines();
    ASSERT_TRUE(Until([&] { return glm::distance(Body().at, {30, 60}) < 1; }, 5));  // the next login begins there
    Restart();
    EXPECT_TRUE(Until([] { return Visitor() != nullptr; }, 60)) << Lines();
}

}  // namespace
