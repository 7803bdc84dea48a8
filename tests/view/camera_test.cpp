/*
 * Moves the camera through frames and compares where it stands, what it looks at and what it hides
 * with values worked out by hand. `Cameras` sets a follow camera behind a bare hero node,
 * `CameraFingers` adds a touch area over the screen and feeds fingers to it, and `BossFights` uses
 * actors and records camera events. A test changes the scene or fires an event, lets time pass
 * with `Step` and then looks. Switching modes replaces the mode component on the camera object, so
 * a follow camera has to be fetched again after a fight. The `FocusViews` tests need no scene:
 * they hand positions to a `FocusView` and feed each result back as the next camera position.
 */
#include "kit/project_file.h"
#include "view/camera/camera_follow.h"

#include "actor/player_data.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/interface/widgets.h"
#include "engine/objects/reuse.h"
#include "engine/physics/physics.h"
#include "engine/services/json.h"
#include "engine/show/audio.h"
#include "engine/show/renderer.h"
#include "features/growth/ride_data.h"
#include "kit/actors.h"
#include "kit/panel_world.h"
#include "navigation/maps/map_mgr.h"
#include "ui/panels/dev_tools.h"
#include "view/camera/boss_cameras.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/camera_shake.h"
#include "view/camera/free_camera_mgr.h"
#include "view/camera/obstacle_fader.h"
#include "view/controls/camera_control.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/touch_mgr.h"
#include "view/effects/quality_parts.h"
#include "view/effects/quality_setting.h"

namespace {

using engine::SceneObject;
using engine::TouchPhase;
using engine::Vec3;

// The caller adds the mode. The panel test at the end depends on this, since it first needs a
// camera that has none.
SceneObject* NewCamera() {
    SceneObject* camera = engine::NewObject("MainCamera");
    camera->tag = "MainCamera";
    camera->Add<engine::Camera>();
    return camera;
}

// Allows a millimetre of rounding. `a` is pasted in front of `.x`, so it must be a single operand
// such as `At()`, or stand in parentheses, and have no side effects. A test can append its own
// text with `<<`.
#define EXPECT_AT(a, b) EXPECT_LT(engine::Distance(a, b), 0.001f) << a.x << " " << a.y << " " << a.z

// The hero stands at the origin and the camera aims at its chest, a metre above the node. With the
// usual angle 50, height 10 and distance 5, the camera is 5 away on the ground and 10 * 5 / 11,
// about 4.55, above the chest. The expected places below are built from these numbers.
class Cameras : public Client {
protected:
    void SetUp() override {
        Client::SetUp();
        // Materials in the tests find their shaders by name in the project's own list. `value()`
        // makes the setup fail here if that list can't be read.
        ShipFile("Shaders/shaders.json",
                 engine::ReadFile(kit::ProjectFile("resources/Shaders/shaders.json")).value());
        camera = NewCamera();
        follow = camera->Add<CameraFollow>();
        hero = engine::NewObject("hero");
        follow->jumpToTarget(hero->node());
        Step();
    }
    Vec3 At() const { return camera->node()->position(); }
    // Holds only while the hero stands at height 0 and the distance is 5: 1 is the chest and 50 /
    // 11 the usual height above it. A shake that lifts the camera by 2 then reads as 2.
    float Above() const { return At().y - 1 - 50 / 11.0f; }  // how much higher the camera is than usual

