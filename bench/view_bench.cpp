// Goals for camera and controls: a frame with a shaking camera and scenery in front of it takes less than 10 µs.
// With a held joystick and ten skill buttons that cool down it takes less than 20 µs.
#include <benchmark/benchmark.h>

#include "assets/resource_loader.h"
#include "combat/skill_cast_mgr.h"
#include "engine/interface/input.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "kit/map_actors.h"
#include "kit/project_file.h"
#include "messages/skills.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_shake.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/skill_button.h"

namespace {

// The test fixture `Client`, used without a test: the constructor and destructor do what the test
// framework would otherwise call.
struct Scene : Client {
    Scene() { SetUp(); }
    ~Scene() override { TearDown(); }
    void TestBody() override {}
    using Client::ShipFile;
};

void FollowThePlayer(benchmark::State& state) {
    Scene scene;
    // The curve spans 1e9 on its time axis, so the shake doesn't run out during the benchmark.
    scene.ShipFile("Scene/Camera/CameraShakeCurve.sceneobject",
                   R"({"components": [{"class": "VRN_CameraShakeCurve", "fields": {
                       "m_AnimationCurve": [[0, 0], [1e9, 1]]}}]})");
    engine::SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    engine::SceneObject* player = engine::NewObject("player");
    camera->Add<CameraFollow>()->jumpToTarget(player->node());
    // Plants 25 columns and 20 rows, 4 units apart, so the trees cover x from 0 to 96 and z from 0
    // to 76. Each has a renderer and a collider.
    for (int i = 0; i < 500; ++i) {
        engine::SceneObject* tree = engine::NewObject("tree");
        tree->layer = engine::LayerOf("tree");
        tree->node()->SetPosition({float(i % 25) * 4, 3, float(i / 25) * 4});
        tree->Add<engine::MeshRenderer>();
        tree->Add<engine::BoxCollider>();
    }
    // Runs one frame before the clock starts, so that first-time work of the new objects isn't
    // measured.
    engine::Frame(0.02);
    // The argument 0 measures the camera that only follows, 1 the same camera while it shakes. The
    // difference is the cost of shaking.
    if (state.range(0)) camera->Add<VRN_CameraShake>()->ShakeStart();
    for (auto _ : state) {
        // Keeps the player moving, so that the camera has something to follow in each frame.
        player->node()->Translate({0.01f, 0, 0});
        engine::Frame(0.02);
    }
}
BENCHMARK(FollowThePlayer)->Arg(0)->Arg(1);

// The test fixture `MapActors`, used without a test.
struct Fight : MapActors {
    Fight() { SetUp(); }
    ~Fight() override {
        // The held touch is global input state and would still be down in the next benchmark.
        engine::Input::Reset();
        TearDown();
    }
    void TestBody() override {}
    using MapActors::Folder;
    using MapActors::player;
    using MapActors::Row;
};

void SteerWithSkills(benchmark::State& state) {
    Fight fight;
    engine::SceneObject* camera = engine::NewObject("camera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    camera->Add<CameraFollow>()->jumpToTarget(fight.player->node());
    // The button template comes from the project, while the fixture has its own folder. The copy
    // must be there before the loader is asked for `SkillButton` below.
    std::filesystem::copy(kit::ProjectFile("resources/UI"), fight.Folder() / "UI",
                          std::filesystem::copy_options::recursive);
    engine::Assets::SetFolder(fight.Folder());
    VRN_SkillCastMgr& casts = *VRN_ModuleMgr::MM()->GSkillCastMgr;
    engine::Frame(0.02);
    // One number serves as slot, button index and skill id, so button 11 shows skill 11. Each
    // skill needs its own table row and its own cooldown.
    for (int slot = 11; slot <= 20; ++slot) {
        engine::SceneObject* button =
            engine::Instantiate(CoreEntry::gResLoader()->Load("UI/Templates/Main/SkillButton")->Root());
        button->Add<VRN_SkillButtonImpl>()->buttonindex = slot;
        fight.Row("GetSkillTable", slot, "icon = 'Skill:x'");
        casts.SetBtnSkillID(fight.player->m_nEntity, slot, slot);
        MsgData_sCooldown cooldown;
        cooldown.SkillID = slot;
        // Large enough that the buttons keep cooling down while the benchmark runs.
        cooldown.CD = 100000000;
        casts.OnMagicCollDown(cooldown);
    }
    VRN_GamePadMgr& stick = *CoreEntry::gJoystickMgr();
    stick.Load();
    stick.SetIsShow(true);
    engine::Input::FeedTouch(0, engine::TouchPhase::Began, {300, 300});
    // The touch is only fed above. This frame lets the joystick react to it, so the check must
    // come after it.
    engine::Frame(0.02);
    // Without this check a joystick that missed the touch would give a good but meaningless
    // result.
    if (!stick.IsTouch()) state.SkipWithError("the joystick isn't held");
    for (auto _ : state) engine::Frame(0.02);
}
BENCHMARK(SteerWithSkills);

}  // namespace
