/*
 * Drives a view that shows a 3D model in a picture of the interface, through its public calls and
 * simulated touches, and then looks at the resulting nodes. The view copies the scene named by
 * modelParentPath below UIRoot3D and hangs the requested model under that scene's modelParent
 * node. Removed parts vanish and clips end as frames pass, so tests call Step before they check
 * them. Table rows and asset files are made separately, because a row without a file stands for a
 * model that can't be loaded yet.
 */
#include "ui/views/magic_key_drag.h"

#include "assets/pools/scene_object_pool_mgr.h"
#include "core/game_event.h"
#include "engine/interface/graphic.h"
#include "ui/views/views.h"

using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec3;

namespace {

struct Viewers : WithModels<Client> {
    void SetUp() override {
        WithModels::SetUp();
        // The node modelParent sits deeper than the children of the scene's root, so the view has
        // to search the whole tree for it.
        ShipFile(
            "viewer.sceneobject",
            std::string(
                R"({"name": "viewer", "children": [{"name": "deep", "children": [{"name": "modelParent"}]}, )") +
                kCamera + "]}");
        Model(1);
        Model(2);
        viewer = NewViewer();
    }
    MagicKeyDrag* NewViewer() {
        auto* made = Picture("image")->Add<MagicKeyDrag>();
        engine::SetField(made, *engine::Classes().Find("MagicKeyDrag")->Find("modelParentPath"),
                         std::string("viewer"));
        return made;
    }
    // Find skips inactive objects, so null means that the scene is hidden, destroyed or not loaded
    // yet. Tests use this as the sign that the view draws nothing.
    static SceneObject* Place() { return engine::Find("UIRoot3D/viewer(Clone)/deep/modelParent"); }
    static SceneObject* Shown() {
        SceneObject* place = Place();
        // The model is the first child of its place. An effect that isn't bound to the model comes
        // after it.
        engine::Node* model = place ? place->node()->ChildAt(0) : nullptr;
        return model ? model->Owner() : nullptr;
    }
    static bool Plays(const char* clip) { return Shown()->Get<engine::ClipPlayer>()->IsPlaying(clip); }
    int Tips() {
        int count = 0;
        for (const auto& line : log) count += line.text.starts_with("模型路径错误: ");
        return count;
    }