    SceneObject* camera = nullptr;
    SceneObject* hero = nullptr;
    engine::Ref<CameraFollow> follow;
};

// ---- the follow camera

TEST_F(Cameras, FollowThePlayerFromBehindAndAbove) {
    // Despite its name, this is the direction in which the camera looks along the ground, so the
    // tests subtract it to get behind the player.
    const Vec3 back = engine::FromEuler({0, 50, 0}) * engine::kForward;
    hero->node()->SetPosition({3, 2, 1});
    Step();
    EXPECT_AT(At(), Vec3(3, 3 + 50 / 11.0f, 1) - back * 5.0f);
    EXPECT_AT(camera->node()->forward(), engine::Normalized(Vec3(3, 3, 1) - At()));
    // The listener hangs below the camera object but stands at the player's chest, so moving the
    // camera away doesn't change where sounds are heard.
    const auto* ears = camera->GetBelow<engine::AudioListener>();
    ASSERT_TRUE(ears);
    EXPECT_AT(ears->node()->position(), Vec3(3, 3, 1));

    // A reference into the shared player data, so that each assignment below reaches the camera at
    // its next frame.
    int& rides = PlayerData::Instance()->RideData().RideState;
    rides = 1;
    Step(0.26);
    // Riding moves the distance from 5 to 7 in half a second, so 4 per second: after 0.26 seconds
    // it is 5 + 1.04 = 6.04. The height above the chest grows along with it, as it is 10 *
    // distance / 11.
    EXPECT_NEAR(At().y, 3 + 10 * 6.04 / 11, 0.001);
    Step(0.5);
    EXPECT_AT(At(), Vec3(3, 3 + 70 / 11.0f, 1) - back * 7.0f);
    rides = 0;
    Step(0.26);
    // The way back has the same pace: 7 - 1.04 = 5.96.
    EXPECT_NEAR(At().y, 3 + 10 * 5.96 / 11, 0.001);
    Step(1);
    EXPECT_AT(At(), Vec3(3, 3 + 50 / 11.0f, 1) - back * 5.0f);

    follow->m_horizontal = true;  // a script shows the player from the side
    Step();
    // In this view the height no longer depends on the distance: the camera is 20 above the chest
    // and looks at a point 10 above it, still 5 away on the ground.
    EXPECT_AT(At(), Vec3(3, 3 + 20, 1) - back * 5.0f);
    EXPECT_AT(camera->node()->forward(), engine::Normalized(Vec3(3, 3 + 10, 1) - At()));
    follow->m_horizontal = false;

    // After a teleport, this event places the camera in the same frame.
    hero->node()->SetPosition({50, 0, 50});
    Fire(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
    EXPECT_AT(At(), Vec3(50, 1 + 50 / 11.0f, 50) - back * 5.0f);

    // On a new map the player may already ride.
    rides = 1;
    // The trip to the fight camera and back creates a new follow camera. It must start at the
    // riding distance 7 rather than glide there from 5, so a single frame has to be enough.
    VRN_CameraBossProcess::FollowToFocus();
    VRN_CameraBossProcess::FocusToFollow();
    Step();
    EXPECT_AT(At(), Vec3(50, 1 + 70 / 11.0f, 50) - back * 7.0f);
}

TEST_F(Cameras, GlideOncePerFrameHoweverOftenTheyArePlaced) {
    SceneObject* boss = engine::NewObject("boss");
    boss->node()->SetPosition({100, 0, 0});
    // The followed point glides from the hero to the boss within one second, and
    // `mLastCameraPosition` is that point, not the place of the camera itself.
    follow->moveToTarget(boss->node(), 1);
    for (int frame = 0; frame < 40; ++frame) {
        Step();
        follow->PlacedNow();
        Fire(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);
        // An even glide over 100 metres would cover 2 in each frame of 0.02 seconds. If both
        // placements advanced it too, it would cover about 6 and soon break this limit of 3 per
        // frame.
        EXPECT_LT(follow->mLastCameraPosition.x, 3 * (frame + 1));  // it starts slowly enough to be seen
    }
    EXPECT_NEAR(follow->mLastCameraPosition.x, 95, 0.01);
    Step(0.22);
    // The glide ends exactly at the chest height of the target, a metre above its node, without a
    // rest from rounding.
    EXPECT_EQ(follow->mLastCameraPosition, Vec3(100, 1, 0));
    follow->moveToTarget(hero->node(), 0);
    Step();
    EXPECT_EQ(follow->mLastCameraPosition, Vec3(0, 1, 0));
    // Returns how long the glide will take: about 100 metres at 50 per second are 2 seconds. After
    // one second the point must therefore be well on its way but not there yet.
    EXPECT_FLOAT_EQ(follow->moveToTargetBySpeed(boss->node(), 50), engine::Length({100, 1, 0}) / 50);
    Step(1);
    EXPECT_GT(follow->mLastCameraPosition.x, 40);
    EXPECT_LT(follow->mLastCameraPosition.x, 95);
    // A slow curve made for 2 seconds has covered 80 percent of the way at half its time.
    EXPECT_FLOAT_EQ(CameraFollow::CreateMoveCuveSlow(2).At(1), 0.8f);
}

// ---- shakes

TEST_F(Cameras, ShakesAddUpAndEndOneByOne) {
    Step(3);
    // Each key is a time and a value: the first curve lifts the camera by 1 for half a second, the
    // second by 2 for a whole second. While both run, the camera is 3 higher.
    const engine::Curve level({{0, 1}, {0.5f, 1}}), longer({{0, 2}, {1, 2}});
    auto first = CurveShake::Begin(camera->node(), level), second = CurveShake::Begin(camera->node(), longer);
    // A curve without keys starts no shake, so callers must be ready for an empty result.
    EXPECT_FALSE(CurveShake::Begin(camera->node(), engine::Curve()));
    // Plays one frame and then advances the shakes. A shake whose `Step` returns false is over and
    // is let go here. The shakes advance after the camera was placed, so the camera must pick up
    // their new height in that same frame.
    const auto late = [&] {
        Step();
        if (first && !first->Step()) first = nullptr;
        if (second && !second->Step()) second = nullptr;
    };
    late();
    EXPECT_NEAR(Above(), 3, 0.001);
    for (int i = 0; i < 30; ++i) late();
    // 31 frames of 0.02 seconds are 0.62 seconds: past the end of the first curve, but not of the
    // second. What remains is the second shake's 2 alone, and ending one shake must not end the
    // other.
    EXPECT_FALSE(first);
    EXPECT_TRUE(follow->m_cameraShake());
    EXPECT_NEAR(Above(), 2, 0.001);
    for (int i = 0; i < 30; ++i) late();
    EXPECT_FALSE(follow->m_cameraShake());
    EXPECT_NEAR(Above(), 0, 0.001);
    // Here the keys also carry slopes. The curve is a straight line that rises by 2 per second, so
    // after ten frames, or 0.2 seconds, the camera is 0.4 higher. This shows that a shake reads
    // its curve at the time passed and doesn't add up its values.
    first = CurveShake::Begin(camera->node(), engine::Curve({{0, 0, 2, 2}, {0.5f, 1, 2, 2}}));
    for (int i = 0; i < 10; ++i) late();
    EXPECT_NEAR(Above(), 0.4, 0.001);
}

TEST_F(Cameras, AShakeEndsWithItsOwnerAndWithTheMode) {
    // The shake component plays this curve, which stays at 1 for half a second. With a `Scale` of
    // 3 the camera rises by 3.
    ShipFile(
        "Scene/Camera/CameraShakeCurve.sceneobject",
        R"({"components": [{"class": "VRN_CameraShakeCurve", "fields": {"m_AnimationCurve": [[0, 1], [0.5, 1]]}}]})");
    auto* shake = camera->Add<VRN_CameraShake>();
    shake->Scale = 3;
    shake->ShakeStart();
    Step(0.3);
    EXPECT_NEAR(Above(), 3, 0.001);
    shake->ShakeStart();  // starts the shake from the beginning
    // 0.78 seconds after the first start, but 0.48 after the second. The shake is still on because
    // the restart put its time back to 0; 0.04 seconds later it passes 0.5 and ends.
    Step(0.48);
    EXPECT_NEAR(Above(), 3, 0.001);
    Step(0.04);
    EXPECT_FALSE(follow->m_cameraShake());
    EXPECT_NEAR(Above(), 0, 0.001);

    shake->ShakeStart();
    // Disabling the component must end the running shake at once, without waiting for a frame.
    // Otherwise the camera would stay raised by a shake that nobody advances.
    shake->SetEnabled(false);
    EXPECT_FALSE(follow->m_cameraShake());
    shake->SetEnabled(true);
    shake->ShakeStart();
    const Vec3 place = At();
    VRN_CameraBossProcess::FollowToFocus();
    Step(0.1);
    // No boss exists, so the fight camera has nothing to show and leaves the camera where it was.
    // The shake that was just started must not lift it either.
    EXPECT_EQ(At(), place);
    shake->ShakeStart();  // the camera of a fight allows no shakes
    EXPECT_FALSE(camera->Get<VRN_ICameraBase>()->m_cameraShake());
    // The follow camera that comes back is a new one and must not take over a shake from before or
    // during the fight.
    VRN_CameraBossProcess::FocusToFollow();
    EXPECT_FALSE(camera->Get<VRN_ICameraBase>()->m_cameraShake());
}

// ---- scenery in the way

// A box with a collider, which is half a metre wide.
engine::MeshRenderer* AddBox(Vec3 place, const char* layer = "tree") {
    SceneObject* object = engine::NewObject("box");
    object->layer = engine::LayerOf(layer);
    object->node()->SetPosition(place);
    object->Add<engine::BoxCollider>()->size = Vec3(0.5f);
    auto* renderer = object->Add<engine::MeshRenderer>();
    renderer->materials = {std::make_shared<engine::Material>(engine::Shader::Find("VertexColor"))};
    return renderer;
}
// Faded means fully invisible: scenery that is still on its way out or back counts as not faded.
bool IsFaded(const engine::Renderer& renderer) { return renderer.object()->opacity == 0; }

TEST_F(Cameras, SceneryInTheWayFadesAndComesBack) {
    // Two boxes stand one behind the other between the camera and the player, so finding the first
    // one must not end the search.
    const SceneObject *near = AddBox(At() * 0.3f)->object(), *far = AddBox(At() * 0.6f)->object();
    const auto shift = [&](float way) {
        for (const SceneObject* tree : {near, far}) tree->node()->Translate({0, way, 0});
    };
    Step(0.34);
    EXPECT_EQ(near->opacity, 0);
    EXPECT_EQ(far->opacity, 0);

    shift(50);
    // Stops in the middle of the fade, wherever that is. The limit of 40 frames lets the checks
    // below fail instead of looping forever if the trees never come back.
    for (int frame = 0; frame < 40 && near->opacity < 0.3f; ++frame) Step();
    EXPECT_GT(near->opacity, 0.3f);
    EXPECT_LT(near->opacity, 0.95f);
    shift(-50);  // hides the player again while the trees fade in
    Step(0.34);
    EXPECT_EQ(near->opacity, 0);
    shift(50);
    Step(0.8);
    EXPECT_EQ(near->opacity, 1);

    shift(-50);
    Step(1.6);
    EXPECT_EQ(near->opacity, 0);
    // The follow camera that hid the trees is gone after this switch, yet they must become visible
    // again although they still stand in the way.
    VRN_CameraBossProcess::FollowToFocus();
    Step(1.1);
    EXPECT_EQ(near->opacity, 1);
}

TEST_F(Cameras, OnlySceneryNearTheLineOfSightFades) {
    // `way` leads from the chest to the camera, so a factor of 0 is the player and 1 the camera.
    // `side` is the camera's right. Each place below is given in these terms.
    const Vec3 chest = engine::kUp, way = At() - chest, side = camera->node()->rotation() * Vec3(1, 0, 0);
    // For a box of half a metre without a mesh, the limit lies between 0.6 and 1.2 metres from the
    // line. What lies past either end of the line stays, except for a box around the camera
    // itself.
    const struct {
        const char* where;
        Vec3 place;
        bool fades;
    } cases[] = {
        {"in front of the player", chest + way * 0.1f, true},
        {"beside the line", chest + way * 0.5f + side * 0.6f, true},
        {"around the camera", At(), true},
        {"farther from the line", chest + way * 0.5f + side * 1.2f, false},
        {"behind the player", chest - way * 0.2f, false},
        {"below the player", {0, -0.2f, 0}, false},
        {"behind the camera", chest + way * 1.3f, false},
    };
    std::vector<engine::MeshRenderer*> boxes;
    for (const auto& box : cases) boxes.push_back(AddBox(box.place));
    // Exactly on the line, but on a layer that doesn't fade.
    const auto* wall = AddBox(chest + way * 0.5f, "wall");
    Step(0.34);
    for (std::size_t i = 0; i < boxes.size(); ++i) EXPECT_EQ(IsFaded(*boxes[i]), cases[i].fades) << cases[i].where;
    EXPECT_FALSE(IsFaded(*wall));
}

// Colliders may be much larger than what they surround.
TEST_F(Cameras, SceneryFadesWhereItsMeshIsInTheWay) {
    const Vec3 chest = engine::kUp, way = At() - chest, side = camera->node()->rotation() * Vec3(1, 0, 0);
    // Once there is a mesh, it decides and not the collider. A box 0.6 beside the middle of the
    // line faded above without a mesh, but stays here. Close to the camera, a mesh 0.4 to the side
    // still fades.
    const struct {
        const char* where;
        Vec3 place;
        bool fades;
    } cases[] = {
        {"in front of the player", chest + way * 0.2f, true},
        {"beside the player", chest + way * 0.2f + side * 0.8f, false},
        {"beside the line", chest + way * 0.5f + side * 0.6f, false},
        {"close to the camera", chest + way * 0.85f + side * 0.4f, true},
        {"behind the player", chest - way * 0.2f, false},
    };
    const auto block = engine::ReadMesh(engine::Json::Parse(R"({"blocks": [{"size": [0.5, 0.5, 0.5]}]})"), "");
    std::vector<engine::MeshRenderer*> boxes;
    for (const auto& box : cases) {
        boxes.push_back(AddBox(box.place));
        boxes.back()->mesh = block;
        // With 9 metres across, each collider reaches the line, even that of the box behind the
        // player. A check of colliders alone would fade all five.
        boxes.back()->Get<engine::BoxCollider>()->size = Vec3(9);
    }
    Step(0.34);
    for (std::size_t i = 0; i < boxes.size(); ++i) EXPECT_EQ(IsFaded(*boxes[i]), cases[i].fades) << cases[i].where;
}

// An awning has no thickness, so the camera may see it from behind only.
TEST_F(Cameras, SceneryFadesAlsoWhereOneSeesTheBackOfItsMesh) {
    const Vec3 way = At() - engine::kUp, side = camera->node()->rotation() * Vec3(1, 0, 0);
    for (const bool isTwoSided : {false, true}) {
        auto* awning = AddBox(engine::kUp + way * 0.2f);
        awning->mesh = std::make_shared<engine::Mesh>();
        awning->mesh->vertices = {side * -2.0f, side * 2.0f, engine::kUp * 3.0f};
        awning->mesh->triangles = {0, 1, 2};
        // The order of the corners decides which side is the front. If the front faced the camera,
        // the last two corners are swapped, so that the camera sees the back whichever way `side`
        // and `way` point.
        if (engine::Dot(engine::Cross(side, engine::kUp), way) > 0) awning->mesh->triangles = {0, 2, 1};
        // With one side, the awning isn't drawn from behind and hides nothing, so it must stay.
        // With two sides it is drawn, hides the player and must fade.
        awning->mesh->surfaces.emplace_back().isTwoSided = isTwoSided;
        Step(0.34);
        EXPECT_EQ(IsFaded(*awning), isTwoSided);
    }
}

// Artists' models are seen from one side only, so the camera sees the player through the walls around it.
TEST_F(Cameras, AHouseFadesWhenTheCameraIsInsideAndThePlayerIsNot) {
    // `behind` lies 7.5 metres farther out than the camera, since the camera is 5 away on the
    // ground. A tower there contains neither the camera nor the player.
    const Vec3 way = At() - engine::kUp, behind = At() + Vec3(way.x, 0, way.z) * 1.5f;
    // A house is put together from boxes, each with its middle and its size in metres.
    struct Part {
        Vec3 middle, size;
        bool isRoom = false;  // seen from inside
    };
    // The house around the camera is 3 wide and the player stands 5 away, so the player is
    // outside. At 30 wide it holds both. The cave is a solid of 60 with a room of 6 cut into it:
    // the player is in the room, the camera 5.5 metres up is above its 4 metres, and the rock must
    // not fade.
    const struct {
        const char* where;
        std::vector<Part> parts;
        bool fades;
    } cases[] = {
        {"the camera is in a house", {{At(), {3, 20, 3}}}, true},
        {"so is the player", {{At(), {30, 20, 30}}}, false},
        {"the player is in a cave", {{At(), {60, 40, 60}}, {{0, 2, 0}, {6, 4, 6}, true}}, false},
        {"the player is in a room without a roof beside a tower",
         {{{0, 2, 0}, {6, 4, 6}, true}, {behind, {3, 40, 3}}},
         false},
    };
    for (const auto& [where, parts, fades] : cases) {
        SceneObject* house = AddBox(At())->object();
        for (const auto& [middle, size, isRoom] : parts) {
            auto* part = AddBox(middle);
            part->node()->SetParent(house->node());
            part->node()->SetLocalScale(size);
            part->mesh = engine::ReadMesh(engine::Json::Parse(R"({"blocks": [{"size": [1, 1, 1]}]})"), "");
            auto& corners = part->mesh->triangles;
            // Reading the index list backwards turns each triangle around, so the box is seen from
            // inside. Each part has read a mesh of its own, so this doesn't turn the other parts.
            if (isRoom) std::ranges::reverse(corners);
        }
        Step(0.34);
        EXPECT_EQ(IsFaded(*house->Get<engine::MeshRenderer>()), fades) << where;
        engine::DestroyNow(house);
    }
}

TEST_F(Cameras, AHouseFadesOnlyForWhatIsDrawn) {
    const auto block = engine::ReadMesh(engine::Json::Parse(R"({"blocks": [{"size": [0.5, 0.5, 0.5]}]})"), "");
    // Each case changes the house's own renderer, which stands in the line of sight. In the first
    // case it draws something there; in the others it has no mesh, is switched off or is gone, and
    // the house must stay visible.
    const std::function<void(engine::MeshRenderer&)> cases[] = {
        [&](auto& own) { own.mesh = block; },  // the only one that hides the player
        [&](auto& own) { own.mesh = block, own.SetEnabled(false); },
        [&](auto& own) { own.mesh = block, own.visible = false; },
        [](auto&) {},  // the pieces replace the block that a renderer without a mesh shows
        [](auto& own) { own.object()->template Add<engine::ParticleRenderer>(), engine::DestroyNow(&own); },
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        auto* own = AddBox(At() * 0.5f);
        // Must be taken before the case runs: the last case destroys `own`, and from then on only
        // the object may be used.
        SceneObject* house = own->object();
        // The piece hangs 9 metres above the line and hides nothing itself. It can fade only
        // together with its parent, which makes it a witness for the whole house.
        auto* piece = AddBox(At() * 0.5f + Vec3(0, 9, 0));
        piece->node()->SetParent(house->node());
        piece->mesh = block;
        cases[i](*own);
        Step(0.34);
        EXPECT_EQ(IsFaded(*piece), i == 0) << i;
        engine::DestroyNow(house);
    }
}

// Whether it burns is up to its script, and to the graphics quality.
TEST_F(Cameras, ATorchFadesWithItsWall) {
    auto* wall = AddBox(At() * 0.5f);
    SceneObject* torch = engine::NewObject("torch", wall->node());
    torch->layer = engine::LayerOf("tree");
    auto* flames = torch->Add<engine::ParticleSystem>();
    for (const bool burns : {true, false, true}) {
        Step(0.5);
        // The wall stays in the way while the torch is switched off and on again. The torch must
        // come back invisible rather than flash up in front of the faded wall.
        torch->SetActive(false);
        Step(1);
        torch->SetActive(true);
        Step();
        EXPECT_EQ(torch->opacity, 0);
        // The script changes the flames while they are invisible. Fading back in must leave them
        // as the script put them: neither start flames that were stopped nor stop those that burn.
        burns ? flames->Play() : flames->Stop();
        hero->node()->SetPosition({50, 0, 0});
        Step(0.5);
        EXPECT_EQ(torch->opacity, 1);
        EXPECT_EQ(flames->IsPlaying(), burns);
        hero->node()->SetPosition({0, 0, 0});
    }
}

TEST_F(Cameras, AFenceStaysFadedWhileThePlayerRunsBehindIt) {
    const Vec3 way = At() - engine::kUp, side = camera->node()->rotation() * Vec3(1, 0, 0);
    auto* fence = AddBox(engine::kUp + way * 0.2f);
    fence->node()->SetRotation(camera->node()->rotation());
    fence->Get<engine::BoxCollider>()->size = Vec3(20, 4, 0.5f);
    // Five posts, 0.2 wide and 2 metres apart, in a collider that is 20 wide. Between two posts
    // the player can be seen, and a fence that came back at each gap would flicker.
    fence->mesh = engine::ReadMesh(engine::Json::Parse(R"({"blocks": [{"at": [-4, 0, 0], "size": [0.2, 4, 0.2]},
        {"at": [-2, 0, 0], "size": [0.2, 4, 0.2]}, {"size": [0.2, 4, 0.2]}, {"at": [2, 0, 0], "size": [0.2, 4, 0.2]},
        {"at": [4, 0, 0], "size": [0.2, 4, 0.2]}]})"),
                                   "");
    // The player runs at 5 metres per second, half a metre in each 0.1 seconds.
    for (float along = -4; along <= 4; along += 0.5f) {
        hero->node()->SetPosition(side * along);
        Step(0.1);
        // The first steps, up to 2 metres left of the middle, give the fence time to fade. From
        // then on it must stay faded, at the gaps too.
        EXPECT_TRUE(along < -2 || IsFaded(*fence)) << along;
    }
    hero->node()->SetPosition(side * 9.0f);
    Step(1);
    // At 9 metres the line still crosses the collider, which reaches to 10, but the last post
    // stands at 4. The mesh decides, so the fence comes back.
    EXPECT_FALSE(IsFaded(*fence));
}

