/*
 * Runs further model views of the interface: the mount, an NPC, four treasure slots, a figure that
 * reacts to taps, a new role on its platform, and a group of which one object is shown. Several of
 * them keep their state in static members such as CurModeShow, RoleModelList and CameraObj, so a
 * second panel works on the same objects as the first. Tests prepare tables and files, call the
 * view, let frames pass with Step and then compare nodes and clips.
 */
#include "actor/player_data.h"
#include "engine/interface/graphic.h"
#include "engine/show/audio.h"
#include "navigation/agents/player_agent.h"
#include "ui/views/npc_camera_show.h"
#include "ui/views/ride_model_show.h"
#include "ui/views/role_ani_ctrl.h"
#include "ui/views/role_drag.h"
#include "ui/views/role_model_show.h"
#include "ui/views/secrect_treasure.h"
#include "ui/views/views.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

struct Views : WithModels<Client> {
    // Sets a field by the name under which the class registered it. Both the class and the field
    // must be registered, because the results of Find are used unchecked.
    template <class T>
    static void Set(T* component, const char* field, engine::Value value) {
        const auto& data = *engine::Classes().Find(typeid(T));
        engine::SetField(component, *data.Find(field), value);
    }
    static std::shared_ptr<engine::PointerEvent> Drag(float x) {
        auto drag = std::make_shared<engine::PointerEvent>();
        drag->movement = {x, 0};
        return drag;
    }
    static engine::ClipPlayer* Clips(const char* model) { return engine::Find(model)->Get<engine::ClipPlayer>(); }
};

