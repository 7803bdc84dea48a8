/*
 * Times the event bus and the look-up of a manager. The benchmarks share the managers of the whole
 * process, so each one ends by resetting first the world and then the singletons; listeners left
 * behind would otherwise slow down the next benchmark.
 */
#include <benchmark/benchmark.h>

#include "allocations.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"

namespace {

struct Listener : engine::Component {
    int sum = 0;
    void Hear(GameEvent, EventArg p) { sum += p->intParameter; }
};

// Should take less than 300 ns, without an allocation.
void EventToTenListeners(benchmark::State& state) {
    EventMgr& bus = *CoreEntry::gEventMgr();
    for (int i = 0; i < 10; ++i)
        bus.AddListener(GE_FPS, {engine::NewObject("x")->Add<Listener>(), &Listener::Hear});
    // A first event outside the loop takes the one-time allocations, so that they aren't counted.
    bus.TriggerEvent(GE_FPS, EventParameter::Get(1));
    const std::size_t before = allocations;
    for (auto _ : state) bus.TriggerEvent(GE_FPS, EventParameter::Get(1));
    // This is the total of the run, not an average per event, so even a single allocation shows.
    state.counters["allocations"] = double(allocations - before);
    engine::ResetWorld();
    engine::ResetSingles();
}
BENCHMARK(EventToTenListeners);

// The time per listener must not depend on the number of listeners.
void ListenersComeAndGo(benchmark::State& state) {
    EventMgr& bus = *CoreEntry::gEventMgr();
    std::vector<Listener*> listeners;
    for (int i = 0; i < state.range(0); ++i) listeners.push_back(engine::NewObject("x")->Add<Listener>());
    for (auto _ : state) {
        for (Listener* one : listeners) bus.AddListener(GE_FPS, {one, &Listener::Hear});
        // Removal gets a newly built callback, so the bus has to match it by object and method.
        // The oldest listener goes first.
        for (Listener* one : listeners) bus.RemoveListener(GE_FPS, {one, &Listener::Hear});
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    engine::ResetWorld();
    engine::ResetSingles();
}
BENCHMARK(ListenersComeAndGo)->Arg(100)->Arg(10000);

void HubLookUp(benchmark::State& state) {
    // Creates the manager before the loop, which then measures just the look-up.
    CoreEntry::gTimeMgr();
    for (auto _ : state) {
        benchmark::DoNotOptimize(CoreEntry::gTimeMgr());
        // Makes the compiler assume that memory has changed, so it can't move the look-up out of
        // the loop.
        benchmark::ClobberMemory();
    }
    engine::ResetWorld();
    engine::ResetSingles();
}
BENCHMARK(HubLookUp);

}  // namespace