TEST_F(Cameras, SceneryFadesWithItsChildrenOnTheLayer) {
    const Vec3 place = At() * 0.5f;
    // Only the trunk is in the way. The crown follows it because it is a child on the same layer.
    // The house is the trunk's parent and the swing is on another layer, so both stay.
    const auto *house = AddBox(place + Vec3(9, 0, 0)), *trunk = AddBox(place),
               *crown = AddBox(place + Vec3(0, 9, 0)), *swing = AddBox(place + Vec3(0, 9, 0), "wall");
    trunk->node()->SetParent(house->node());
    crown->node()->SetParent(trunk->node());
    swing->node()->SetParent(trunk->node());
    Step(0.34);
    EXPECT_TRUE(IsFaded(*trunk) && IsFaded(*crown));
    EXPECT_FALSE(IsFaded(*house) || IsFaded(*swing));
}

TEST_F(Cameras, SceneryFadesAtOnceWhereThePlayerArrives) {
    const Vec3 far(50, 0, 0);
    // Stands half way to where the camera will be once the player has arrived at `far`.
    const auto* tree = AddBox(far + At() * 0.5f);
    for (int round = 0; round < 2; ++round) {
        Step(0.5);
        EXPECT_FALSE(IsFaded(*tree));
        hero->node()->SetPosition(far);
        Fire(GE_UPDATE_CAMERA_POSITION_IMMEDIATE);  // as after a revival
        Step();
        // One frame after the event the tree is already gone, with no slow fade. The second round
        // checks that this works again after a return.
        EXPECT_TRUE(IsFaded(*tree));
        hero->node()->SetPosition(Vec3(0));
    }
}

TEST_F(Cameras, SceneryIsCompleteForTheCameraOfACutscene) {
    const auto* tree = AddBox(At() * 0.5f);
    for (int round = 0; round < 2; ++round) {
        Step(0.34);
        EXPECT_TRUE(IsFaded(*tree));
        SceneObject* view = engine::NewObject("View");
        // The second camera has a greater depth, so its picture lies over that of the follow
        // camera. The tree must come back for it, and fade again once it is destroyed.
        view->Add<engine::Camera>()->depth = 5;
        Step(0.34);
        EXPECT_FALSE(IsFaded(*tree));
        engine::DestroyNow(view);
    }
}

TEST_F(Cameras, SceneryWithoutARendererIsReportedOnce) {
    LogMgr::EnableLog = true;
    // Destroys the renderers alone, so two objects remain that have a collider in the way but
    // nothing to fade.
    for (const float away : {0.5f, 0.6f}) engine::DestroyNow(AddBox(At() * away));
    // One error for each object, although both come into the way twice.
    ExpectErrors(2);
    for (int round = 0; round < 2; ++round) {
        Step(0.5);
        hero->node()->SetPosition({50, 0, 0});
        Step(0.5);
        hero->node()->SetPosition({0, 0, 0});
    }
}

