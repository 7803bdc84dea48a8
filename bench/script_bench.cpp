/*
 * Measures what a call or an access across the border between Lua and C++ costs, in both
 * directions. `Scripts` sets up a Lua environment with one native component and a few script
 * values, and each benchmark creates its own. The benchmarks that start in the script go through
 * `RunLoop`, which repeats a piece of Lua inside one native call. Those that start in C++ fetch
 * their function or table before the loop, so that the lookup by name isn't timed.
 */
#include <benchmark/benchmark.h>

#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "lua/lua_env.h"

namespace {

struct Actor : engine::Component {
    float speed = 3;
    std::vector<int> buffs{1, 2, 3};
    double Add(double a, double b) { return a + b; }
};

struct Scripts {
    Scripts() {
        // The class registry outlives a `Scripts`, so the static makes sure that the class is
        // described once per process, however many benchmarks run.
        static const bool described = [] {
            engine::Classes()
                .Begin<Actor>("BenchActor")
                .Base<engine::Component>()
                .Field("speed", &Actor::speed)
                .Field("buffs", &Actor::buffs)
                .Method("Add", &Actor::Add);
            return true;
        }();
        benchmark::DoNotOptimize(described);
        env.Globals().Set("actor", engine::NewObject("actor")->Add<Actor>());
        env.Run(
            "row = {id = 5, speed = 2.5, name = 'wolf'} function f(a, b) return a end"
            " function getRow(id) return row end",
            "bench");
    }
    // The body of the destructor runs before the members are destroyed, so the actor goes away
    // while `env` still exists.
    ~Scripts() { engine::ResetWorld(); }
    LuaEnv env;
};

// Runs `body` in a loop of the script. To get its cost alone, subtract the result of `Loop`, which is empty.
void RunLoop(benchmark::State& state, const std::string& body) {
    Scripts scripts;
    // The local `actor` spares the loop a lookup in the globals on each pass, which would
    // otherwise be part of the result.
    auto loop =
        scripts.env.Run("return function(n) local actor = actor for i = 1, n do " + body + " end end", "bench")
            .at(0)
            .As<LuaFunction>();
    constexpr int kCalls = 1000;
    for (auto _ : state) loop.Call(kCalls);
    // A rate that is inverted gives seconds per call: 1,000 iterations are 1,000,000 calls, and if
    // they take 0.05 s, the counter shows 50 ns.
    state.counters["per_call"] = benchmark::Counter(double(state.iterations()) * kCalls,
                                                    benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
void Loop(benchmark::State& state) { RunLoop(state, ""); }
void ScriptCallsNativeMethod(benchmark::State& state) { RunLoop(state, "actor:Add(i, 2.5)"); }
void ScriptReadsNativeField(benchmark::State& state) { RunLoop(state, "local s = actor.speed"); }
void ScriptWritesNativeField(benchmark::State& state) { RunLoop(state, "actor.speed = i"); }
// Reads the field `buffs` on each pass too, so the result covers both the field and the item.
void ScriptReadsListItem(benchmark::State& state) { RunLoop(state, "local s = actor.buffs[1]"); }

void NativeCallsScript(benchmark::State& state) {
    Scripts scripts;
    auto f = scripts.env.Globals().Get<LuaFunction>("f");
    for (auto _ : state) benchmark::DoNotOptimize(f.Call<int>(1, 2));
}
void NativeReadsRowNumber(benchmark::State& state) {
    Scripts scripts;
    auto row = scripts.env.Globals().Get<LuaTable>("row");
    for (auto _ : state) benchmark::DoNotOptimize(row.GetOr<float>("speed"));
}
// The script returns the same table each time and ignores the id, so this measures the call and
// the handover of a table, not the creation of one.
void NativeFetchesRow(benchmark::State& state) {
    Scripts scripts;
    auto getRow = scripts.env.Globals().Get<LuaFunction>("getRow");
    for (auto _ : state) benchmark::DoNotOptimize(getRow.Call<LuaTable>(5));
}

BENCHMARK(Loop);
BENCHMARK(ScriptCallsNativeMethod);
BENCHMARK(ScriptReadsNativeField);
BENCHMARK(ScriptWritesNativeField);
BENCHMARK(ScriptReadsListItem);
BENCHMARK(NativeCallsScript);
BENCHMARK(NativeReadsRowNumber);
BENCHMARK(NativeFetchesRow);

}  // namespace
