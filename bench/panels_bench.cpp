#include <benchmark/benchmark.h>

#include "engine/objects/frame.h"
#include "kit/panel_world.h"

namespace {

// The panels' test world, without a test.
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

// A loaded panel of 100 objects, shown and hidden again. Showing it should cost under 50 µs.
void BM_PanelShowAndHide(benchmark::State& state) {
    Screen screen(1);
    PanelBase* panel = screen.Panels().GetPanel("Panel0");
    for (auto _ : state) {
        panel->Hide();
        panel->Show();
    }
}
BENCHMARK(BM_PanelShowAndHide)->Unit(benchmark::kMicrosecond);

// A frame with so many shown panels that want no frames. 100 should cost under 10 µs.
void BM_FrameWithPanels(benchmark::State& state) {
    Screen screen(int(state.range(0)));
    for (auto _ : state) engine::Frame(0.02);
}
BENCHMARK(BM_FrameWithPanels)->Arg(0)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