TEST_F(Cameras, CopiesOfFadedSceneryAreVisible) {
    SceneObject* tree = AddBox(At() * 0.5f)->object();
    // Taken before the tree fades, so it holds the tree as it should look when it is used again.
    const engine::Template source(tree);
    Step(0.5);
    EXPECT_EQ(tree->opacity, 0);
    // The copy is made while the original is invisible, and must not inherit that.
    EXPECT_EQ(engine::Instantiate(tree, {.position = Vec3(50)})->opacity, 1);
    engine::Strip(*tree);  // returns to its pool
    engine::Renew(*tree, *source.Root());
    EXPECT_EQ(tree->opacity, 1);
}

// A change of the graphics quality replaces the materials.
TEST_F(Cameras, SceneryInTheWayFadesAtEachGraphicsQuality) {
    SceneObject* tree = engine::NewObject("tree");
    tree->layer = engine::LayerOf("tree");
    tree->node()->SetPosition((At() + engine::kUp) * 0.5f);
    tree->Add<engine::BoxCollider>();
    auto* renderer = tree->Add<engine::MeshRenderer>();
    renderer->materials = {std::make_shared<engine::Material>(engine::Shader::Find("VertexColor"))};
    tree->Add<VRN_MaterialQuality>()->mats = {std::make_shared<engine::Material>(engine::Shader::Find("UI/Grey"))};
    for (const bool low : {true, false}) {
        Step(1.6);
        // The quality changes while the tree is faded. The tree must stay faded with its new
        // material and later come back with that one, not with the material it had when it began
        // to fade.
        VRN_QualitySetting::SetLowQuality(low);
        Step(0.6);
        EXPECT_TRUE(IsFaded(*renderer));
        tree->node()->Translate({0, 50, 0});
        Step(1.6);
        EXPECT_EQ(renderer->materials[0]->shader->name, low ? "UI/Grey" : "VertexColor");
        tree->node()->Translate({0, -50, 0});
    }
    Step(1.6);
    // The tree is destroyed while it is faded, and the frames after that must get by without it.
    engine::DestroyNow(tree);  // with its map
    Step(1);
}

TEST_F(Cameras, CanGiveATreeATransparentMaterial) {
    SceneObject* tree = engine::NewObject("tree");
    tree->layer = engine::LayerOf("tree");
    tree->node()->SetPosition((At() + engine::kUp) * 0.5f);
    tree->Add<engine::BoxCollider>();
    auto* renderer = tree->Add<engine::MeshRenderer>();
    const auto own = std::make_shared<engine::Material>(engine::Shader::Find("VertexColor"));
    own->Set("_MainTex", engine::Value(std::make_shared<engine::Texture>()));
    renderer->materials = {own};
    follow->CheckModelTran();
    EXPECT_EQ(renderer->materials[0], own);  // there is no `TransparentMaterial` to use
    follow->TransparentMaterial = std::make_shared<engine::Material>(engine::Shader::Find("Transparent/Diffuse"));
    // Calling twice in a row matters. The second call meets a tree that already has its
    // replacement and must neither replace it again nor take it for the tree's own material;
    // otherwise `own` would not come back at the end.
    for (int round = 0; round < 2; ++round) {  // the camera may come back to the tree
        for (int i = 0; i < 2; ++i) follow->CheckModelTran();
        EXPECT_EQ(renderer->materials[0]->shader, follow->TransparentMaterial->shader);
        EXPECT_EQ(renderer->materials[0]->GetTexture("_MainTex"), own->GetTexture("_MainTex"));
        tree->node()->Translate({0, 50, 0});
        for (int i = 0; i < 2; ++i) follow->CheckModelTran();
        EXPECT_EQ(renderer->materials[0], own);
        tree->node()->Translate({0, -50, 0});
    }
}

TEST_F(Cameras, GoDownAndUpAgainDuringTrials) {
    follow->testUpDown();
    // Lowers the height from 10 to 2 in about 3 seconds and raises it again in the same time.
    for (const float height : {2, 10}) {
        Step(3.02);
        EXPECT_NEAR(follow->m_height, height, 0.1);
    }
}

// ---- modes

TEST_F(Cameras, HaveOneModeAfterEachSwitch) {
    const auto modes = [&] { return camera->GetAll<CameraMode>().size(); };
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(VRN_CameraBossProcess::FollowToFocus());
        // The reference turns false if the component is destroyed. Counting the modes alone would
        // miss a second switch that replaces the fight's camera by an equal one.
        const engine::Ref fight(camera->Get<CameraMode>());
        EXPECT_TRUE(VRN_CameraBossProcess::FollowToFocus());
        EXPECT_EQ(modes(), 1u);
        EXPECT_TRUE(fight) << "a repeated switch doesn't start the fight's camera again";
        for (int call = 0; call < 2; ++call) EXPECT_TRUE(VRN_CameraBossProcess::FocusToFollow());
        EXPECT_EQ(modes(), 1u);
        EXPECT_TRUE(camera->Get<CameraFollow>());
        Step();
        EXPECT_EQ(camera->GetAll<VRN_UIFPS>().size(), 1u);  // measures the frame rate for testers
    }
    EXPECT_EQ(camera->node()->Children().size(), 1u);  // only one audio listener
    // Takes the place of the camera and the point to look at. The point lies 6 metres ahead along
    // z, so the camera looks straight forward.
    VRN_CameraBossProcess::FollowToFocusPos({1, 2, 3}, {1, 2, 9});
    Step(0.1);
    EXPECT_EQ(At(), Vec3(1, 2, 3));
    EXPECT_AT(camera->node()->forward(), engine::kForward);
    engine::Destroy(camera);
    Step();
    // Without a camera a switch reports failure instead of creating one.
    EXPECT_FALSE(VRN_CameraBossProcess::FollowToRotate());
}

TEST_F(Cameras, BackOffWhileThePlayerClimbs) {
    // Both hills hear the same events, but the camera must react once: if each added its step, it
    // would back off twice as fast.
    for (const char* hill : {"first", "second"}) engine::NewObject(hill)->Add<VRN_CameraHeight>();
    const float start = engine::Distance(At(), {0, 0, 0});
    const auto away = [&] { return engine::Distance(At(), hero->node()->position()) - start; };
    Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    const Vec3 before = At();
    hero->node()->SetPosition({1, 0, 0});
    Step();
    EXPECT_EQ(At(), before);  // on level ground the camera stays
    for (int i = 1; i <= 10; ++i) {
        hero->node()->SetPosition({1, float(i) * 0.1f, 0});
        Step();
        // Each frame in which the player climbs adds a fixed 0.04 to the distance, however high
        // the step is. The steps of 0.05 and 0.35 metres further down add the same.
        EXPECT_NEAR(away(), 0.04 * i, 0.001);
        if (i == 5) Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE);  // a repeated event doesn't change the limits
    }
    for (int i = 0; i < 500; ++i) {
        hero->node()->Translate({0, 0.1f, 0});
        Step();
    }
    // 510 frames of climbing would add 20.4, so the upper limit of 15 is reached. On the way down,
    // 500 frames would take off 20, and the distance stops at its start.
    EXPECT_NEAR(away(), 15, 0.001);
    for (int i = 0; i < 500; ++i) {
        hero->node()->Translate({0, -0.1f, 0});
        Step();
    }
    EXPECT_NEAR(away(), 0, 0.001);
    Fire(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    hero->node()->SetPosition({0, 0, 0});
    Step();
    EXPECT_NEAR(Above(), 0, 0.001);
    // The next climb begins at the distance that the camera has then.
    follow->m_distance = 9;
    Step();
    // The distance is now greater than `start`, so it is kept as the base for the second climb.
    const float begin = away();
    hero->node()->SetPosition({90, 0, 0});  // the player teleports to the hill
    Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    for (const GameEvent ge : {GE_PLAYER_MOVE_STOP, GE_PLAYER_MOVE_BEGIN}) Fire(ge);  // some movers report moves
    // The teleport to the hill must not count as a climb; only this rise of 0.05 does.
    hero->node()->SetPosition({90, 0.05f, 0});
    Step();
    EXPECT_NEAR(away(), begin + 0.04, 0.001);
    // A shake raises the camera from there.
    const Vec3 still = At();
    auto shake = CurveShake::Begin(camera->node(), engine::Curve({{0, 1}, {1, 1}}));
    // Two frames, because the lift must be taken from the same place each time. If it were added
    // to the last position, the camera would be 2 higher in the second frame.
    for (int i = 0; i < 2; ++i) {
        Step();
        shake->Step();
        EXPECT_AT(At(), (still + engine::kUp));
    }
    shake = nullptr;
    Step();
    EXPECT_AT(At(), still);
    // The player gets another body, as in another shape.
    engine::DestroyNow(hero);
    hero = engine::NewObject("wolf");
    follow->jumpToTarget(hero->node());
    hero->node()->SetPosition({3, 0.4f, 0});
    Step();
    // The two steps of 0.04, one with each body, add up, so the hill keeps its distance when the
    // player's node is replaced.
    EXPECT_NEAR(away(), begin + 0.08, 0.001);
}

// ---- fingers

