/*
 * Times a frame while a timeline plays, with 0 tracks for the base cost and with 20 for
 * comparison. The fixture builds the tracks and starts the timeline, and the loop starts it again
 * whenever it has ended, so long runs don't measure a finished cutscene.
 */
#include <benchmark/benchmark.h>

#include "engine/objects/frame.h"
#include "engine/show/timeline.h"
#include "kit/client.h"

namespace {

// A cutscene whose tracks have 10 clips each.
struct Stage : Client {
    explicit Stage(int tracks) {
        SetUp();
        timeline = engine::NewObject("scene")->Add<engine::Timeline>();
        for (int i = 0; i < tracks; ++i) {
            engine::SceneObject* track = engine::NewObject("track", timeline->node());
            for (int k = 0; k < 10; ++k) {
                auto* clip = dynamic_cast<engine::TimelineClip*>(track->Add("Story.SetInStory"));
                // Shifts each track by 0.05 s so that the clips don't all start in one frame: clip
                // 2 of track 3 starts at 2.15 s.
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

// One frame of a cutscene. 20 tracks should add less than 20 µs.
void BM_CutsceneFrame(benchmark::State& state) {
    Stage stage(int(state.range(0)));
    for (auto _ : state) {
        if (stage.timeline->Ended()) stage.timeline->Play();
        engine::Frame(0.02);
    }
}
BENCHMARK(BM_CutsceneFrame)->Arg(0)->Arg(20)->Unit(benchmark::kMicrosecond);

}  // namespace
