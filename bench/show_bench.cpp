// Goal for timelines: a frame with 200 running clips takes less than 10 µs.
#include <benchmark/benchmark.h>

#include "engine/objects/frame.h"
#include "engine/show/timeline.h"

using namespace engine;

namespace {

struct Silent : TimelineClip {};

void PlayTimeline(benchmark::State& state) {
    ResetWorld();
    auto* timeline = NewObject("scene")->Add<Timeline>();
    for (int track = 0; track < 20; ++track) {
        SceneObject* object = NewObject("track", timeline->node());
        for (int i = 0; i < 10; ++i) {
            auto* clip = object->Add<Silent>();
            clip->start = float(i);
            clip->duration = 1e9f;  // so long that in the end all clips run at once
        }
    }
    timeline->Play();
    Frame(0.01);
    Frame(20);
    for (auto _ : state) Frame(0.01);
    ResetWorld();
}
BENCHMARK(PlayTimeline);

}  // namespace
