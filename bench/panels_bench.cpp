#include <benchmark/benchmark.h>

#include "engine/objects/frame.h"
#include "kit/panel_world.h"

namespace {

// The test fixture `PanelWorld`, used without a test.
struct Screen : PanelWorld {
    explicit Screen(int panels) {
        SetUp();
        std::string children;
        for (int i = 0; i < 99; ++i)
            children += engine::Format(R"({0}{"name": "part{1}", "rect": {}, "components": [{"class": "Image"}]})",
                                       i ? "," : "", i);
        ShipFile("ui/full.sceneobject",
                 R"({"template": "UI/Templates/root/Panel", "children": [)" + children + "]}");
        std::vector<std::string> rows;
        for (int i = 0; i < panels; ++i)
            rows.push_back(engine::Format("Panel{0} type = 2, templatePath = 'ui/full', logicPath = 'logic'", i));
        Start(rows, "package.preload.logic = function() return {OnShow = function() end} end");
        for (int i = 0; i < panels; ++i) Panels().ShowDialog(engine::Format("Panel{0}", i));
        for (int i = 0; i < 10; ++i) engine::Frame(0.02);
    }
    ~Screen() override { TearDown(); }
    void TestBody() override {}
    using PanelWorld::Panels;
};

// Hides and shows a loaded panel of 100 objects. Showing it should take less than 50 µs.
void BM_PanelShowAndHide(benchmark::State& state) {
    Screen screen(1);
    PanelBase* panel = screen.Panels().GetPanel("Panel0");
    for (auto _ : state) {
        panel->Hide();
        panel->Show();
    }
}
BENCHMARK(BM_PanelShowAndHide)->Unit(benchmark::kMicrosecond);

// One frame with shown panels that need no calls per frame. 100 panels should take less than 10 µs.
void BM_FrameWithPanels(benchmark::State& state) {
    Screen screen(int(state.range(0)));
    for (auto _ : state) engine::Frame(0.02);
}
BENCHMARK(BM_FrameWithPanels)->Arg(0)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