TEST_F(Views, AMountKeepsItsRotationAndReturnsToItsStandingClip) {
    View("UI/Templates/Ride/RideModelShow", "RideModelShow", R"("ModelParent": {"node": "ModelParent"})");
    Clip("enter001");
    Model(3, "posY = 2, rotateY = 30, scaleX1 = 3, scaleY1 = 3, scaleZ1 = 3", "stand idle enter001");
    // The column modelui3 names the figure. Another column, chosen by the profession, names the
    // row that places it: model0 here, model4 once the profession is 4 below.
    kit::Row("GetHorseCfg", 1, "modelui3 = 3, model0 = 3");
    kit::Row("GetHorseCfg", 2, "modelui3 = 99, model0 = 99");
    SceneObject* image = Picture("image");
    auto* drag = image->Add<RideModelDrag>();
    RideModelShow::ShowHorseActionAnimation();
    Step(1);                          // the mount is known only after an answer of the server
    RideModelShow::ShowRideModel(0);  // the player has no mount yet
    Step();
    RideModelShow::ShowRideModel(1);
    SceneObject* mount = RideModelShow::CurModeShow->GetHorseModel();
    ASSERT_TRUE(mount);
    const engine::Node& place = *mount->node()->Parent();
    EXPECT_EQ(place.localPosition(), Vec3(0, 2, 0));
    EXPECT_EQ(place.localScale(), Vec3(3));
    // The picture was made before the view existed, so it has to pick up the texture in a later
    // frame.
    Step(0.1);
    EXPECT_TRUE(image->Get<engine::RawImage>()->texture);
    EXPECT_TRUE(Clips("3(Clone)")->IsPlaying("stand"));

    RideModelShow::ShowEnterAnimation();
    // A tap right after ShowEnterAnimation ends with enter001 playing, a tap on the standing mount
    // with idle. Either way the mount returns to stand when the clip is over.
    Tap({500, 250});
    EXPECT_TRUE(Clips("3(Clone)")->IsPlaying("enter001"));
    Step(1.1);
    EXPECT_TRUE(Clips("3(Clone)")->IsPlaying("stand"));
    Tap({500, 250});
    EXPECT_TRUE(Clips("3(Clone)")->IsPlaying("idle"));
    Step(1.1);
    EXPECT_TRUE(Clips("3(Clone)")->IsPlaying("stand"));

    Touch(engine::TouchPhase::Began, {500, 250});
    Touch(engine::TouchPhase::Moved, {560, 250});
    Touch(engine::TouchPhase::Ended, {560, 250});
    // Showing the mount that is already there must not reset its rotation: the drag to the right
    // took it from the row's 30 degrees to 26.
    RideModelShow::ShowRideModel(1);
    EXPECT_NEAR(Yaw(place), 26, 0.01);
    // Mount 2 leads to model 99, which doesn't exist. The view reports an error and keeps the old
    // mount.
    RideModelShow::ShowRideModel(2);
    ExpectErrors(1);
    EXPECT_EQ(RideModelShow::CurModeShow->GetHorseModel(), mount);
    RideModelShow::HideRideModel();
    drag->OnDrag({1, 0});
    EXPECT_NEAR(Yaw(place), 26, 0.01);

    Row(4, "posY = 5");
    kit::Row("GetHorseCfg", 1, "modelui3 = 3, model0 = 3, model4 = 4");
    PlayerData::Instance()->BaseAttr.SetProf(4);
    // Profession 4 takes the place from row 4, so the height changes from 2 to 5. The figure is
    // still model 3, so the same object stays.
    RideModelShow::ShowRideModel(1);
    EXPECT_EQ(place.localPosition(), Vec3(0, 5, 0));
    EXPECT_EQ(RideModelShow::CurModeShow->GetHorseModel(), mount);

    // A dialog that has shown the mount closes over a panel that shows it, too.
    auto config = std::make_shared<UIPanelConfig>();
    config->templatePath = "ui/plain";
    config->type = UIPanelConfig::kDialog;
    Panels().RegPanel(config, "Stable");
    image->node()->SetParent(Panels().Open("Stable")->node());
    // The picture in the open panel still shows the mount, so HideRideModel has to leave the view
    // active. The view is hidden once the picture is inactive or its panel has closed.
    RideModelShow::HideRideModel();
    Step();
    EXPECT_TRUE(RideModelShow::CurModeShow->object()->Active());
    image->SetActive(false);  // the player looks at another tab
    Step();
    EXPECT_FALSE(RideModelShow::CurModeShow->object()->Active());
    image->SetActive(true);
    Step(0.1);
    EXPECT_TRUE(RideModelShow::CurModeShow->object()->Active());
    EXPECT_TRUE(Clips("3(Clone)")->IsPlaying("stand"));
    RideModelShow::HideRideModel();
    Panels().Close("Stable");
    Step();
    EXPECT_FALSE(RideModelShow::CurModeShow->object()->Active());
    Panels().Open("Stable");
    RideModelShow::ShowRideModel(1);
    // The hide waits until the panel closes. The ShowRideModel after it has to cancel it, or
    // closing this panel would hide the mount of the next one.
    RideModelShow::HideRideModel();
    RideModelShow::ShowRideModel(1);  // by the next panel, before this one has closed
    Panels().Close("Stable");
    Step();
    EXPECT_TRUE(RideModelShow::CurModeShow->object()->Active());
}

TEST_F(Views, ANewNpcReplacesTheLastOne) {
    View("UI/Templates/NPC/NpcTkCamera", "NpcCameraShow", R"("modelParent": {"node": "ModelParent"})");
    Model(1);
    Part(2);
    // The second call comes in the same frame as the first, so the view must also drop a model
    // that was never drawn. After Step one child is left.
    for (const char* path : {"m/1", "m/2"}) NpcCameraShow::ShowModel(path);
    Step();
    const engine::Node* place = NpcCameraShow::CurModeShow->node()->Child("ModelParent");
    ASSERT_EQ(place->ChildCount(), 1u);
    EXPECT_EQ(place->ChildAt(0)->Name(), "2(Clone)");
    EXPECT_EQ(place->ChildAt(0)->localScale(), Vec3(1));
    EXPECT_EQ(place->ChildAt(0)->localPosition(), Vec3(0));
    EXPECT_TRUE(place->Owner()->Active());
    // A Ref becomes empty when its object is destroyed, so it shows that the whole view is gone.
    // The next ShowModel has to create another view, which stays empty here because m/99 doesn't
    // exist.
    const engine::Ref<SceneObject> view = NpcCameraShow::CurModeShow->object();
    NpcCameraShow::DestroyNpcCamera();
    Step();
    EXPECT_FALSE(view);
    NpcCameraShow::ShowModel("m/99");
    Step();
    EXPECT_EQ(NpcCameraShow::CurModeShow->node()->Child("ModelParent")->ChildCount(), 0u);
}

