// After hours of play, the engine's lists must not be longer than at the start.
#include "engine/interface/widgets.h"
#include "engine/objects/routine.h"
#include "engine/objects/world.h"
#include "engine/physics/physics.h"
#include "engine/show/tween.h"
#include "kit/world.h"

namespace {

// Runs the same short piece of work several times and expects the world's internal lists to be as
// long after the sixth time as after the first. The work starts a delayed call, a routine and a
// tween on a lasting object and on a panel that is destroyed afterwards.
struct Growth : World {};

struct Worker : engine::Component {
    void Work() {}
    void OnTick() override {}
    engine::Routine Wait() { co_await engine::Seconds(0.01); }
};

TEST_F(Growth, FinishedWorkLeavesNothingBehind) {
    auto* camera = engine::NewObject("camera")->Add<engine::Camera>();
    auto* pooled = engine::NewObject("pooled")->Add<Worker>();
    const auto use = [&] {
        engine::SceneObject* panel = engine::NewObject("panel", std::make_unique<engine::RectNode>());
        panel->Add<engine::Canvas>()->SetCamera(camera);
        panel->Add<engine::Raycaster>();
        panel->Add<engine::BoxCollider>();
        // The pooled worker outlives each use, so its entries must go because they are finished,
        // not because their owner dies.
        for (Worker* worker : {pooled, panel->Add<Worker>()}) {
            worker->Call<&Worker::Work>(0);
            worker->Run(worker->Wait());
            engine::Tween::On(worker->node())->Scale(engine::Vec3(1), 0.01f);
        }
        // Outlasts the routine's wait and the tween, which take 0.01 seconds each.
        Step(0.06);
        engine::Destroy(panel);
        Step();
    };
    const auto sizes = [] {
        const engine::World& world = engine::TheWorld();
        std::vector sizes{world.calls.size(),
                          world.routines.size(),
                          world.beginQueue.size(),
                          world.doomed.size(),
                          world.active->roots.size(),
                          engine::CanvasTree::Sights().size(),
                          engine::CanvasTree::Present().size()};
        for (const auto& list : world.ticks) sizes.push_back(list.items.size() + list.arrived.size());
        return sizes;
    };
    // The first use may create things that stay, so the lengths are measured after it.
    use();
    const auto before = sizes();
    for (int i = 0; i < 5; ++i) use();
    EXPECT_EQ(sizes(), before);
}

}  // namespace