class CameraFingers : public Cameras {
protected:
    void SetUp() override {
        Cameras::SetUp();
        // The limits that the tests run into: distance 3 to 12 and height 4 to 11.
        Ship("CAMERA_MIN_DISTANCE = 3\nCAMERA_MAX_DISTANCE = 12\nCAMERA_MIN_HEIGHT = 4\nCAMERA_MAX_HEIGHT = 11");
        CommonSetting::Instance()->ReLoadClientSettingData();
        engine::Device().SetScreenSize(1000, 500);
        SceneObject* root = engine::NewObject("root", std::make_unique<engine::RectNode>());
        root->Add<engine::Canvas>();
        root->Add<engine::Raycaster>();
        area = engine::NewObject("area", std::make_unique<engine::RectNode>(), root->node());
        area->layer = engine::LayerOf("UI");
        area->node()->AsRect()->SetSize({5000, 5000});
        area->Add<engine::Image>();
        area->Add<CameraControl>();
        FreeCameraMgr::Instance()->Init();
        // The switches are for turning, height and zoom, in this order. Height is off until a test
        // turns it on.
        FreeCameraMgr::Instance()->SetCameraControl(true, false, true);
        CoreEntry::gEventMgr()->AddListener(GE_TOUCH_CLICK_OUT_UI,
                                            EventMgr::EventFunction([this](GameEvent, EventArg) { ++taps; }));
        Step();
    }
    void TearDown() override {
        Cameras::TearDown();
        // The input outlives a test, so fingers that are still down must not reach the next one.
        engine::Input::Reset();
    }
    // Feeds one event and plays one frame. Tests that need several events in the same frame call
    // `FeedTouch` directly.
    void Touch(TouchPhase phase, float x, float y = 100, int finger = 0) {
        engine::Input::FeedTouch(finger, phase, {x, y});
        Step();
    }
    SceneObject* area = nullptr;
    int taps = 0;
};

TEST_F(CameraFingers, TapOnlyWhenTheyHardlyMove) {
    // A finger that moves 24 pixels still taps, and from 25 on it turns the camera instead. A
    // touch that is cancelled, or whose area disappears, does neither.
    const struct {
        float way;
        bool hidden;
        TouchPhase end;
        int taps;
    } cases[] = {{24, false, TouchPhase::Ended, 1},
                 {25, false, TouchPhase::Ended, 0},
                 {5, false, TouchPhase::Canceled, 0},
                 {5, true, TouchPhase::Ended, 0}};
    for (const auto& c : cases) {
        taps = 0;
        Touch(TouchPhase::Began, 300);
        Touch(TouchPhase::Moved, 300 + c.way);
        if (c.hidden) area->SetActive(false);
        Touch(c.end, 300 + c.way);
        area->SetActive(true);
        EXPECT_EQ(taps, c.taps) << c.way;
    }
    // The camera turns by 0.25 degrees per pixel, so 25 pixels give 6.25. The sum also proves that
    // the shorter moves of 24 and 5 pixels turned nothing.
    EXPECT_EQ(follow->m_rotationAngle, 50 + 0.25f * 25);  // the case with 25 pixels turned the camera
}

// At a low frame rate, a finger often lifts in the frame in which it moves.
TEST_F(CameraFingers, AlsoCountWhenTheyMoveAndLiftInOneFrame) {
    // All three events arrive before the next frame, so the end of the touch must not swallow the
    // move before it.
    const auto swipe = [](int finger, float from, float to) {
        engine::Input::FeedTouch(finger, TouchPhase::Began, {from, 100});
        engine::Input::FeedTouch(finger, TouchPhase::Moved, {to, 100});
        engine::Input::FeedTouch(finger, TouchPhase::Ended, {to, 100});
    };
    swipe(0, 300, 400);
    Step();
    swipe(1, 300, 400);  // goes down in the frame in which the first finger lifts
    Step(0.1);
    // Two swipes of 100 pixels turn the camera by 25 degrees each, from 50 to 100. They overlap in
    // a frame, but must not be taken for a zoom.
    EXPECT_EQ(follow->m_rotationAngle, 100);
    swipe(0, 300, 300);
    Step();
    swipe(1, 600, 600);
    Step(0.1);
    EXPECT_EQ(taps, 2);
    EXPECT_EQ(follow->m_distance, 5);

    follow->m_distance = 10;
    // The fingers move from 200 to 300 pixels apart. At 0.05 per pixel the distance shrinks by 5,
    // from 10 to 5, and the camera doesn't turn.
    swipe(0, 400, 350);
    swipe(1, 600, 650);
    Step(0.1);
    EXPECT_EQ(follow->m_distance, 5);
    EXPECT_EQ(follow->m_rotationAngle, 100);
    EXPECT_EQ(taps, 2);
}

TEST_F(CameraFingers, OneTurnsAndTwoZoom) {
    Touch(TouchPhase::Began, 300);
    Touch(TouchPhase::Moved, 330);
    // The first move only got the finger past the limit for taps. With the angle set back, the
    // next 100 pixels count exactly: 50 + 25 = 75.
    follow->m_rotationAngle = 50;
    Touch(TouchPhase::Moved, 430);
    EXPECT_EQ(follow->m_rotationAngle, 75);
    Touch(TouchPhase::Moved, 430, 200);
    EXPECT_EQ(follow->m_height, 10);
    FreeCameraMgr::Instance()->SetCameraControl(true, true, true);
    Touch(TouchPhase::Moved, 430, 150);
    // Moving to a smaller y raises the camera and to a greater y lowers it. Both moves go beyond
    // the limits and end at 11 and 4.
    EXPECT_EQ(follow->m_height, 11);
    Touch(TouchPhase::Moved, 430, 400);
    EXPECT_EQ(follow->m_height, 4);

    VRN_CameraBossProcess::FollowToFocus();
    Touch(TouchPhase::Moved, 430, 380);  // the camera of a boss fight can't be turned
    Touch(TouchPhase::Moved, 430, 400);
    VRN_CameraBossProcess::FocusToFollow();
    Step();
    follow = VRN_CameraMgr::Follow();
    follow->m_distance = 10;
    Touch(TouchPhase::Began, 630, 400, 1);
    Touch(TouchPhase::Moved, 400, 400);
    // The gap grows from 200 to 230 pixels, which takes 30 * 0.05 = 1.5 from the distance.
    EXPECT_EQ(follow->m_distance, 8.5f);
    Touch(TouchPhase::Moved, 660, 400, 1);  // only the second finger moves
    EXPECT_EQ(follow->m_distance, 8.5f);
    Touch(TouchPhase::Moved, 0, 400);
    EXPECT_EQ(follow->m_distance, 3);
    FreeCameraMgr::Instance()->SetCameraControl(true, true, false);
    Touch(TouchPhase::Moved, 300, 400);
    EXPECT_EQ(follow->m_distance, 3);
    // Feeds the end without a frame, so the second finger lifts and goes down again between two
    // frames.
    engine::Input::FeedTouch(1, TouchPhase::Ended, {660, 400});
    Touch(TouchPhase::Began, 660, 400, 1);  // before the next frame
    // The second finger goes down elsewhere: the camera doesn't jump.
    FreeCameraMgr::Instance()->SetCameraControl(true, true, true);
    follow->m_distance = 8;
    Touch(TouchPhase::Ended, 660, 400, 1);
    Touch(TouchPhase::Began, 360, 400, 1);
    Touch(TouchPhase::Stationary, 360, 400, 1);
    // The gap between the fingers went from 360 to 60 pixels without any finger being moved. The
    // zoom must measure from the new gap, or the camera would jump away by 15.
    EXPECT_EQ(follow->m_distance, 8);
    Touch(TouchPhase::Moved, 380, 400, 1);
    Touch(TouchPhase::Ended, 380, 400, 1);
    Touch(TouchPhase::Began, 660, 400, 1);
    Touch(TouchPhase::Ended, 0, 400);
    Touch(TouchPhase::Ended, 660, 400, 1);
    EXPECT_EQ(taps, 0);
}

TEST_F(CameraFingers, CanLeaveTheZoomToTheWheel) {
    follow->m_distance = 8;
    // Each 100 of the wheel changes the distance by 1. The last two turns would lead to -3 and 62
    // and end at the limits 3 and 12.
    const std::pair<float, float> turns[] = {{100, 9}, {-200, 7}, {-1000, 3}, {5000, 12}};
    for (const auto& [down, distance] : turns) {
        engine::TurnWheel({300, 100}, down);
        EXPECT_FLOAT_EQ(follow->m_distance, distance) << down;
    }
    FreeCameraMgr::Instance()->SetCameraControl(true, true, false);
    engine::TurnWheel({300, 100}, -100);
    EXPECT_EQ(follow->m_distance, 12);
    EXPECT_EQ(taps, 0);
}

// On a hill the camera keeps its direction. What the fingers do there must not show when the player leaves it.
TEST_F(CameraFingers, DoNothingOnAHill) {
    engine::NewObject("hill")->Add<VRN_CameraHeight>();
    follow->m_distance = 8;
    Touch(TouchPhase::Began, 300);
    Touch(TouchPhase::Moved, 400);
    Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    const float turned = follow->m_rotationAngle;
    Touch(TouchPhase::Moved, 500);
    Touch(TouchPhase::Began, 600, 100, 1);
    Touch(TouchPhase::Moved, 700, 100, 1);
    Touch(TouchPhase::Moved, 400);
    EXPECT_EQ(follow->m_distance, 8);
    Fire(GE_CAMERA_EVENT_HEIGHT_DISABLE);
    EXPECT_EQ(follow->m_rotationAngle, turned);
    Touch(TouchPhase::Moved, 380);
    // The gap before this move is 300 pixels, as the fingers moved on the hill, and now it is 320:
    // 20 * 0.05 = 1. The moves on the hill change nothing, but the camera must still know where
    // the fingers ended.
    EXPECT_EQ(follow->m_distance, 7);
    Touch(TouchPhase::Ended, 700, 100, 1);
    Touch(TouchPhase::Moved, 420);
    // With one finger left, the move from 380 to 420 turns again: 40 * 0.25 = 10 degrees.
    EXPECT_EQ(follow->m_rotationAngle, turned + 10);
}