TEST_F(Views, TreasuresHaveFourSlots) {
    ShipFile("treasures.sceneobject", R"({"name": "treasures", "children": [
        {"name": "modelParent1"}, {"name": "modelParent2"}, {"name": "modelParent3"}, {"name": "modelParent4"}]})");
    Model(1, "", "stand idle");
    Model(2, "", "stand idle");
    Part(10);
    auto* panel = Picture("panel")->Add<SecrectTreasure>();
    panel->SetModel(1, 0);  // the template's path isn't set yet
    Set(panel, "modelParentPath", std::string("treasures"));
    // Takes the number in the node's name, which starts at 1, while the panel's calls count slots
    // from 0. SetModel(1, 2) therefore fills slot(3).
    const auto slot = [](int n) {
        std::string names;
        SceneObject* place = engine::Find("UIRoot3D/treasures(Clone)/modelParent" + engine::ToText(n));
        for (const auto& child : place->node()->Children()) names += child->Name();
        return names;
    };
    panel->SetModel(1, 2);
    EXPECT_EQ(slot(3), "1(Clone)");
    // The valid slots are 0 to 3, so these are the numbers next to the range. Both calls must
    // ignore them.
    for (const int outside : {-1, 4, 5}) {
        panel->SetModel(2, outside);
        panel->RemoveModel(outside);
    }
    panel->SetModel(2, 3);
    EXPECT_EQ(slot(4), "2(Clone)");
    panel->SetModel(1, 0);
    EXPECT_EQ(slot(1), "1(Clone)");
    const engine::Ref<SceneObject> first = SecrectTreasure::RoleModelList[0];
    panel->SetModel(1, 0);
    EXPECT_TRUE(first);

    // A slot is updated even when the requested model is the one that was set last, in another slot.
    panel->SetModel(2, 1);
    panel->SetModel(1, 2);
    // Slot 1 holds model 2, while model 1 was set last, in slot 2. Comparing with the last model
    // alone would skip this call and leave model 2 there.
    panel->SetModel(1, 1);
    EXPECT_EQ(slot(2), "1(Clone)");
    Row(7);
    // Model 7 has a row but no file yet, so the slot keeps what it shows. The same request
    // succeeds once the file exists.
    panel->SetModel(7, 1);
    EXPECT_EQ(slot(2), "1(Clone)");
    Model(7, "", "stand idle");
    panel->SetModel(7, 1);
    EXPECT_EQ(slot(2), "7(Clone)");
    EXPECT_TRUE(Clips("7(Clone)")->IsPlaying("stand"));

    Part(12, true);
    kit::Row("GetItemCfg", 12, "vmesh4 = 12");
    // Weapons and clips go to the model that was set last, here model 7 in slot 1.
    panel->ShowWeapon(10, false);
    panel->SetWeapon(0, 0, 12, 4);
    EXPECT_EQ(On(SecrectTreasure::RoleModelList[1].Get(), "DM_R_Hand"), "10 DM_R_wuqi01 ");
    EXPECT_EQ(On(SecrectTreasure::RoleModelList[1].Get(), "DM_L_Hand"), "DM_L_wuqi01 ");
    panel->ShowSkillActionAnimation("idle");
    EXPECT_TRUE(Clips("7(Clone)")->IsPlaying("idle"));
    // Model 2 is already in slot 3, but the call still makes it the last one. Model 7 must return
    // to stand all the same when its clip ends.
    panel->SetModel(2, 3);  // becomes the model that was set last
    Step(1.1);
    EXPECT_TRUE(Clips("7(Clone)")->IsPlaying("stand"));
    panel->SetModel(7, 1);
    // Connects the drag from a script: the listener hands the event to OnDragEvent. One move to
    // the right turns the last model by -6 degrees, which reads as 354.
    LuaMgr::DoString(R"(function Connect(area, panel)
        UIEventListener.Get(area).onDrag = function(object, drag) panel:OnDragEvent(object, drag) end
    end)");
    ScriptFn<void(SceneObject*, SecrectTreasure*)>("Connect")(panel->object(), panel);
    Touch(engine::TouchPhase::Began, {500, 250});
    Touch(engine::TouchPhase::Moved, {560, 250});
    EXPECT_NEAR(Yaw(*SecrectTreasure::RoleModelList[1]->node()), 354, 0.01);
    panel->RemoveModel(1);
    EXPECT_EQ(slot(2), "");

    for (const bool shown : {false, true}) {
        panel->object()->SetActive(shown);
        EXPECT_EQ(SecrectTreasure::CameraObj->Active(), shown);
    }
    for (const char* model : {"1(Clone)", "2(Clone)"})
        EXPECT_TRUE(Clips(model)->IsPlaying("stand")) << "in the panel that opened again";
    // The list and the camera are static, so destroying the panel has to clear them for the next
    // one.
    engine::DestroyNow(panel->object());
    EXPECT_FALSE(SecrectTreasure::CameraObj);
    EXPECT_TRUE(SecrectTreasure::RoleModelList.empty());
    EXPECT_EQ(Panels().UIRoot3d->node()->ChildCount(), 0u);
    panel = Picture("next panel")->Add<SecrectTreasure>();
    Set(panel, "modelParentPath", std::string("treasures"));
    panel->object()->SetActive(false);  // on a closed tab
    panel->SetModel(1, 0);
    EXPECT_FALSE(SecrectTreasure::CameraObj->Active());
    panel->object()->SetActive(true);
    EXPECT_EQ(slot(1), "1(Clone)");
    // This panel never set a model, so its end must not clear the static state that the other
    // panel is using.
    auto* hidden = Picture("hidden panel")->Add<SecrectTreasure>();
    hidden->object()->SetActive(false);
    engine::DestroyNow(hidden->object());  // to save memory
    EXPECT_TRUE(SecrectTreasure::CameraObj) << "the player still looks at it";
}

