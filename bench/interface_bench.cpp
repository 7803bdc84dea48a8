// Goals for the interface: a frame with 100 shown panels of 100 elements takes less than 10 µs while nothing
// changes and there is no pointer. A press over 50 canvases takes less than 20 µs. 200 elements that follow actors
// take less than 50 µs per frame.
#include <benchmark/benchmark.h>

#include "engine/interface/pointer_hits.h"
#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"

using namespace engine;

namespace {

// Creates the object with a `RectNode` instead of a plain node; size and anchored position are set
// through it.
SceneObject* Element(std::string name, Node* parent, Vec2 size, Vec2 at = Vec2(0)) {
    SceneObject* object = NewObject(std::move(name), std::make_unique<RectNode>(), parent);
    object->node()->AsRect()->SetSize(size);
    object->node()->AsRect()->SetAnchoredPosition(at);
    return object;
}

// Each canvas has its own raycaster and its own place in the sorting, so a press has to deal with
// every canvas separately.
Canvas* NewCanvas(Node* parent, Camera* camera, int order) {
    auto* canvas = Element("panel", parent, {100, 100})->Add<Canvas>();
    canvas->SetReferenceSize({1136, 640});
    canvas->SetCamera(camera);
    canvas->overrideSorting = true;
    canvas->sortingOrder = order;
    canvas->object()->Add<Raycaster>();
    return canvas;
}

// Adds a background, a list with cells, and buttons with labels.
void FillPanel(Node* panel) {
    // The frame, the list, its content, 48 cells and 48 labels make 99 elements, and the panel
    // itself is the 100th.
    Node* frame = Element("frame", panel, {600, 400})->node();
    auto* scroll = Element("list", frame, {200, 300}, {-150, 0})->Add<ScrollView>();
    scroll->viewport = scroll->node()->AsRect();
    scroll->content = Element("content", scroll->node(), {200, 900})->node()->AsRect();
    for (int i = 0; i < 48; ++i) {
        // The first 20 cells go into the scrolling list, the other 28 straight into the frame.
        const bool inList = i < 20;
        Node* parent = inList ? scroll->content.Get() : frame;
        // Seven columns of 60, each cell 5 higher than the one before. Cells with the same parent
        // don't overlap: cells 2 and 9 both have x = 120, at y = 10 and 45, and are only 30 high.
        SceneObject* cell = Element("cell", parent, {60, 30}, {float(i % 7) * 60, float(i) * 5});
        cell->Add<Image>();
        cell->Add<Button>();
        Element("label", cell->node(), {50, 20})->Add<Text>()->text = "label";
    }
}

// Starts from an empty world and gives the panels the sorting orders 0 to `panels` - 1. The frame
// at the end settles the new interface before anything is timed. The camera belongs to the world,
// so it's gone after the next reset.
Camera* Prepare(int panels) {
    ResetWorld();
    Node* root = NewObject("ui")->node();
    Camera* camera = NewObject("camera", root)->Add<Camera>();
    for (int i = 0; i < panels; ++i) FillPanel(NewCanvas(root, camera, i)->node());
    Frame(0.02);
    return camera;
}

void FrameOverPanels(benchmark::State& state) {
    Prepare(int(state.range(0)));
    for (auto _ : state) Frame(0.02);
    ResetWorld();
}
BENCHMARK(FrameOverPanels)->Arg(0)->Arg(100);

// The button is on the lowest canvas, so all other canvases are searched first.
void Press(benchmark::State& state) {
    Camera* camera = Prepare(50);
    // Order -1 is below the 50 panels with 0 to 49. The button lies far to the left of their
    // frames, which are 600 wide, so the search finds nothing on them and goes through to the last
    // canvas.
    SceneObject* lowest = Element("button", NewCanvas(nullptr, camera, -1)->node(), {60, 30}, {-500, 280});
    lowest->Add<Image>();
    const Vec2 at = Vec2(camera->WorldToScreen(lowest->node()->position()));
    for (auto _ : state)
        if (TopHitAt(at).object != lowest) state.SkipWithError("not found");
    ResetWorld();
}
BENCHMARK(Press);

// Keeps a bar over an actor's head: the position goes through the main camera to the screen and
// from there into the world of the interface camera. It runs in the late tick so that it sees
// where `Walker` has moved the actor in the same frame.
struct Follower : Component {
    Ref<Node> actor;
    Ref<Camera> main, ui;
    void OnLateTick() override {
        RectNode* rect = node()->AsRect();
        rect->SetPosition(ui->ScreenToWorld(main->WorldToScreen(actor->position())));
        // The way through the screen also changes the depth, so z is set back to 0 to keep the bar
        // in the plane of its canvas.
        const Vec3 at = rect->anchoredPosition3D();
        rect->SetAnchoredPosition3D({at.x, at.y, 0});
    }
};
struct Walker : Component {
    void OnTick() override { node()->Translate({0.01f, 0, 0.02f}); }
};

void FollowActors(benchmark::State& state) {
    Camera* ui = Prepare(0);
    Camera* main = NewObject("main")->Add<Camera>();
    main->node()->SetEulerAngles({30, 0, 0});
    main->node()->SetPosition({0, 10, -10});
    Node* bars = Element("bars", NewCanvas(nullptr, ui, 0)->node(), {100, 100})->node();
    for (int i = 0; i < state.range(0); ++i) {
        Node* actor = NewObject("actor")->node();
        actor->SetPosition({Random::Float(-20, 20), 0, Random::Float(0, 40)});
        if (state.range(1)) actor->Add<Walker>();
        // The bar follows this child, 2 above the actor, which moves along with its parent.
        Node* head = NewObject("E_top", actor)->node();
        head->SetLocalPosition({0, 2, 0});
        SceneObject* bar = Element("bar", bars, {80, 10});
        bar->Add<Image>();
        auto* follower = bar->Add<Follower>();
        follower->actor = head;
        follower->main = main;
        follower->ui = ui;
    }
    Frame(0.02);
    for (auto _ : state) Frame(0.02);
    ResetWorld();
}
// The first number is the count of bars, the second says whether the actors walk. This separates
// the base cost, bars over standing actors and bars that move.
BENCHMARK(FollowActors)->Args({0, 0})->Args({200, 0})->Args({200, 1});

}  // namespace