// Fingers that press a button or the joystick neither turn nor zoom the camera.
TEST_F(CameraFingers, AreIgnoredWhenTheyPressOtherElements) {
    SceneObject* button =
        engine::NewObject("button", std::make_unique<engine::RectNode>(), area->node()->Parent());
    button->Add<engine::Image>();
    button->Add<engine::Button>();
    // Counted from the middle of the screen at (500, 250), this puts the button at (900, 400),
    // where the first finger goes down.
    button->node()->AsRect()->SetAnchoredPosition({400, 150});
    engine::Vec2 tapped{0};
    CoreEntry::gEventMgr()->AddListener(GE_TOUCH_CLICK_OUT_UI, EventMgr::EventFunction([&](GameEvent, EventArg) {
                                            tapped = engine::Input::Pointer();
                                        }));
    Touch(TouchPhase::Began, 900, 400);
    Touch(TouchPhase::Began, 600, 100, 1);
    Touch(TouchPhase::Ended, 600, 100, 1);
    EXPECT_EQ(taps, 1);
    EXPECT_EQ(tapped, engine::Vec2(600, 100));  // the place of the tap, not of the first finger
    Touch(TouchPhase::Began, 600, 100, 1);
    Touch(TouchPhase::Moved, 700, 100, 1);
    Touch(TouchPhase::Moved, 800, 100, 1);
    EXPECT_GT(follow->m_rotationAngle, 50);
    // The finger on the button doesn't count as a second one, so the other finger turns the camera
    // and the distance stays.
    EXPECT_EQ(follow->m_distance, 5);
    Touch(TouchPhase::Ended, 800, 100, 1);
    EXPECT_EQ(taps, 1);
}

// While one thumb holds the joystick, another finger can turn the camera and tap.
TEST_F(CameraFingers, NeitherTurnNorTapWhileTheyHoldTheJoystick) {
    area->tag = "UI";
    VRN_GamePadMgr& stick = *CoreEntry::gJoystickMgr();
    stick.Load();
    stick.SetIsShow(true);
    Touch(TouchPhase::Began, 100);
    Touch(TouchPhase::Moved, 180);
    EXPECT_TRUE(stick.IsTouch());
    EXPECT_EQ(follow->m_rotationAngle, 50);
    Touch(TouchPhase::Began, 600, 100, 1);
    Touch(TouchPhase::Moved, 700, 100, 1);
    Touch(TouchPhase::Moved, 100);
    // Only the free finger turned the camera, by 100 * 0.25 degrees. The thumb moved back by 80
    // pixels, which must not zoom.
    EXPECT_EQ(follow->m_rotationAngle, 75);
    EXPECT_EQ(follow->m_distance, 5);
    Touch(TouchPhase::Ended, 700, 100, 1);
    EXPECT_EQ(taps, 0);
    Touch(TouchPhase::Began, 700, 100, 1);
    Touch(TouchPhase::Ended, 700, 100, 1);
    EXPECT_EQ(taps, 1);
    // The move and the end arrive in one frame, and far from the joystick. The finger still
    // belongs to the joystick until it has lifted.
    engine::Input::FeedTouch(0, TouchPhase::Moved, {400, 100});
    Touch(TouchPhase::Ended, 400);
    EXPECT_EQ(follow->m_rotationAngle, 75) << "the thumb flicks away from the joystick";
}

// At a low frame rate, a finger often lifts and goes down again between two frames.
TEST_F(CameraFingers, TapTheSceneWhereNoElementCoversIt) {
    area->SetActive(false);
    engine::NewObject("touches")->Add<VRN_TouchMgr>();
    SceneObject* fire = engine::NewObject("fire");
    fire->tag = "bonfire";
    fire->Add<engine::BoxCollider>()->size = Vec3(4);
    fire->node()->SetPosition(hero->node()->position());
    CoreEntry::gEventMgr()->AddListener(GE_TOUCH_BONFIRE,
                                        EventMgr::EventFunction([this](GameEvent, EventArg) { ++taps; }));
    Step(1.1);  // right after its start the manager ignores taps
    for (int i = 1; i <= 3; ++i) {
        // The camera aims at the hero, so the middle of the screen hits the fire around it.
        Touch(TouchPhase::Began, 500, 250);
        EXPECT_EQ(taps, i);
        // No frame follows, so the next round's touch begins in the same frame in which this one
        // ends. Each must still count as a new tap.
        engine::Input::FeedTouch(0, TouchPhase::Ended, {500, 250});
    }
}

TEST_F(CameraFingers, ZoomOnTheRightHalfDuringTrials) {
    area->SetActive(false);
    follow->m_minDistance = 2;
    // Moves both fingers in one frame and calls the trial zoom by hand.
    const auto move = [&](TouchPhase phase, float left, float right) {
        engine::Input::FeedTouch(0, phase, {left, 100});
        engine::Input::FeedTouch(1, phase, {right, 100});
        Step();
        follow->UpdateInputCameraDistance();
    };
    move(TouchPhase::Began, 700, 800);
    move(TouchPhase::Moved, 650, 850);
    // Here 100 pixels more between the fingers bring the camera 1 closer, so the pace differs from
    // that of the area. Fingers on the left half, as below, change nothing.
    EXPECT_FLOAT_EQ(follow->m_distance, 4);
    move(TouchPhase::Moved, 700, 800);
    EXPECT_FLOAT_EQ(follow->m_distance, 5);
    move(TouchPhase::Ended, 700, 800);
    move(TouchPhase::Began, 300, 400);
    move(TouchPhase::Moved, 200, 500);
    EXPECT_FLOAT_EQ(follow->m_distance, 5);
}

// ---- the camera of a fight

TEST(FocusViews, PlaceTheCameraBehindThePlayerInLineWithTheBoss) {
    const Vec3 place(60, 0, -40);
    for (const float side : {-1.0f, 1.0f}) {
        FocusView view;
        // The three places are the camera, the player and the boss.
        FocusView::Scene scene{place + Vec3(5, 13, 30), place + Vec3(0, 0, 10), place};
        view.StartAt(scene.camera);
        // A step may return no shot; the camera then keeps its place. This stands in for the
        // component that applies the shots.
        const auto run = [&](int frames) {
            while (frames-- > 0)
                if (const auto shot = view.Step(scene, 0.02f)) {
                    scene.camera = shot->at;
                    EXPECT_EQ(shot->lookAt, Vec3(scene.boss.x, 7.5f, scene.boss.z));
                }
        };
        run(200);
        // On the line from the boss through the player, 13 behind the player and 13 high: the
        // player is 10 from the boss, so 10 + 13 = 23.
        EXPECT_AT(scene.camera, place + Vec3(0, 13, 23));

        scene.player = place + Vec3(0, 0, 3);
        run(2);
        const Vec3 there = scene.camera;
        run(50);
        EXPECT_EQ(scene.camera, there);  // while the player is close to the boss, the camera stays
        scene.camera.z = place.z + 5;
        run(50);
        // With 5 metres the camera is too close to the boss and backs off to 15, even while the
        // player is too near for it to follow.
        EXPECT_NEAR(scene.camera.z, place.z + 15, 0.1);  // but the camera keeps its distance to the boss
        const Vec3 back = scene.camera;
        scene.boss.z -= 5, scene.player.z -= 5;
        run(50);
        EXPECT_EQ(scene.camera, back);  // and doesn't follow a boss that moves away
        scene.boss = place;

        // A quarter turn around the boss. The view first circles to the new side and then glides
        // to its place. After 22 frames it must still be circling, after 42 no longer.
        scene.player = place + Vec3(side * 10, 0, 0);  // the player leaves on another side of the boss
        run(22);
        EXPECT_EQ(view.sta, FocusView::ST::Circle) << "slowly, on either side";
        run(20);
        EXPECT_EQ(view.sta, FocusView::ST::SmoothDamp);
        run(400);
        EXPECT_AT(scene.camera, place + Vec3(side * 23, 13, 0));
    }
}

// The boss has come so near to the camera that it backed off.
TEST(FocusViews, FollowThePlayerWhoLeavesTheBoss) {
    for (int side = 0; side < 360; side += 20) {
        // Every other direction leaves after 3 frames, while the camera backs off because the boss
        // is 12 metres from it and the least distance is 15. The remaining directions wait until
        // it has come to rest.
        const int stays = side % 40 ? 200 : 3;  // frames; the camera may still be backing off
        const Vec3 way = engine::FromEuler({0, float(side), 0}) * engine::kForward;
        FocusView view;
        FocusView::Scene scene{way * 16.0f, way * 2.0f, {0, 0, 0}};
        view.StartAt(scene.camera);
        const auto run = [&](int frames) {
            while (frames-- > 0)
                if (const auto shot = view.Step(scene, 0.02f)) scene.camera = shot->at;
        };
        run(100);
        scene.boss = way * 4.0f, scene.player = way * 5.0f;
        run(stays);
        scene.player = way * 30.0f;
        run(500);
        // 30 metres to the player and 13 behind give 43. The full circle of directions makes sure
        // that no angle sends the camera the wrong way.
        EXPECT_AT(scene.camera, way * 43.0f + Vec3(0, 13, 0)) << " " << side;
    }
}

