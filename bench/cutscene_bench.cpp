#include <benchmark/benchmark.h>

#include "engine/objects/frame.h"
#include "engine/show/timeline.h"
#include "kit/client.h"

namespace {

// A cutscene of 20 tracks with 10 clips each, played over and over, in the test world.
struct Stage : Client {
    explicit Stage(int tracks) {
        SetUp();
        timeline = engine::NewObject("scene")->Add<engine::Timeline>();
        for (int i = 0; i < tracks; ++i) {
            engine::SceneObject* track = engine::NewObject("track", timeline->node());
            for (int k = 0; k < 10; ++k) {
                auto* clip = dynamic_cast<engine::TimelineClip*>(track->Add("Story.SetInStory"));
                clip->start = float(k) + float(i) / 20;
            }
        }
        timeline->Play();
        engine::Frame(0.02);
    }
    ~Stage() override { TearDown(); }
    void TestBody() override {}
    engine::Timeline* timeline;
};

// A frame of it should cost under 20 µs more than one without tracks.
void BM_CutsceneFrame(benchmark::State& state) {
    Stage stage(int(state.range(0)));
    for (auto _ : state) {
        if (stage.timeline->Ended()) stage.timeline->Play();
        engine::Frame(0.02);
    }
}
BENCHMARK(BM_CutsceneFrame)->Arg(0)->Arg(20)->Unit(benchmark::kMicrosecond);

}  // namespace
