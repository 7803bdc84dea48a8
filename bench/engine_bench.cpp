// Goals for the engine layer:
// - a frame with 10,000 ticking components: less than 100 ns for each; unused callbacks cost nothing
// - look-ups and delayed calls: no allocations after the first ones
// - creating 20 objects from a template: less than 20 µs
// - a ray down on a map with 200 colliders: less than 1 µs
// - a frame with 500 moving colliders that touch each other, also when all are on one spot: less than 0.5 ms
// - destroying 10,000 objects with delayed calls and routines: less than 20 ms
// - a path search on a navigation mesh that is still being built: less than 5 ms
#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>

#include "allocations.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/objects/routine.h"
#include "engine/physics/nav_mesh.h"
#include "engine/physics/physics.h"

using namespace engine;

namespace {

// The counterpart of `Idle`: this one overrides the tick and that one doesn't, so their frames
// show what an unused callback costs.
struct Ticking : Component {
    int count = 0;
    void OnTick() override { ++count; }
    void Later() { ++count; }
};
struct Idle : Component {
    int count = 0;
};
// Registers a number, a string and a reference to an object as template fields, so that a copy has
// to deal with each of these kinds.
struct Part : Component {
    float speed = 1;
    std::string label = "part";
    Ref<SceneObject> target;
    static void Describe(Class<Part>& c) {
        c.Name("BenchPart")
            .Template("speed", &Part::speed)
            .Template("label", &Part::label)
            .Template("target", &Part::target);
    }
};

// Fills the world with `range(0)` objects that carry one `T` each. One frame runs before the loop
// so that work done only once for new objects stays out of the timing.
template <class T>
void FrameOver(benchmark::State& state) {
    ResetWorld();
    for (int i = 0; i < state.range(0); ++i) NewObject("o")->Add<T>();
    Frame(0.01);
    for (auto _ : state) Frame(0.01);
    // With no objects the rate would be 0, and its inverse has no value. Otherwise the inverted
    // rate is the time per object: a frame of 500 µs over 10,000 objects gives 50 ns.
    if (state.range(0) > 0)
        state.counters["each"] = benchmark::Counter(double(state.iterations() * state.range(0)),
                                                    benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(FrameOver<Ticking>)->Arg(0)->Arg(10000);
BENCHMARK(FrameOver<Idle>)->Arg(10000);

// Gives the average per iteration. `before` has to be read directly before the loop, or the setup
// is counted too.
void CountAllocations(benchmark::State& state, std::size_t before) {
    state.counters["allocations"] = double(allocations - before) / double(state.iterations());
}

void GetComponent(benchmark::State& state) {
    ResetWorld();
    SceneObject* object = NewObject("o");
    // Puts four components of another class on the object first, so the wanted one isn't the only
    // candidate.
    for (int i = 0; i < 4; ++i) object->Add<Idle>();
    object->Add<Ticking>();
    std::size_t before = allocations;
    for (auto _ : state) benchmark::DoNotOptimize(object->Get<Ticking>());
    CountAllocations(state, before);
}
BENCHMARK(GetComponent);

void UseRef(benchmark::State& state) {
    ResetWorld();
    Ticking* ticking = NewObject("o")->Add<Ticking>();
    std::size_t before = allocations;
    for (auto _ : state) {
        // Builds a new reference in every iteration, so its creation and release are measured
        // together with the access.
        Ref<Ticking> ref = ticking;
        benchmark::DoNotOptimize(++ref->count);
    }
    CountAllocations(state, before);
}
BENCHMARK(UseRef);

void DelayedCalls(benchmark::State& state) {
    ResetWorld();
    Ticking* ticking = NewObject("o")->Add<Ticking>();
    // Schedules 100 calls without delay and runs a frame for them, so that calls don't pile up
    // from round to round.
    auto round = [&] {
        for (int i = 0; i < 100; ++i) ticking->Call<&Ticking::Later>(0);
        Frame(0.01);
    };
    // The first rounds let the storage for calls grow to its size; the count begins after them.
    round();
    round();
    std::size_t before = allocations;
    for (auto _ : state) round();
    CountAllocations(state, before);
}
BENCHMARK(DelayedCalls);

void InstantiateTemplate(benchmark::State& state) {
    ResetWorld();
    // The library can call this function several times to find the number of iterations, but the
    // class table outlives a call, so the class is added only once.
    if (!Classes().Find("BenchPart")) Classes().Add<Part>();
    // The template has to survive `ResetWorld`, because the loop clears the copies and goes on
    // copying from the same root.
    Template source("root");
    Node* node = source.Root()->node();
    source.Root()->Add<Part>()->target = source.Root();
    for (int i = 1; i < 20; ++i) {
        SceneObject* child = NewObject("child", node);
        child->Add<Part>()->target = source.Root();
        // Every fourth child becomes the parent of the next ones: 1 to 4 hang below the root, 5 to
        // 8 below child 4, and 17 to 19 below child 16. Together with the root that makes 20
        // objects, five levels deep below it.
        if (i % 4 == 0) node = child->node();
    }
    int made = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(Instantiate(source.Root()));
        // Clears the world only after every 100 copies. This limits it to 2,000 copied objects and
        // keeps the number of pauses low, since pausing has a cost of its own.
        if (++made % 100) continue;
        state.PauseTiming();
        ResetWorld();
        state.ResumeTiming();
    }
    ResetWorld();
}
BENCHMARK(InstantiateTemplate);

void RayDown(benchmark::State& state) {
    ResetWorld();
    NewObject("ground")->Add<GroundCollider>();
    // Starts at 1 because the ground is the first of the 200 colliders.
    for (int i = 1; i < 200; ++i) {
        SceneObject* object = NewObject("rock");
        object->node()->SetPosition({Random::Float(0, 200), 0, Random::Float(0, 200)});
        object->node()->SetEulerAngles({0, Random::Float(0, 360), 0});
        object->Add<BoxCollider>()->size = Vec3(4);
    }
    Frame(0.02);
    float x = 0;
    for (auto _ : state) {
        // Moves the ray along the map in steps of 0.7 and back to 0 once it has passed 200, so the
        // rays meet both rocks and bare ground.
        x = x < 200 ? x + 0.7f : 0;
        benchmark::DoNotOptimize(Physics::Raycast({x, 100, 100}, {0, -1, 0}));
    }
    ResetWorld();
}
BENCHMARK(RayDown);

// Measures the longest frame with a path search on ground of 500 by 500 units, from the first search until the
// navigation mesh is complete.
void FirstWays(benchmark::State& state) {
    using Steady = std::chrono::steady_clock;
    int frames = 0;
    NavMesh::waitsForAll = false;  // as in the running client
    for (auto _ : state) {
        ResetWorld();
        auto add = [](const char* layer, Vec3 at, Vec3 size) {
            SceneObject* object = NewObject(layer);
            object->layer = LayerOf(layer);
            object->node()->SetPosition(at);
            object->Add<BoxCollider>()->size = size;
        };
        // The box is 1 high with its centre at -0.5, so its top lies at 0, the height of both ends
        // of the path.
        add("ground", {0, -0.5f, 0}, {500, 1, 500});
        for (int i = 0; i < 500; ++i)
            add("wall", {Random::Float(-250, 250), 1, Random::Float(-250, 250)}, {Random::Float(1, 10), 3, 1});
        Frame(0.02);
        double longest = 0;
        // Searches the same path once per frame until the answer is no longer marked as rough,
        // that is, until it comes from the complete mesh.
        for (bool rough = true; rough; ++frames) {
            const auto start = Steady::now();
            rough = NavMesh::OfScene().Find({-240, 0, -240}, {240, 0, 240}).rough;
            Frame(0.02);
            longest = std::max(longest, std::chrono::duration<double>(Steady::now() - start).count());
            // Sleeps after the time has been taken, so the pause gives the building of the mesh
            // time to go on without counting as part of a frame.
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        // Reports the longest single frame as the time of the iteration, not the sum. This works
        // only together with `UseManualTime` below.
        state.SetIterationTime(longest);
    }
    state.counters["frames"] = frames / double(state.iterations());
    ResetWorld();
}
BENCHMARK(FirstWays)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(3);

// Walks in a straight line at its own random speed of up to 2 units per second on each axis. Its
// touch handler is what makes the engine report touches to it.
struct Wanderer : Component {
    Vec3 way{Random::Float(-2, 2), 0, Random::Float(-2, 2)};
    int touches = 0;
    void OnTick() override { node()->SetPosition(node()->position() + way * float(Clock::Delta())); }
    void OnTouchEnter(Collider*) override { ++touches; }
};
void TouchingCrowd(benchmark::State& state) {
    ResetWorld();
    for (int i = 0; i < 500; ++i) {
        SceneObject* object = NewObject("one");
        object->node()->SetPosition({Random::Float(0, 100), 1, Random::Float(0, 100)});
        // Every second collider is a trigger, so touches occur between triggers, between solid
        // ones and between both kinds.
        object->Add<CapsuleCollider>()->isTrigger = i % 2;
        object->Add<Wanderer>();
    }
    for (auto _ : state) Frame(0.02);
    ResetWorld();
}
BENCHMARK(TouchingCrowd);

// Players around a quest giver: all touch each other, but only one has a component that handles touches.
void CrowdOnOneSpot(benchmark::State& state) {
    struct Stroller : Component {
        float step = 0.01f;
        // Changes the sign of the step in every tick, so the object moves 0.01 back and forth. It
        // moves in each frame, yet the crowd stays on its spot.
        void OnTick() override { node()->Translate({step = -step, 0, 0}); }
    };
    ResetWorld();
    for (int i = 0; i < 500; ++i) {
        SceneObject* object = NewObject("player");
        object->node()->SetPosition({Random::Float(0, 2), 1, Random::Float(0, 2)});
        object->Add<CapsuleCollider>()->isTrigger = true;
        // With a speed of zero this component stays only as a listener for touches.
        if (i == 0) object->Add<Wanderer>()->way = Vec3(0);
        object->Add<Stroller>();
    }
    for (auto _ : state) Frame(0.02);
    ResetWorld();
}
BENCHMARK(CrowdOnOneSpot)->Unit(benchmark::kMicrosecond);

// Leaves a delayed call and a waiting routine behind, both due after 1000 s. Neither comes due
// during the benchmark, so both are still pending when the object is destroyed.
struct Busy : Component {
    void Later() {}
    static Routine Wait() { co_await Seconds(1000); }
    void OnWake() override {
        Call<&Busy::Later>(1000);
        Run(Wait());
    }
};
void DestroyMany(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        ResetWorld();
        std::vector<SceneObject*> all;
        for (int i = 0; i < 10000; ++i) {
            all.push_back(NewObject("busy"));
            all.back()->Add<Busy>();
        }
        Frame(0.01);
        state.ResumeTiming();
        for (SceneObject* object : all) Destroy(object);
        // This frame is timed as well, so work that `Destroy` leaves for the frame counts too.
        Frame(0.01);
    }
    ResetWorld();
}
BENCHMARK(DestroyMany)->Unit(benchmark::kMillisecond);

}  // namespace