TEST_F(Views, ClicksPlayTheRolesSkillsInTurn) {
    ShipFile("role.sceneobject", R"({"name": "role", "children": [{"name": "modelParent"}]})");
    for (const char* clip : {"standby", "skill001", "skill003"}) Clip(clip);
    Model(1, "", "standby skill001 skill003");
    auto* area = Picture("area")->Add<RoleDrag>();
    area->SetModel(1);
    Set(area, "modelParentPath", std::string("role"));
    area->SetModel(9);  // there is no row for this model
    Row(9);
    area->SetModel(9);  // there is no template for this model
    Model(9, "", "standby skill001 skill003");
    // The copy keeps the name 9 inside, so the figure is called 9(Clone) whichever of the two
    // files is loaded.
    ShipFile("m/9_DL.sceneobject", engine::ReadFile(Folder() / "m/9.sceneobject").value_or(""));
    for (const int model : {9, 1, 9}) {
        area->SetModel(model);
        EXPECT_EQ(engine::Find("UIRoot3D/role(Clone)/modelParent")->node()->ChildCount(), 1u);
    }
    area->SetModel(1);
    Tap({500, 250});
    area->SetModel(9);  // this figure reacts to taps although the skill of the last one isn't over
    auto* clips = Clips("UIRoot3D/role(Clone)/modelParent/9(Clone)");
    EXPECT_TRUE(clips->IsPlaying("standby"));
    Touch(engine::TouchPhase::Began, {500, 250});
    Touch(engine::TouchPhase::Moved, {560, 250});
    Touch(engine::TouchPhase::Ended, {560, 250});
    area->SetModel(9);  // does nothing: the figure is already shown
    EXPECT_EQ(Clips("UIRoot3D/role(Clone)/modelParent/9(Clone)"), clips);
    EXPECT_NEAR(Yaw(*clips->node()), 354, 0.01);
    // Takes the digits that follow "skill" in the clip's name. Model 9 has 003 but no 002.
    EXPECT_TRUE(area->findAction("003"));
    EXPECT_FALSE(area->findAction("002"));
    std::string played;
    for (int i = 0; i < 4; ++i) {
        Tap({500, 250});
        Tap({500, 250});  // ignored while the first tap's skill is playing
        // Records the clip that plays after each pair of taps. The turn starts over after 003 and
        // passes over 002, hence 003, 001, 003, 001.
        for (const char* clip : {"skill001", "skill003", "standby"})
            if (clips->IsPlaying(clip)) played += std::string(clip) + " ";
        Step(1.1);
        EXPECT_TRUE(clips->IsPlaying("standby"));
    }
    ExpectErrors(1);  // "skill002" is missing; the next tap plays the skill after it
    EXPECT_EQ(played, "skill003 skill001 skill003 skill001 ");
    for (const bool shown : {false, true}) {  // a hidden view must not go on drawing the figure
        area->object()->SetActive(shown);
        EXPECT_EQ(engine::Find("UIRoot3D/role(Clone)") != nullptr, shown);
    }
    EXPECT_TRUE(clips->IsPlaying("standby"));
    area->LoadParent();
    area->SetModel(9);
    EXPECT_TRUE(engine::Find("UIRoot3D/role(Clone)/modelParent/9(Clone)"));
    engine::DestroyNow(area->object());
    EXPECT_EQ(Panels().UIRoot3d->node()->ChildCount(), 0u);
}

