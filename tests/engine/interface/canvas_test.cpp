/*
 * Checks that a canvas fills the picture of its camera exactly, and that a canvas inside another
 * one is laid out like an element unless it has a camera of its own. Most tests start from the
 * canvas and camera that Stage provides, change something above, beside or inside the canvas, let
 * a frame pass and measure the result. The shared measurement projects the corners to the screen
 * and converts one screen point back, so it covers position, size and scale together. Expected
 * sizes rely on a screen of 1000 by 500 pixels until a test sets another.
 */
#include "engine/interface/canvas.h"

#include <cmath>

#include "engine/interface/stage.h"
#include "engine/objects/class.h"
#include "engine/objects/template_file.h"

using namespace engine;

namespace {

struct CanvasTest : Stage {
    // Checks that the canvas fills its camera's picture: its corners, and the point 10 units right of its centre.
    void ExpectFilled(const Canvas& canvas, float distance) {
        const auto* rect = canvas.node()->AsRect();
        const Camera& camera = *canvas.camera();
        const Vec2 pixels(camera.pixelWidth(), camera.pixelHeight());
        // The order has to match that of WorldCorners(): from the origin up the left side, then
        // across to the right and down.
        const Vec2 expected[] = {{0, 0}, {0, pixels.y}, pixels, {pixels.x, 0}};
        for (std::size_t i = 0; i < 4; ++i) {
            const Vec3 seen = camera.WorldToScreen(rect->WorldCorners()[i]);
            EXPECT_NEAR(seen.x, expected[i].x, 0.1);
            EXPECT_NEAR(seen.y, expected[i].y, 0.1);
            // The depth of each corner must equal the plane distance, which also proves that the
            // canvas is parallel to the picture.
            EXPECT_NEAR(seen.z, distance, 0.01);
        }
        // Ten units are 10 times the scale factor in pixels, so 20 pixels at a factor of 2.
        // Comparing from localMin makes the result independent of the pivot.
        const auto at = rect->LocalPoint(pixels / 2.0f + Vec2(10 * canvas.scaleFactor(), 0), camera);
        ASSERT_TRUE(at);
        EXPECT_NEAR(at->x, rect->localMin().x + rect->size().x / 2 + 10, 0.02);
    }
};

TEST_F(CanvasTest, FillsThePictureOfItsCameraAfterAnyChange) {
    const std::function<void()> changes[] = {
        [] {},
        [&] { canvas->SetPlaneDistance(400); },
        [&] {
            canvas->SetReferenceSize({1136, 640});
        },
        [&] { canvas->SetMatch(1); },
        [&] {
            camera->node()->SetPosition({5, -70, 20});
        },
        [&] {
            camera->node()->SetEulerAngles({30, 200, 10});
        },
        [&] { camera->fieldOfView = 40; },
        [&] { camera->orthographic = true; },
        [] { Device().SetScreenSize(800, 1200); },
        [&] {
            // The pivot moves the origin of the canvas to a corner, and the canvas must shift to
            // cover the same picture.
            root->node()->AsRect()->SetPivot({0, 1});
        },
        [&] {
            // The canvas has to make up for the parent's scale of 2 and its offset of 100.
            Node* parent = NewObject("parent")->node();
            parent->SetLocalScale({2, 2, 2});
            root->node()->SetParent(parent, false);
            parent->SetPosition({100, 0, 0});
        },
        [&] {
            // Overwrites the placement that the canvas itself has computed. The next step has to
            // restore it.
            root->node()->SetLocalPosition({1, 2, 3}), root->node()->SetLocalScale(Vec3(1));
        },
        [&] {
            root->SetActive(false);
            // The screen changes while the canvas is inactive, so it has to catch up when it is
            // active again.
            Device().SetScreenSize(1000, 500);
            Step();
            root->SetActive(true);
        },
    };
    // The changes add up: each one is checked with those before it still in force, such as the
    // rotated camera together with the tall screen.
    for (auto& change : changes) {
        change();
        Step();
        ExpectFilled(*canvas, canvas->planeDistance());
    }
}

// Scripts hide things by scaling them to 0.
TEST_F(CanvasTest, PositionsStayFiniteWhileItIsScaledToNothing) {
    Node* above = NewObject("above")->node();
    root->node()->SetParent(above, false);
    SceneObject* element = Element("element", root, {10, 10}, {20, 30});
    // At 0 the canvas cannot make up for its parent's scale, as that would mean dividing by 0. An
    // infinite or undefined number kept from that round would still spoil the result at scale 1,
    // hence the second round and the final check.
    for (const float scale : {0.0f, 1.0f}) {
        above->SetLocalScale(Vec3(scale));
        Step();
        EXPECT_TRUE(std::isfinite(Length(element->node()->position())));
    }
    ExpectFilled(*canvas, canvas->planeDistance());
}

TEST_F(CanvasTest, SettersPlaceTheCanvasAtOnce) {
    auto* late = NewObject("late", std::make_unique<RectNode>())->Add<Canvas>();
    late->SetReferenceSize({500, 250});
    late->SetPlaneDistance(200);
    // No step follows, so the setters themselves have to place the canvas. 1000 by 500 pixels at a
    // reference of 500 by 250 give a factor of 2 on both axes.
    late->SetCamera(camera);
    ExpectFilled(*late, 200);
    EXPECT_EQ(late->node()->AsRect()->size(), Vec2(500, 250));
}

TEST_F(CanvasTest, ElementsCanFollowAPointOfTheScene) {
    camera->orthographic = true;
    Step();
    Camera* main = NewObject("main")->Add<Camera>();
    main->node()->SetEulerAngles({20, 70, 0});
    SceneObject* bar = Element("bar", root, {10, 10});
    const Vec3 actor = main->ScreenToWorld({700, 300, 12});
    // The screen position links the two cameras. The actor's depth of 12 goes along as z, which
    // does not move the point sideways because the canvas camera is orthographic.
    bar->node()->SetPosition(camera->ScreenToWorld(main->WorldToScreen(actor)));
    // The actor is 200 pixels right of the middle and 50 above it. A unit of the canvas has 2 pixels.
    EXPECT_NEAR(bar->node()->AsRect()->anchoredPosition().x, 100, 0.01);
    EXPECT_NEAR(bar->node()->AsRect()->anchoredPosition().y, 25, 0.01);
}

TEST_F(CanvasTest, InsideAnotherCanvasItIsPlacedLikeAnElement) {
    auto* inner = NewObject("inner", std::make_unique<RectNode>());
    inner->node()->AsRect()->SetSize({40, 30});
    auto* sorted = inner->Add<Canvas>();
    // Without a canvas above it, this one covers the whole screen and its own size of 40 by 30 is
    // set aside. The size comes back when it gets a parent canvas, whose scale factor it then
    // shares.
    EXPECT_EQ(inner->node()->AsRect()->size(), Vec2(1000, 500));
    inner->node()->SetParent(root->node(), false);
    EXPECT_EQ(inner->node()->AsRect()->size(), Vec2(40, 30));
    EXPECT_EQ(sorted->scaleFactor(), 2);
    Device().SetScreenSize(2000, 1000);
    Step();
    EXPECT_EQ(inner->node()->AsRect()->size(), Vec2(40, 30));

    sorted->SetCamera(camera);  // with its own camera, an inner canvas fills that camera's picture
    sorted->SetPlaneDistance(300);
    ExpectFilled(*sorted, 300);
    // The screen now has 2000 by 1000 pixels, so 500 by 250 units mean 4 pixels for each unit.
    EXPECT_EQ(inner->node()->AsRect()->size(), Vec2(500, 250));
}

TEST_F(CanvasTest, StaysFittedWhenObjectsAboveItChange) {
    SceneObject* holder = NewObject("holder", std::make_unique<RectNode>());
    SceneObject* element = Element("element", holder, {40, 30});
    element->Add<Canvas>();
    auto* panel = Element("panel", holder, {40, 30})->Add<Canvas>();
    panel->SetCamera(camera);
    auto size = [&] { return element->node()->AsRect()->size(); };
    // The holder is not below a canvas yet, so the element's canvas is an outermost one and fills
    // the screen. The first change puts it under the root and gives it back its 40 by 30.
    EXPECT_EQ(size(), Vec2(1000, 500));
    const std::function<void()> changes[] = {
        [&] { holder->node()->SetParent(root->node(), false); },
        [&] {
            holder->node()->SetLocalPosition({70, 5, 3});
        },
        [&] {
            canvas->SetReferenceSize({100, 50});
        },
        [&] { canvas->SetPlaneDistance(30); },
        [] { Device().SetScreenSize(600, 600); },
    };
    for (auto& change : changes) {
        change();
        Step();
        EXPECT_EQ(size(), Vec2(40, 30)) << &change - changes;
        ExpectFilled(*panel, panel->planeDistance());
    }
    // Taken out of the root canvas, the element fills the screen again, which the last change has
    // set to 600 by 600.
    holder->node()->SetParent(nullptr);
    Step();
    EXPECT_EQ(size(), Vec2(600, 600));
}

TEST_F(CanvasTest, NestedCanvasesFollowTheirOwnCameras) {
    auto* other = NewObject("other")->Add<Camera>();
    auto* inner = Element("inner", root, {40, 30})->Add<Canvas>();
    inner->SetCamera(other);
    auto* innermost = Element("innermost", inner->object(), {40, 30})->Add<Canvas>();
    innermost->SetCamera(camera);
    canvas->SetEnabled(false);  // enabled again, the outermost canvas is the last one in the engine's list
    canvas->SetEnabled(true);
    // The canvases use the two cameras in turn, and each placement also depends on the canvas
    // above. One step has to fit all three from the outside inwards, whichever camera moved.
    for (const Ref<Camera>& moved : {Ref(camera), Ref(other)}) {
        moved->node()->Translate({7, 3, 2});
        moved->node()->Rotate({10, 20, 0});
        Step();
        ExpectFilled(*canvas, canvas->planeDistance());
        ExpectFilled(*inner, inner->planeDistance());
        ExpectFilled(*innermost, innermost->planeDistance());
    }
}

TEST_F(CanvasTest, MovingAnElementUpdatesTheLayoutOfItsCanvasOnly) {
    auto* other = NewObject("other", std::make_unique<RectNode>())->Add<Canvas>();
    other->SetCamera(camera);
    SceneObject* holder = Element("holder", root, {10, 10});
    Element("sorted", holder, {10, 10})->Add<Canvas>();
    // Lets the layouts settle first, so that the later comparison sees only the effect of the
    // move.
    Step(0.1);
    const auto layout = CanvasTree::LayoutOf(*other->node()), own = CanvasTree::LayoutOf(*root->node());
    holder->node()->SetLocalPosition({5, 5, 0});
    Step(0.1);
    EXPECT_EQ(CanvasTree::LayoutOf(*other->node()), layout);
    EXPECT_NE(CanvasTree::LayoutOf(*root->node()), own);
}

TEST_F(CanvasTest, TemplatesCanReferToTheirOwnCamera) {
    auto ui = ReadTemplate(R"({"children": [
        {"name": "Eye", "components": [{"class": "Camera"}]},
        {"name": "Panel", "rect": {}, "components": [{"class": "Canvas", "fields": {
            "camera": {"node": "Eye", "class": "Camera"}, "referenceSize": [1136, 640], "planeDistance": 200}}]}]})",
                           "Root", "test");
    // Two copies, 1000 units apart, show that the reference leads to the camera of the same copy.
    // With a shared camera the comparison would fail for at least one of them.
    for (int i = 0; i < 2; ++i) {
        SceneObject* copy = Instantiate(ui->Root(), {.position = Vec3(0, 1000 * i, 0)});
        auto* panel = copy->node()->Child("Panel")->Get<Canvas>();
        ASSERT_EQ(panel->camera(), copy->node()->Child("Eye")->Get<Camera>());
        ExpectFilled(*panel, 200);
    }
}

TEST_F(CanvasTest, ScriptsSeeWorldCorners) {
    SceneObject* element = Element("element", root, {10, 20});
    const auto corners = CallMethod(Value(element->node()), "WorldCorners").As<std::vector<Vec3>>();
    ASSERT_EQ(corners.size(), 4u);
    // Corner 2 is the one with the largest x and y. For an element of 10 by 20 around its centre
    // that is (5, 10).
    EXPECT_EQ(corners[2], element->node()->ToWorld({5, 10, 0}));
}

}  // namespace