// The player leaves the boss in a direction that is 60 degrees away from the camera's.
TEST(FocusViews, CircleToThePlayersSideOfTheBoss) {
    for (const int turn : {-60, 60})
        for (int heading = 80; heading <= 280; heading += 40) {
            const auto towards = [](int angle) {
                return engine::FromEuler({0, float(angle), 0}) * engine::kForward;
            };
            FocusView view;
            FocusView::Scene scene{towards(heading) * 16.0f, towards(heading) * 2.0f, {0, 0, 0}};
            view.StartAt(scene.camera);
            const auto step = [&] {
                if (const auto shot = view.Step(scene, 0.02f)) scene.camera = shot->at;
            };
            for (int i = 0; i < 100; ++i) step();
            scene.player = towards(heading + turn) * 10.0f;
            step();
            int frames = 0;
            for (; view.sta == FocusView::ST::Circle && frames < 360; ++frames) step();
            // 60 degrees take about 19 frames, a little over 3 degrees each. The long way of 300
            // degrees would take about five times as long and fail here.
            EXPECT_NEAR(frames, 19, 3) << heading << " " << turn;
        }
}

TEST(FocusViews, KeepTheirDirectionWhileTheBossIsInTheSky) {
    const Vec3 place(60, 0, -40);
    FocusView view;
    FocusView::Scene scene{place + Vec3(0, 13, 23), place + Vec3(0, 0, 10), place};
    view.StartAt(scene.camera);
    // From here on the view keeps the direction between player and boss as it was at this moment,
    // whatever the boss does in the air.
    view.OnBossRises(scene);
    scene.boss = place + Vec3(7, 30, 7);
    scene.player = place + Vec3(5, 0, 10);
    for (int i = 0; i < 500; ++i) {
        const auto shot = view.Step(scene, 0.02f);
        scene.camera = shot->at;
        // The view looks 10 metres ahead of the player, where the boss stood relative to the
        // player before it rose, and not at the boss.
        EXPECT_EQ(shot->lookAt, place + Vec3(5, 7.5f, 0));
    }
    EXPECT_AT(scene.camera, place + Vec3(5, 13, 23));
    view.OnBossCameDown();
    view.Step(scene, 0.02f);
    EXPECT_EQ(view.sta, FocusView::ST::Circle);
    // After the landing the camera stays 9 behind the player instead of 13.
    EXPECT_EQ(view.distwithplayer, 9);
    view.sta = FocusView::ST::SmoothDamp;
    scene.boss = place;
    for (int i = 0; i < 50; ++i) scene.camera = view.Step(scene, 0.02f)->at;
    const Vec3 way = engine::Normalized(scene.player - scene.boss);
    EXPECT_LT(engine::Distance(scene.camera, scene.player + way * 9.0f + Vec3(0, 13, 0)), 0.5f)
        << "the camera soon catches up with the player again";
}

// Records the numbers of two camera events in `told`, in the order in which they are fired and
// each followed by a space.
class BossFights : public Actors {
protected:
    void SetUp() override {
        Actors::SetUp();
        camera = NewCamera();
        follow = camera->Add<CameraFollow>();
        player = NewMainPlayer({0, 0, 10});
        follow->jumpToTarget(player->node());
        for (GameEvent event : {GE_TASK_Camera_Focus, GE_TASK_Camera_end})
            CoreEntry::gEventMgr()->AddListener(event, EventMgr::EventFunction([this](GameEvent ge, EventArg) {
                                                    told += std::to_string(ge) + " ";
                                                }));
        Step();
    }
    // Returns the numbers of the events that are fired within the seconds.
    std::string Told(double seconds) {
        told.clear();
        Step(seconds);
        return told;
    }
    SceneObject* camera = nullptr;
    engine::Ref<CameraFollow> follow;
    engine::Ref<CPlayerObject> player;
    std::string told;
};

TEST_F(BossFights, BeginWithTheEntranceOfTheBoss) {
    VRN_CameraBossProcess::FollowToRotate();
    Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE);  // the player climbs
    Step(1);
    SceneObject* boss = engine::NewObject("boss");
    boss->tag = "boss";
    Step();  // the camera finds the boss
    const auto away = [&] {
        const Vec3 at = camera->node()->position();
        return engine::Length({at.x, 0, at.z});
    };
    Step();
    EXPECT_NEAR(away(), 40, 0.001);
    EXPECT_AT(camera->node()->forward(), -engine::Normalized(camera->node()->position()));
    Step(0.02 * 17);
    // From 40 to 23 metres in 17 frames, a metre per frame. The 91 frames after that bring it only
    // one metre closer.
    EXPECT_NEAR(away(), 23, 0.001);
    Step(0.02 * 91);
    EXPECT_NEAR(away(), 22, 0.001);
    EXPECT_TRUE(camera->Get<VRN_CameraRotate>());
    // One more frame hands over to the fight camera. It ends at its usual place: the player is 10
    // from the boss, and 13 behind that is 23.
    Step();
    EXPECT_FALSE(camera->Get<VRN_CameraRotate>());
    Fire(GE_CAMERA_EVENT_HEIGHT_ACTIVE);
    Step(5);
    EXPECT_AT(camera->node()->position(), Vec3(0, 13, 23));
}

TEST_F(BossFights, CanEndDuringTheEntranceOfTheBoss) {
    NewActor(AT_BOSS, {0, 0, 0})->object()->tag = "boss";
    VRN_CameraBossProcess::FollowToRotate();
    Step(1);
    VRN_CameraBossProcess::FocusToFollow();
    // Long enough for the entrance to have finished. Its switch to the fight camera must not
    // happen once the follow camera is back.
    Step(5);
    EXPECT_TRUE(camera->Get<CameraFollow>());
    EXPECT_FALSE(camera->Get<VRN_CameraRotate>());
    EXPECT_FALSE(camera->Get<VRN_CameraFocus>());
}

TEST_F(BossFights, CanBeInterruptedByAFixedShot) {
    NewActor(AT_BOSS, {0, 0, 0})->object()->tag = "boss";
    VRN_CameraBossProcess::FollowToFocus();
    Step(1);
    VRN_CameraBossProcess::FollowToFocusPos({5, 6, 7}, {0, 0, 0});
    Step(1);
    EXPECT_AT(camera->node()->position(), Vec3(5, 6, 7));
    VRN_CameraBossProcess::FollowToFocus();
    Step(5);
    EXPECT_AT(camera->node()->position(), Vec3(0, 13, 23));
}

TEST_F(BossFights, TheCameraMovesAwayWhenTheBossDies) {
    Fighter *boss = NewActor(AT_BOSS, {0, 0, 0}), *wolf = NewActor(AT_MONSTER, {5, 0, 5});
    boss->object()->tag = "boss";
    VRN_CameraBossProcess::FollowToFocus();
    Step(5);
    EXPECT_AT(camera->node()->position(), Vec3(0, 13, 23));
    EXPECT_AT(camera->node()->forward(), engine::Normalized({0, 7.5f - 13, -23}));  // at the boss
    const auto dies = [](Fighter* actor) {
        Fire(GE_MONSTER_DEATH, [&](EventParameter& p) { p.goParameter = actor->object(); });
    };
    // The death of another monster must not be taken for the end of the fight.
    dies(wolf);
    Step(5);
    EXPECT_AT(camera->node()->position(), Vec3(0, 13, 23));
    dies(boss);
    Step(0.3);
    EXPECT_NEAR(camera->node()->position().z, 24, 1) << "slowly";
    Step(10);
    EXPECT_AT(camera->node()->position(), Vec3(0, 13, 30));
    boss->RecycleObj();
    Step();
    const Vec3 there = camera->node()->position();
    // The boss is gone and the camera at rest, so placing it at once must change nothing.
    camera->Get<VRN_ICameraBase>()->PlacedNow();  // by a skill that zooms
    EXPECT_EQ(camera->node()->position(), there);
    // It comes back to show the next boss.
    NewActor(AT_BOSS, {0, 0, 20})->object()->tag = "boss";
    Step(0.04);
    EXPECT_LT(engine::Distance(camera->node()->position(), there), 3);  // without a jump
    Step(10);
    // The new boss is on the other side of the player, who stands at z = 10. The camera goes 13
    // behind the player as seen from there: 10 - 13 = -3.
    EXPECT_AT(camera->node()->position(), Vec3(0, 13, -3));
}

TEST_F(BossFights, TheCameraStaysWithThePlayerWhileTheBossIsInTheSky) {
    Fighter* boss = NewActor(AT_BOSS, {0, 0, 0});
    boss->object()->tag = "boss";
    VRN_CameraBossProcess::FollowToFocus();
    Step(5);
    Fire(GE_BOSS_RISE_TO_SKY_START);
    boss->node()->SetPosition({7, 30, 7});
    player->node()->SetPosition({5, 0, 10});
    Step(10);
    EXPECT_AT(camera->node()->position(), Vec3(5, 13, 23));
    boss->node()->SetPosition({5, 0, 0});
    Fire(GE_BOSS_RISE_TO_SKY_END);
    Step(10);
    // 9 behind the player since the landing: 10 + 9 = 19. The player's new body at 14 then gives
    // 23, so the camera has found it.
    EXPECT_AT(camera->node()->position(), Vec3(5, 13, 19));
    player->RecycleObj();  // the player takes another shape
    player = NewMainPlayer({5, 0, 14});
    Step(10);
    EXPECT_AT(camera->node()->position(), Vec3(5, 13, 23));
}