TEST_F(Views, ANewRoleCanBeTurnedOnlyAfterItsEntrance) {
    ShipFile("m/1.sceneobject", R"({"name": "1", "components": [{"class": "PlayerAgent"}],
        "children": [{"name": "DM_R_Hand"}, {"name": "E_back"}]})");
    Row(1, "castShadow = 'E_back'");
    Part(10, true);
    Part(11);
    Part(20);
    ShipFile("voice.sound", R"({"kind": "audioclip"})");
    kit::Row("GetAudioDesc", 5, "triggerRatio = 101, filesNum = 1, fileName_0 = 'voice'");
    SceneObject* area = Picture("area");
    SceneObject* panel = engine::NewObject("panel");
    // The panel stays inactive until its fields are set, so the component becomes active with both
    // in place.
    panel->SetActive(false);
    auto* role = panel->Add<RoleModelShow>();
    Set(role, "Path", std::string("platform"));
    Set(role, "mModelDragUI", engine::Value(area));
    panel->SetActive(true);
    const auto drag = [&] {  // by one drag event, to the left
        Touch(engine::TouchPhase::Began, {500, 250});
        Touch(engine::TouchPhase::Moved, {440, 250});
        Touch(engine::TouchPhase::Ended, {440, 250});
    };

    // The path can't be resolved while the panel starts, so SetModel has to look the platform up
    // itself.
    engine::NewObject("platform");  // loaded after the panel
    role->SetModel("", 1, 11, 20, false, 5, 5, 1);
    Step();
    const auto figure = [] { return engine::Find("platform/1(Clone)"); };
    ASSERT_TRUE(figure());
    EXPECT_FALSE(figure()->Get<PlayerAgent>()->enabled());
    // Switching off the agent must touch the copy alone. If the loaded template were changed,
    // later copies would start without a working agent, too.
    EXPECT_TRUE(CoreEntry::gResLoader()->Load("m/1")->Root()->Get<PlayerAgent>()->enabled());
    EXPECT_EQ(On(figure(), "DM_R_Hand"), "11 ");
    EXPECT_EQ(On(figure(), "E_back"), "20 ");
    EXPECT_EQ(figure()->node()->Child("E_back")->Owner()->layer, engine::LayerOf("mainplayer"))
        << "for the shadow";
    EXPECT_TRUE(figure()->Get<engine::AudioSource>()->IsPlaying());
    EXPECT_EQ(engine::Audio::Started().size(), 2u) << "the sound of the panel, and the voice of the role";
    // During the entrance a drag is ignored. After 5.1 seconds the entrance is over, and one drag
    // event to the left turns the figure from 0 to 10 degrees.
    drag();
    EXPECT_NEAR(Yaw(*figure()->node()), 0, 0.01);
    Step(5.1);
    drag();
    EXPECT_NEAR(Yaw(*figure()->node()), 10, 0.01);

    role->SetModel("", 1, 10, 0, true, 0, 0, 1);  // the figure has no left hand, and there is no voice
    ExpectErrors(2);
    Step();
    EXPECT_EQ(On(figure(), "DM_R_Hand"), "DM_R_wuqi01 ");
    EXPECT_FALSE(engine::Find("10(Clone)"));
    ShipFile("m/2.sceneobject", R"({"name": "2"})");
    Row(2);
    role->SetModel("", 2, 11, 0, false, 0, 0, 1);  // this figure has no hands at all
    ExpectErrors(2);
    Step();
    // A weapon that finds no hand has to be destroyed, not left loose in the scene.
    EXPECT_FALSE(engine::Find("11(Clone)"));
    role->SetModel("", 99, 0, 0, false, 0, 0, 1);
    EXPECT_FALSE(figure());

    // Default models stand in for those that aren't downloaded yet.
    LuaMgr::DoString("Common = {GetDefaultModelId = function(kind) return kind == 1 and 1 or 11 end}");
    for (const int missing : {7, 8}) Row(missing);
    // Models 7 and 8 have rows but no files. The script gives 1 for kind 1 and 11 for other kinds,
    // so figure 1 appears with weapon 11.
    role->SetModel("", 7, 8, 0, false, 0, 5, 1);
    ASSERT_TRUE(figure());
    EXPECT_EQ(On(figure(), "DM_R_Hand"), "11 ");
    engine::DestroyNow(panel);
    Step();
    EXPECT_FALSE(figure()) << "the platform may outlive the panel";
}

TEST_F(Views, OnlyOneObjectOfAGroupIsShown) {
    auto* group = engine::NewObject("group")->Add<RoleAniCtrl>();
    std::vector<engine::Ref<SceneObject>> all;
    for (const char* name : {"default", "0", "1"}) all.emplace_back(engine::NewObject(name))->SetActive(false);
    Set(group, "mDefaultGo", engine::Value(all[0].Get()));
    Set(group, "mAnimationGo", engine::Value(std::vector{all[1], all[2]}));
    // The second number is a position in all, where the default object comes first. Animation 1 is
    // therefore object 2 and animation 0 is object 1, while -1, 2 and -5 lie outside the two
    // animations and show the default.
    for (const auto& [index, shown] : {std::pair{1, 2}, {0, 1}, {-1, 0}, {1, 2}, {2, 0}, {-5, 0}}) {
        RoleAniCtrl::Instance()->ShowAnimation(index);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(all[std::size_t(i)]->ActiveSelf(), i == shown) << index;
    }
}

}  // namespace
