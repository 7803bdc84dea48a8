// Goal for the screen: with 200 moving actors in sight and a full interface, a frame that somebody watches costs
// the main thread less than 0.5 ms more.
#include <benchmark/benchmark.h>

#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/screen/frame_data.h"
#include "engine/screen/page_state.h"
#include "engine/services/json.h"
#include "engine/show/clip_player.h"
#include "engine/show/motion.h"
#include "engine/show/renderer.h"

using namespace engine;

namespace {

// Builds the scene once and then changes a little of it per frame. `actors`, `bars` and `fills`
// are parallel: index i means the same actor in all three, because AddActor appends one entry to
// each. `Move` relies on this when it loops over `actors` and indexes the other two.
struct Crowd {
    Crowd() {
        // The world is global, so objects that an earlier benchmark left in it would add to the
        // cost measured here.
        ResetWorld();
        auto* main = NewObject("camera")->Add<Camera>();
        main->node()->SetPosition({0, 10, -20});
        auto* ui = NewObject("ui camera")->Add<Camera>();
        ui->orthographic = true;
        ui->depth = 1;
        SceneObject* root = Element(nullptr, {100, 100});
        auto* canvas = root->Add<Canvas>();
        canvas->SetReferenceSize({1136, 640});
        canvas->SetCamera(ui);
        for (int i = 0; i < 200; ++i) AddActor(i, root->node());
        for (int i = 0; i < 150; ++i) {  // buttons, panels and lists
            // Fills 15 columns and 10 rows: i = 149 is in column 14 and row 9, so it lands at x =
            // 390, y = 160.
            SceneObject* button =
                Element(root->node(), {60, 30}, {float(i % 15) * 60 - 450, float(i / 15) * 40 - 200});
            button->Add<Image>();
            Element(button->node(), {60, 30})->Add<Text>()->text = "Button";
        }
    }
    ~Crowd() {
        ForgetFrames();
        ResetWorld();
    }

    static SceneObject* Element(Node* parent, Vec2 size, Vec2 at = Vec2(0)) {
        SceneObject* object = NewObject("element", std::make_unique<RectNode>(), parent);
        object->node()->AsRect()->SetSize(size);
        object->node()->AsRect()->SetAnchoredPosition(at);
        return object;
    }

    void AddActor(int i, Node* ui) {
        // The meshes and the clip are static, so they are made once and shared by all actors. Each
        // body still gets a material of its own.
        static const auto body =
            ReadMesh(Json::Parse(R"({"parts": [{"name": "Hand", "holds": ["Grip"], "blocks": [{}]}]})"), "");
        static const auto blade = ReadMesh(Json::Parse(R"({"blocks": [{}]})"), "");
        static const auto clip = [] {
            auto run = std::make_shared<Clip>();
            run->name = "run";
            run->wrap = ClipWrap::Loop;
            run->motion = std::make_shared<Motion>();
            return run;
        }();
        Node* actor = NewObject("actor")->node();
        actor->Add<CapsuleCollider>();
        Node* model = NewObject("model", actor)->node();
        auto* player = model->Add<ClipPlayer>();
        player->Add(clip, "run");
        player->Play("run");
        auto* skin = NewObject("body", model)->Add<SkinnedRenderer>();
        skin->mesh = body;
        skin->materials = {std::make_shared<Material>()};
        // The name `Grip` must match the entry under `holds` in the body mesh above.
        Node* grip = NewObject("Grip", NewObject("chest", NewObject("hips", model)->node())->node())->node();
        NewObject("sword", grip)->Add<MeshRenderer>()->mesh = blade;
        actors.push_back(actor);

        Node* bar = Element(ui, {100, 10}, {float(i % 20) * 50 - 500, float(i / 20) * 50 - 250})->node();
        bar->Add<Image>();
        fills.push_back(Element(bar, {96, 8})->Add<Image>());
        Element(bar, {100, 20})->Add<Text>()->text = "Name of a player";
        bars.push_back(bar);
    }

    void Move() {
        ++moves;
        for (std::size_t i = 0; i < actors.size(); ++i) {
            actors[i]->SetPosition({float(i % 20), 0, float((moves + int(i)) % 50)});
            // Goes half a unit forth and back, so the bars change in each frame but don't drift
            // away over a long run.
            bars[i]->Translate({moves % 2 ? 0.5f : -0.5f, 0, 0});
            // Changes a tenth of the bars per frame. With moves = 7 these are the bars 7, 17 and
            // so on up to 197, and all of them are set to 0.07.
            if (i % 10 == std::size_t(moves % 10)) fills[i]->fillAmount = float(moves % 100) / 100;
        }
        Frame(0.02);
    }

    std::vector<Node*> actors, bars;
    std::vector<Image*> fills;
    int moves = 0;
};

void WatchedFrame(benchmark::State& state) {
    Crowd crowd;
    for (auto _ : state) {
        // Only MakeFrame is timed. The frame of the world itself is needed with or without a
        // watcher, so it must not count.
        state.PauseTiming();
        crowd.Move();
        state.ResumeTiming();
        benchmark::DoNotOptimize(MakeFrame());
    }
}
BENCHMARK(WatchedFrame)->Unit(benchmark::kMicrosecond);

// The thread of the server does this. Also shows how much a page gets.
void MessageToAPage(benchmark::State& state) {
    Crowd crowd;
    // The page outlives the iterations, so after the first one Update works on a page that already
    // got a frame.
    PageState page;
    std::size_t bytes = 0;
    for (auto _ : state) {
        state.PauseTiming();
        crowd.Move();
        const auto frame = MakeFrame();
        state.ResumeTiming();
        bytes = page.Update(*frame).size();
    }
    // This is the size of the last message, not a sum or a mean.
    state.counters["bytes"] = double(bytes);
}
BENCHMARK(MessageToAPage)->Unit(benchmark::kMicrosecond);

}  // namespace