TEST_F(BossFights, TheFollowCameraContinuesAfterTheFight) {
    follow->m_height = 7;
    // The map's start takes the height of 7 over. What changes after this event is the player's
    // own setting, and both must survive the fights.
    Fire(GE_AFTER_LOADSCENE);
    follow->m_distance = 9, follow->m_rotationAngle = 120;  // the player turns the camera
    for (int fight = 0; fight < 2; ++fight) {
        VRN_CameraBossProcess::FollowToFocus();
        Step(1);
        VRN_CameraBossProcess::FocusToFollow();
        Step(0.1);
        follow = camera->Get<CameraFollow>();
        ASSERT_TRUE(follow);
        EXPECT_EQ(follow->m_target.Get(), player->node());
        EXPECT_EQ(follow->m_height, 7);
        EXPECT_EQ(follow->m_distance, 9);
        EXPECT_EQ(follow->m_rotationAngle, 120);
        EXPECT_EQ(CameraFollow::CurRotationAngle, 50);  // camera moves still return to the angle of the map
    }
    FreeCameraMgr::Instance()->ResetCamera();
    EXPECT_EQ(follow->m_distance, 5);
    EXPECT_EQ(follow->m_rotationAngle, 50);

    VRN_CameraBossProcess::FollowToFocus();
    FreeCameraMgr::Instance()->ResetCamera();  // by a script, although the follow camera is gone
    player->RecycleObj();                      // the player takes another shape during the fight
    player = NewMainPlayer({20, 0, 10});
    VRN_CameraBossProcess::FocusToFollow();
    follow = camera->Get<CameraFollow>();
    // Set before the first frame of the new follow camera, which takes its distance from here when
    // it starts.
    follow->m_initDistance = 8;  // set by a script
    Step(0.1);
    EXPECT_EQ(follow->m_distance, 8);
    EXPECT_EQ(follow->m_target.Get(), player->node());
}

TEST_F(BossFights, TheCameraFiresAnEventWhenTheActorCanBeShown) {
    VRN_CameraMgr& cameras = *CoreEntry::gCameraMgr();
    Fighter* boss = NewActor(AT_BOSS, {0, 0, 0});
    CoreEntry::flags.bLoadSceneComplete = false;
    cameras.moveToTarget(1);
    // The wait doesn't begin until the scene is loaded, so these 3 seconds don't count. After that
    // it takes between 2.4 and 2.7 seconds.
    EXPECT_EQ(Told(3), "");
    CoreEntry::flags.bLoadSceneComplete = true;
    EXPECT_EQ(Told(2.4), "");
    EXPECT_EQ(Told(0.3), "267 ");
    cameras.moveToTarget(0);
    EXPECT_EQ(Told(2.6), "267 ");
    cameras.FastMoveToTarget(1);
    Step(1);
    engine::Destroy(boss->object());  // the boss disappears during the wait
    EXPECT_EQ(Told(3), "268 ");
    cameras.moveToTarget(77);
    // The target isn't found, so the event is fired inside the call. The first number is left from
    // the check before, as nothing has cleared it.
    EXPECT_EQ(told, "268 268 ");
    cameras.FastMoveToTarget(77);
    EXPECT_EQ(Told(3), "");
}

// Models are pooled: the camera must lose an actor that returns to its pool, even when another actor uses the
// model at once.
TEST_F(BossFights, TheCameraLosesActorsThatReturnToTheirPool) {
    VRN_CameraMgr& cameras = *CoreEntry::gCameraMgr();
    Fighter* boss = NewActor(AT_BOSS, {10, 0, 0});
    boss->object()->tag = "boss";
    // Imitates the pool: the model returns, and at once serves another actor with a new number and
    // place. The node stays the same, so a check that the node still exists would not notice the
    // change.
    const auto replace = [&] {
        boss->RecycleObj();
        ++boss->m_nEntity;
        boss->node()->SetPosition({80, 0, 0});
    };
    follow->moveToTarget(boss->node(), 1);
    Step(0.5);
    const engine::Vec3 seen = follow->mLastCameraPosition;
    cameras.FastMoveToTarget(1);
    Step(1);
    replace();
    const engine::Vec3 last = follow->mLastCameraPosition;
    EXPECT_GT(last.x, seen.x);
    EXPECT_FALSE(follow->m_target);
    EXPECT_EQ(Told(3), "268 ");
    // The glide stops where it was. Had it kept the node, it would have gone on to the new actor
    // at x = 80.
    EXPECT_EQ(follow->mLastCameraPosition, last);
}

TEST_F(BossFights, TheCameraReturnsToThePlayer) {
    VRN_CameraMgr& cameras = *CoreEntry::gCameraMgr();
    for (const int side : {-1, 1}) {
        follow->m_height = 20;
        follow->m_distance = 9;
        // 560 and -560 are brought into the half turns around 0 first, as -160 and 160. The angle
        // then goes straight to 50, so half way it is -55 or 105 and not hundreds of degrees off.
        follow->m_rotationAngle = float(-side * 560);  // like 160 to this side
        follow->m_target = nullptr;
        cameras.moveToPlayer();
        Step(0.36);
        EXPECT_NEAR(follow->m_height, 15, 0.5);
        EXPECT_NEAR(follow->m_distance, 7, 0.25);
        EXPECT_NEAR(follow->m_rotationAngle, (side * 160 + 50) / 2, 11);
        EXPECT_EQ(Told(0.3), "");
        EXPECT_EQ(follow->m_target.Get(), player->node());
        EXPECT_EQ(follow->m_height, 10);
        EXPECT_EQ(follow->m_distance, 5);
        EXPECT_EQ(follow->m_rotationAngle, 50);
        EXPECT_EQ(Told(0.2), "268 ");
    }
    for (const bool playerGoes : {true, false}) {
        player = NewMainPlayer();
        cameras.moveToPlayer();
        Step(0.3);
        // The player or the camera disappears in the middle of the move. The event must come all
        // the same, and at once when a new move can't even begin.
        playerGoes ? engine::Destroy(player->object()) : engine::Destroy(camera);
        EXPECT_EQ(Told(1), "268 ");
        cameras.moveToPlayer();
        EXPECT_EQ(told, "268 268 ");
    }
}

TEST_F(BossFights, MapsDecideWhetherThePlayerMayTurnTheCamera) {
    FreeCameraMgr& free = *FreeCameraMgr::Instance();
    Row("GetMapCfg", 0, "camera_free = 1");
    follow->m_height = 7;
    Fire(GE_AFTER_LOADSCENE);
    EXPECT_TRUE(free.IsHorizontalOn() && free.IsScaleOn());
    EXPECT_FALSE(free.IsVerticalOn());
    // Changes the values so that a reset would show. The scene is the same as before, so the event
    // must leave them alone.
    follow->m_height = follow->m_distance = follow->m_rotationAngle = 1;
    Fire(GE_AFTER_LOADSCENE);  // another map with the same scene
    EXPECT_EQ(follow->m_rotationAngle, 1);
    Row("GetMapCfg", 2, "camera_free = 0");
    MapMgr::Instance()->EnterMapId = 2;
    free.SetCameraControl(false, true, false);  // by a script, until the end of a cutscene
    Fire(GE_AFTER_LOADSCENE);                   // here, the player can't turn the camera back
    EXPECT_FALSE(free.IsHorizontalOn() || free.IsVerticalOn() || free.IsScaleOn());
    // The new map brings back the start values, with the height of 7 that was set before the first
    // map began.
    EXPECT_EQ(follow->m_height, 7);
    EXPECT_EQ(follow->m_distance, 5);
    EXPECT_EQ(follow->m_rotationAngle, 50);
    follow->m_rotationAngle = 90;  // by a script
    Fire(GE_AFTER_LOADSCENE);      // after a lost connection
    EXPECT_EQ(follow->m_rotationAngle, 90);
}

// ---- panels that fill the screen

TEST_F(PanelWorld, AFullScreenPanelSwitchesTheMapCameraOff) {
    SceneObject* camera = NewCamera();
    auto* picture = camera->Get<engine::Camera>();
    // Panels with `fullview` cover the whole scene; `Hint` doesn't, so it must leave the camera
    // on.
    Start({"UIMain", "Bag fullview = true", "Shop fullview = true, type = 2", "Hint type = 2",
           "TipShowUI type = 2, fullview = true", "Loading fullview = true, ignoreguide = true"});
    Panels().Open("Bag");
    EXPECT_TRUE(picture->enabled());  // a camera without a mode, such as `CameraFollow`, isn't the camera of a map
    Panels().Open("UIMain");
    camera->Add<CameraFollow>();
    Panels().Open("Hint");
    EXPECT_TRUE(picture->enabled());
    Panels().Open("Bag");
    EXPECT_FALSE(picture->enabled());
    Panels().Open("Shop");
    // The mode changes while panels cover the screen. The new mode must not switch the picture on,
    // and neither must closing the shop, because the bag still lies below it.
    VRN_CameraBossProcess::FollowToFocus();
    Panels().Close("Shop");
    EXPECT_FALSE(picture->enabled());
    Panels().Open("UIMain");
    EXPECT_TRUE(picture->enabled());

    // The loading screen opens and closes without an event.
    Panels().ShowPanel("Loading");
    Panels().Open("Shop");
    Panels().Close("Shop");
    EXPECT_FALSE(picture->enabled());
    Panels().Open("UIMain");
    Step();
    EXPECT_TRUE(picture->enabled());
    picture->SetEnabled(false);  // by a script
    Step();
    // Frames must not switch the camera back on by themselves, or a script could not keep it off.
    EXPECT_FALSE(picture->enabled());
}

}  // namespace
