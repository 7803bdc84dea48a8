#include <benchmark/benchmark.h>

#include "allocations.h"
#include "kit/map_world.h"

namespace {

// A maze of 512 x 512 cells. Its walls are five cells apart and open at alternating ends, so the path from corner
// to corner passes two way points in each of the 102 lanes.
class Maze : public MapWorld {
public:
    Maze() {
        SetUp();
        constexpr int kSize = 512, kLane = 5;
        std::string cells(kSize * kSize, '\0'), points;
        for (int lane = 0; lane * kLane + kLane <= kSize; ++lane) {
            const int wall = lane * kLane + kLane - 1;
            for (int z = 0; z < kSize - 3; ++z) cells[std::size_t((lane % 2 ? z + 3 : z) * kSize + wall)] = 1;
            for (int end : {0, 1}) {
                const int index = lane * 2 + end, z = (lane + end) % 2 ? kSize - 2 : 1;
                points += engine::Format(
                    R"(<p id="0" wave_index="0" index="{0}" x="{1}.5" y="0" z="{2}.5" pointRalations="{3},{4}"/>)",
                    index, wall - 3, z, index - 1, index + 1);
            }
        }
        EnterFiles(GridFile(kSize, kSize, 1, cells), "<point>" + points + "</point>");
        auto* ground = engine::NewObject("Ground")->Add<engine::GroundCollider>();
        ground->object()->layer = engine::LayerOf("ground");
    }
    ~Maze() override { TearDown(); }
    void TestBody() override {}

    void Measure(benchmark::State& state, IPathFinder& finder, engine::Vec3 to) {
        const engine::Vec3 from(0.5f, 0, 0.5f);
        std::size_t points = finder.FindPath(from, to).size();
        const std::size_t before = allocations;
        for (auto _ : state) points = finder.FindPath(from, to).size();
        state.counters["points"] = double(points);
        state.counters["allocations"] = double(allocations - before) / double(state.iterations());
    }
    VRN_Grid& Cells() { return grid(); }
};

// Should take less than 1 ms and allocate only the path.
void PathOverWayPoints(benchmark::State& state) {
    Maze maze;
    VRN_WayPointPathFinder finder;
    maze.Measure(state, finder, {506.5f, 0, 0.5f});
}
BENCHMARK(PathOverWayPoints)->Unit(benchmark::kMicrosecond);

// There is no path, because the last walls are closed. Should be as fast as with a path.
void PathToNowhere(benchmark::State& state) {
    Maze maze;
    for (int z = 0; z < 512; ++z) maze.Cells().At(499, z).canWalk = false;
    VRN_WayPointPathFinder finder;
    maze.Measure(state, finder, {506.5f, 0, 0.5f});
}
BENCHMARK(PathToNowhere)->Unit(benchmark::kMicrosecond);

void PathOverTheGrid(benchmark::State& state) {
    Maze maze;
    VRN_AStarPathFinder finder;
    maze.Measure(state, finder, {506.5f, 0, 0.5f});
}
BENCHMARK(PathOverTheGrid)->Unit(benchmark::kMicrosecond);

// Checks a line of 100 cells. Should take less than 1 µs.
void LineOfSight(benchmark::State& state) {
    Maze maze;
    VRN_Grid& grid = maze.Cells();
    const VRN_Node &from = grid.At(1, 100), &to = grid.At(3, 201);
    for (auto _ : state) benchmark::DoNotOptimize(grid.HasBarrier(from, to));
}
BENCHMARK(LineOfSight);

}  // namespace