    MagicKeyDrag* viewer;
};

TEST_F(Viewers, TurnTheirModelWhenDragged) {
    viewer->OnDrag({1, 0});  // does nothing: no model is shown yet
    // The offset of 1 is scaled by the place's 2 and added to the scene's height of 1000, which
    // gives the 1002 below. The rotation of 90 degrees is where the drags start.
    viewer->SetModelEx(1, 2, {0, 1, 0}, {0, 90, 0}, false, 0, 0);
    SceneObject* model = Shown();
    ASSERT_TRUE(model);
    EXPECT_EQ(model->node()->position(), Vec3(0, 1002, 0));
    EXPECT_EQ(Place()->node()->localScale(), Vec3(2));
    const auto* image = viewer->Get<engine::RawImage>();
    ASSERT_TRUE(image->texture && image->material);
    EXPECT_EQ(image->texture->width, 64);

    Touch(TouchPhase::Began, {500, 250});
    // Each drag event turns the model by 6 degrees against the horizontal direction, however far
    // the finger went. Moving 60 to the right gives 90 - 6 = 84, moving 5 to the left gives 84 + 6
    // = 90, and a purely vertical move changes nothing.
    Touch(TouchPhase::Moved, {560, 250});
    EXPECT_NEAR(Yaw(*model->node()), 84, 0.01);
    EXPECT_NEAR(model->node()->forward().y, 0, 0.001f) << "it stands upright";
    Touch(TouchPhase::Moved, {555, 290});
    EXPECT_NEAR(Yaw(*model->node()), 90, 0.01);
    Touch(TouchPhase::Moved, {555, 300});
    EXPECT_NEAR(Yaw(*model->node()), 90, 0.01);

    viewer->SetModel(1, 5, false);  // does nothing: the model is already shown
    EXPECT_EQ(Shown(), model);
    EXPECT_EQ(Place()->node()->localScale(), Vec3(2));
    viewer->SetModel(2, 1, false);
    EXPECT_EQ(Shown()->name, "2(Clone)");
    viewer->RemoveModel();
    EXPECT_FALSE(Place());  // the view is inactive
    // RemoveModel has to forget the shown id. Otherwise this request for the same model would
    // count as already fulfilled and the view would stay empty.
    viewer->SetModel(2, 1, false);
    EXPECT_EQ(Shown()->name, "2(Clone)");
    viewer->SetModel(99, 1, false);  // there is no row for this model
    EXPECT_FALSE(Shown());
    viewer->SetModel(2, 1, false);
    EXPECT_TRUE(Shown());
}

TEST_F(Viewers, PlaceTheirModelByItsRowOrAsAScriptWants) {
    Model(3, "posY = 2, rotateY = 30, scaleX = 4, scaleY = 5, scaleZ = 6, scaleX1 = 7, scaleY1 = 8, scaleZ1 = 9");
    // These do nothing: no model is shown yet.
    viewer->SetFixedCfgPosition(1, 2, 3, 0, 90, 0);
    viewer->SetCfgPosition(true);
    viewer->HideModelTran("body");
    viewer->FootprintTrailingAddPfx("m/1");
    viewer->SetFootPrintModel(1);
    viewer->SetWingModel(1);
    viewer->SetModel(3, 2, false);
    const auto expectPlace = [&](Vec3 at, float yaw, Vec3 scale) {
        EXPECT_EQ(Place()->node()->localPosition(), at);
        EXPECT_NEAR(Yaw(*Place()->node()), yaw, 0.01);
        EXPECT_EQ(Place()->node()->localScale(), scale);
    };
    // True selects scaleX1 to scaleZ1, hence 7, 8, 9, and false selects scaleX to scaleZ, hence 4,
    // 5, 6. Position and rotation are the same in both cases.
    viewer->SetCfgPosition(true);
    expectPlace({0, 2, 0}, 30, {7, 8, 9});
    viewer->SetCfgPosition(false);
    expectPlace({0, 2, 0}, 30, {4, 5, 6});
    // Overrides the row altogether: the scale becomes 1 instead of one of the row's two sets.
    viewer->SetFixedCfgPosition(1, 2, 3, 0, 90, 0);
    expectPlace({1, 2, 3}, 90, Vec3(1));
    viewer->SetMagicKeyModelY(4);
    EXPECT_EQ(Shown()->node()->localPosition(), Vec3(0, 4, 0));
}

TEST_F(Viewers, TellWhenTheirSceneHasNoPlaceForAModel) {
    // Replaces the scene from SetUp with one that has a camera but no modelParent. This still
    // works here because the viewer loads its scene at the first SetModel.
    ShipFile("viewer.sceneobject", std::string(R"({"name": "viewer", "children": [)") + kCamera + "]}");
    ExpectErrors(1);
    // Two requests, but a single error is expected: the view must not repeat it for each model.
    viewer->SetModel(1, 1, false);
    viewer->SetModel(1, 1, false);
    EXPECT_TRUE(std::ranges::any_of(log, [](const auto& line) {
        return line.text.find("viewer has no node \"modelParent\"") != line.text.npos;
    }));
}

TEST_F(Viewers, DestroyTheirModelSceneWithTheImage) {
    viewer->LoadParent();
    viewer->SetModel(1, 1, false);
    // Repeating LoadParent must not leave a second scene below UIRoot3D, and a model can still be
    // requested afterwards.
    viewer->LoadParent();
    EXPECT_EQ(Panels().UIRoot3d->node()->ChildCount(), 1u);
    viewer->SetModel(1, 1, false);
    EXPECT_TRUE(Shown());
    viewer->SetEnabled(false);
    EXPECT_FALSE(Place());
    viewer->SetEnabled(true);
    EXPECT_TRUE(Shown());
    engine::DestroyNow(viewer->object());
    EXPECT_EQ(Panels().UIRoot3d->node()->ChildCount(), 0u);

    // The panel is destroyed before it was ever active.
    root->SetActive(false);
    viewer = NewViewer();
    viewer->SetModel(1, 1, false);
    // No frame has passed since SetModel, so the scene is still active although the panel isn't.
    // The Step after DestroyNow gives the cleanup one frame, whereas the scene of the active
    // viewer above had to vanish at once.
    EXPECT_TRUE(Shown());
    engine::DestroyNow(viewer->object());
    Step();
    EXPECT_EQ(Panels().UIRoot3d->node()->ChildCount(), 0u);
}

// Scripts set the models of all tabs when a panel opens. The phone shouldn't draw those that aren't seen.
TEST_F(Viewers, DrawNothingWhileTheirTabOrPanelIsClosed) {
    SceneObject* tab = Element("tab", root, {300, 300});
    viewer->node()->SetParent(tab->node());
    tab->SetActive(false);
    viewer->SetModel(1, 1, false);
    Step();
    EXPECT_FALSE(Place());
    // The model was requested on a closed tab. The request has to be kept until the tab opens, and
    // the scene must then follow each change of the tab.
    for (const bool open : {true, false, true}) {
        tab->SetActive(open);
        Step();
        EXPECT_EQ(Shown() != nullptr, open);
    }
    EXPECT_TRUE(Plays("stand"));
    tab->SetActive(false);
    viewer->SetModel(2, 1, false);
    Step();
    EXPECT_FALSE(Place()) << "it would draw into the picture of the open tab if they share a texture";

    auto config = std::make_shared<UIPanelConfig>();
    config->templatePath = "ui/plain";
    config->type = UIPanelConfig::kDialog;
    Panels().RegPanel(config, "Pets");
    tab->node()->SetParent(Panels().Open("Pets")->node());
    tab->SetActive(true);
    EXPECT_TRUE(Shown());
    Panels().Close("Pets");
    viewer->SetModel(1, 1, false);  // a late answer of the server
    Step(1);
    EXPECT_FALSE(Place());
    Panels().Open("Pets");
    EXPECT_TRUE(Plays("stand"));
    engine::DestroyNow(tab);
    Step(1);
    EXPECT_EQ(Panels().UIRoot3d->node()->ChildCount(), 0u);
}

// Otherwise each picture would show the models of all viewers.
TEST_F(Viewers, KeepTheirModelsApart) {
    const auto heights = [] {
        std::string all;
        for (const auto& scene : Panels().UIRoot3d->node()->Children())
            all += engine::ToText(scene->localPosition().y) + " ";
        return all;
    };
    viewer->SetModel(1, 1, false);
    MagicKeyDrag *second = NewViewer(), *third = NewViewer();
    second->SetModel(2, 1, false);
    // Scenes are stacked 100 units apart. The first viewer takes height 0 and the second gets 100.
    // Destroying the first frees 0 for the third, while the second keeps its height, hence "100 0
    // ".
    engine::DestroyNow(viewer->object());
    third->SetModel(2, 1, false);
    EXPECT_EQ(heights(), "100 0 ");
}

TEST_F(Viewers, PlayTheClipsForEnteringStandingAndIdling) {
    Model(3, "san_born = 'born'");
    // The entrance clip ends within 1.1 seconds and gives way to stand. After about 9 more seconds
    // the view plays another clip in between: born for model 3, idle for model 4 below.
    viewer->SetModel(3, 1, false);
    EXPECT_TRUE(Plays("born"));
    Step(1.1);
    EXPECT_TRUE(Plays("stand"));
    Step(9);
    EXPECT_TRUE(Plays("born"));
    Step(1.1);
    EXPECT_TRUE(Plays("stand"));

    Model(4, "", "idle");
    viewer->SetModel(4, 1, false);
    EXPECT_TRUE(Plays("stand"));
    viewer->ShowSkillActionAnimation("born");
    Step(1.1);
    EXPECT_TRUE(Plays("stand"));
    Step(9.1);
    EXPECT_TRUE(Plays("idle"));
    EXPECT_TRUE(viewer->PlayAnimation("born"));
    EXPECT_FALSE(viewer->PlayAnimation("fly"));
    viewer->ShowActionAnimation("");
    EXPECT_TRUE(Plays("stand"));
    Step(9.5);
    viewer->PlayAni("born");
    // By now 9.5 + 0.8 = 10.3 seconds have passed since the model began to stand, longer than the
    // 1.1 + 9.1 = 10.2 seconds after which idle was seen above. The clip started by PlayAni has to
    // hold it back.
    Step(0.8);
    EXPECT_TRUE(Plays("born")) << "the idle clip doesn't cut it off";
    viewer->ShowSkillActionAnimation("idle");
    EXPECT_TRUE(Plays("idle"));
    Step(1.1);
    EXPECT_TRUE(Plays("stand"));
    for (const bool active : {false, true}) viewer->object()->SetActive(active);  // a page that opens again
    viewer->SetModel(4, 1, false);
    EXPECT_TRUE(Plays("stand"));
}

TEST_F(Viewers, ShowADefaultModelUntilTheRealOneCanBeLoaded) {
    int tips = 0;
    CoreEntry::gEventMgr()->AddListener(GE_DOWNLOADING_TIPS,
                                        EventMgr::EventFunction([&](GameEvent, EventArg) { ++tips; }));
    // The script picks the substitute: kind 11 returns its parameter as the model id, other kinds
    // return 0, which means that there is none. Model 7 has a row but no file, so model 1 takes
    // its place.
    LuaMgr::DoString("Common = {GetDefaultModelId = function(kind, param) return kind == 11 and param or 0 end}");
    Row(7);
    viewer->SetModelDefault(7, 1, true, 11, 1);
    SceneObject* other = Shown();
    ASSERT_TRUE(other);
    EXPECT_EQ(other->name, "1(Clone)");
    viewer->SetModelDefault(7, 1, true, 11, 1);
    EXPECT_EQ(Shown(), other);
    viewer->SetModelDefault(7, 1, true, 5, 1);  // stays, because the same model is requested
    EXPECT_EQ(Shown(), other);
    EXPECT_EQ(tips, 0);
    Model(7);
    // The request is unchanged, but the file exists now. So the view can't skip a repeated request
    // while a default model is shown. It has to try the real one again.
    viewer->SetModelDefault(7, 1, true, 11, 1);
    EXPECT_EQ(Shown()->name, "7(Clone)");

    Row(8);
    viewer->SetModelDefault(8, 1, true, 5, 1);  // there is no default model of this kind
    EXPECT_FALSE(Shown());
    viewer->SetModel(1, 1, false);
    // Both requests for model 8 fail and empty the view, but together they cause one event and one
    // log line.
    viewer->SetModel(8, 1, true);
    EXPECT_FALSE(Shown());
    EXPECT_EQ(tips, 1);
    EXPECT_EQ(Tips(), 1);
    Model(8);
    viewer->SetModel(8, 1, true);
    EXPECT_TRUE(Shown());
}

TEST_F(Viewers, UseAPreloadedModelOnce) {
    MagicKeyDrag::AddCache(1);
    MagicKeyDrag::AddCache(1);
    MagicKeyDrag::AddCache(2);
    MagicKeyDrag::RemoveCache(2);
    EXPECT_FALSE(engine::Find("1(Clone)")) << "the model is invisible until a view shows it";
    // The file changes after the preloading. From here the name tells where a model came from:
    // 1(Clone) is the preloaded one, new(Clone) was loaded from the file afresh.
    ShipFile("m/1.sceneobject", R"({"name": "new"})");
    viewer->SetModel(1, 1, false);
    EXPECT_EQ(Shown()->name, "1(Clone)");
    EXPECT_TRUE(Shown()->Active());
    viewer->SetModel(2, 1, false);
    viewer->SetModel(1, 1, false);
    EXPECT_EQ(Shown()->name, "new(Clone)");
    MagicKeyDrag::AddCache(99);
    Row(9);
    MagicKeyDrag::AddCache(9);
    ExpectErrors(2);
}

TEST_F(Viewers, AttachWeaponsWingsAndFootprints) {
    Part(10);
    Part(11);
    Part(12, true);
    for (const int part : {10, 11, 12}) Row(part, "skl = ''");  // views show the models for the interface
    for (const int weapon : {11, 12})
        kit::Row("GetItemCfg", weapon, engine::Format("vmesh1 = {0}, vmesh4 = {0}", weapon));
    viewer->ShowWeapon(10, false);  // does nothing: no model is shown yet
    viewer->SetModel(1, 3, false);
    const auto hands = [&] { return On(Shown(), "DM_R_Hand") + "| " + On(Shown(), "DM_L_Hand"); };
    viewer->ShowWeapon(10, false);
    EXPECT_EQ(hands(), "10 | ");
    viewer->SetWeapon(0, 0, 12, 4);  // the fourth profession has a weapon in each hand
    viewer->SetWeapon(0, 0, 12, 4);
    // The two halves of weapon 12 move to the hands, and its emptied root must not stay behind.
    // Equipping it twice must not leave two pairs. Step lets the parts that were taken off vanish.
    Step();
    EXPECT_EQ(hands(), "DM_R_wuqi01 | DM_L_wuqi01 ");
    EXPECT_FALSE(engine::Find("12(Clone)"));
    viewer->SetWeapon(0, 0, 11, 1);
    Step();
    EXPECT_EQ(hands(), "11 | DM_L_wuqi01 ");
    viewer->ShowWeapon(99, false);
    EXPECT_EQ(hands(), "11 | DM_L_wuqi01 ");
    ExpectErrors(1);

    viewer->SetWingModel(10);
    viewer->SetWingModel(11);
    // Wing 99 can't be loaded, so 11 stays. The two footprint calls share one place, so 10
    // replaces 11 there.
    viewer->SetWingModel(99);
    viewer->SetFootPrintModel(11);
    viewer->SetOutFootPrint(10);
    Step();
    EXPECT_EQ(On(Shown(), "E_Root"), "10 ");
    const engine::Node& print = *Shown()->node()->DeepFindChild("E_Root/10(Clone)");
    EXPECT_TRUE(print.Owner()->Active());
    EXPECT_NEAR(print.forward().y, -1, 0.001f) << "it lies on the ground";
    EXPECT_EQ(On(Shown(), "E_back"), "11 ");
    EXPECT_EQ(Shown()->node()->DeepFindChild("E_back/11(Clone)")->localScale(), Vec3(2));
    EXPECT_EQ(Shown()->node()->DeepFindChild("E_Root/10(Clone)")->localScale(), Vec3(0.7f));
    viewer->HideModelTran("E_back");
    EXPECT_FALSE(Shown()->node()->Child("E_back")->Owner()->ActiveSelf());
}

TEST_F(Viewers, ShowTheEffectsOfTheirModelOnce) {
    Part(20);
    Model(5, "ui_role_effect = 'm/20'");
    viewer->SetModel(5, 1, false);
    const engine::Node* own = Shown()->node()->Child("20(Clone)");
    ASSERT_TRUE(own && own->Owner()->Active());
    EXPECT_EQ(own->localPosition(), Vec3(0));
    EXPECT_EQ(own->localScale(), Vec3(1));
    viewer->RemoveModel();
    Part(21);
    EXPECT_FALSE(viewer->AddPfx("m/20")) << "no model is shown yet";
    viewer->SetModel(1, 1, false);
    const auto count = [&](const char* path) {
        int found = 0;
        for (const auto& child : Shown()->node()->Children()) found += child->Name() == path;
        return found;
    };
    viewer->FootprintTrailingAddPfx("m/20");
    // A Ref becomes empty when its node is destroyed. So the check after Step proves that the
    // second call with the same path kept the first effect.
    const engine::Ref<engine::Node> first = Shown()->node()->Children().back();
    viewer->FootprintTrailingAddPfx("m/20");
    Step();
    EXPECT_TRUE(first);
    EXPECT_EQ(first->localPosition(), Vec3(0, 0.8f, -0.9f));
    EXPECT_EQ(count("m/20"), 1);
    viewer->FootprintTrailingAddPfx("m/21");
    // The two calls keep separate effects: the first replaces m/20, the second adds one of its
    // own, which makes two of m/21. The empty path below removes the first kind alone, so one is
    // left.
    viewer->FootprintTrailingAddPfx_new("m/21");
    Step();
    EXPECT_EQ(count("m/20"), 0);
    EXPECT_EQ(count("m/21"), 2);
    viewer->FootprintTrailingAddPfx("");
    Step();
    EXPECT_EQ(count("m/21"), 1);

    SceneObject* general = viewer->AddPfx("m/20");
    ASSERT_TRUE(general);
    EXPECT_FALSE(viewer->AddPfx("m/20"));
    // AddPfx returns null for the effect it already shows, and the current effect if the new one
    // can't be loaded. Another path adds an object without removing the last: one m/21 from
    // before, plus m/20 and m/21, makes 3.
    EXPECT_EQ(viewer->AddPfx("m/99"), general);
    EXPECT_NE(viewer->AddPfx("m/21"), general);
    Step();
    EXPECT_EQ(count("m/20") + count("m/21"), 3);
}

TEST_F(Viewers, PlaySkillsWithTheirEffects) {
    Part(30);
    kit::Row("GetSkillTable", 5, "skill_action = '50'");
    kit::Row("GetSkillTable", 6, "skill_action = 'none'");
    kit::Row("GetSkillActionTable", 50,
             "animation = 'born', skillEfxLength = 2, skilleffect = 'm/30', isBind = true, hangPoint = 'E_back'");
    viewer->SetModel(1, 1, false);
    viewer->ShowSkill(6);
    EXPECT_TRUE(Plays("stand"));
    viewer->ShowSkill(5);
    viewer->ShowSkill(5);
    EXPECT_TRUE(Plays("born"));
    EXPECT_EQ(On(Shown(), "E_back"), "30 ") << "the second preview ends the first one";
    // The clip is over after 1.1 seconds, but the effect has its own length of 2 and ends by 1.1 +
    // 1 = 2.1.
    Step(1.1);
    EXPECT_TRUE(Plays("stand"));
    Step(1);
    EXPECT_EQ(On(Shown(), "E_back"), "") << "the effect is back in the pool";

    // The pool lends the effect to other code. The next preview must not take it away from there.
    SceneObject* others = CoreEntry::gGameObjPoolMgr()->InstantiateEffect("m/30");
    // If the view still held on to the effect that it gave back, starting this preview would end
    // it and deactivate the object that others points to.
    viewer->ShowSkill(5);
    EXPECT_TRUE(others->Active());
    viewer->SetModel(2, 1, false);
    // Without isBind and hangPoint the effect stands next to the model and has to copy its height
    // of 3 and its yaw. The drag by -1 turns the model from 0 to 6 degrees.
    kit::Row("GetSkillActionTable", 50, "skillEfxLength = 2, skilleffect = 'm/30'");
    viewer->OnDrag({-1, 0});
    viewer->SetMagicKeyModelY(3);
    viewer->ShowSkill(5);
    ASSERT_EQ(Place()->node()->ChildCount(), 2u) << "the effect is beside the model and doesn't turn with it";
    EXPECT_EQ(Place()->node()->ChildAt(1)->localPosition(), Vec3(0, 3, 0));
    EXPECT_EQ(Place()->node()->ChildAt(1)->localScale(), Vec3(1));
    EXPECT_NEAR(Yaw(*Place()->node()->ChildAt(1)), 6, 0.01) << "the effect points where the model looks";
    // Changing the model has to end a running effect at once: no Step comes before the count.
    viewer->SetModel(1, 1, false);
    EXPECT_EQ(Place()->node()->ChildCount(), 1u) << "the next model doesn't stand in the effect";
}

}  // namespace
