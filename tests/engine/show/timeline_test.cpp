#include "engine/show/timeline.h"

#include "engine/objects/template_file.h"
#include "engine/services/json.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "engine/show/clip_player.h"
#include "engine/show/motion.h"
#include "kit/world.h"

using namespace engine;

namespace {

std::string told;

// Records its calls: "a+" for OnPlay, "a." for OnFrame, "a-" for OnStop, "a!" for OnClose.
struct Note : TimelineClip {
    char name = 'a';
    std::function<void()> then;  // called by OnPlay
    std::function<void()> each;  // called by OnFrame
    void Tell(char what) { told += {name, what}; }
    void OnPlay() override {
        Tell('+');
        if (then) then();
    }
    void OnFrame() override {
        Tell('.');
        if (each) each();
    }
    void OnStop() override { Tell('-'); }
    void OnClose() override { Tell('!'); }
};

struct TimelineTest : World {
    Ref<Timeline> timeline;
    void SetUp() override {
        World::SetUp();
        told.clear();
        timeline = NewObject("scene")->Add<Timeline>();
    }
    Note* Add(char name, float start, float duration, const char* track = "track") {
        Node* place = timeline->node()->Child(track);
        if (!place) place = NewObject(track, timeline->node())->node();
        auto* clip = place->Add<Note>();
        clip->name = name;
        clip->start = start;
        clip->duration = duration;
        return clip;
    }
    // Runs frames of a quarter of a second, and returns the calls in each.
    std::string Frames(int count) {
        told.clear();
        for (int i = 0; i < count; ++i) {
            Step(0.25, 0.25);
            told += ' ';
        }
        return told;
    }
};

TEST_F(TimelineTest, ClipsStartAndEndTrackByTrack) {
    Add('b', 0.5f, 0.25f);
    Add('a', 0, 0.5f);
    Add('c', 0.3f, 0, "second");
    Add('d', 0.25f, 0.5f, "second");
    timeline->Play();
    EXPECT_EQ(told, "");
    EXPECT_TRUE(timeline->IsPlaying());
    EXPECT_EQ(Frames(4), "a+a.d+d. a-d.c+c.c-b+b. d-b-  ");
    EXPECT_FALSE(timeline->IsPlaying());
    told.clear();
    timeline->Play();  // again from the start
    EXPECT_EQ(told, "a!d!c!b!");
    told.clear();
    Step(5, 5);
    EXPECT_EQ(told, "a+a.a-d+d.d-c+c.c-b+b.b-");  // a long frame skips no clip
}

TEST_F(TimelineTest, RunsInGameTimeAndWaitsForItsClipsToBegin) {
    struct Late : Note {
        bool begun = false;
        void OnBegin() override { begun = true; }
        void OnPlay() override { told += begun ? "yes" : "no"; }
    };
    Add('a', 1, 1)->node()->Add<Late>();
    timeline->Play();
    Clock::SetScale(2);
    EXPECT_EQ(Frames(1), "yesa. ");
    Clock::SetScale(0);
    EXPECT_EQ(Frames(2), "  ");
    Clock::SetScale(2);
    EXPECT_EQ(Frames(1), "a-a+a. ");
    EXPECT_DOUBLE_EQ(timeline->time, 1);
    Clock::SetScale(1);
}

TEST_F(TimelineTest, ClipsSkippedByAJumpAreNotPlayed) {
    Note* a = Add('a', 0, 0.5f);
    Add('b', 1, 1);
    Add('c', 3, 1);
    Add('d', 3.25f, 0.25f);
    timeline->Play();
    Frames(1);
    timeline->time = 3;
    EXPECT_EQ(Frames(1), "a-c+c.d+d. ");  // clips that begin exactly there play, too
    timeline->time = 3.5;
    EXPECT_EQ(Frames(1), "d-c. ");
    timeline->time = 1.5;
    EXPECT_EQ(Frames(2), "c-b+b. b- ");  // a jump into the middle of b
    timeline->time = 0;
    a->each = [&] { timeline->time = 0.1; };  // holds the playhead at one place
    EXPECT_EQ(Frames(4), "a+a. a. a. a. ");
    a->each = [&] { timeline->time = 1; };
    EXPECT_EQ(Frames(2), "a. a-b+b. ");
}

TEST_F(TimelineTest, AClipMayStopOrDestroyTheTimeline) {
    struct Case {
        std::function<void()> does;
        const char* told;
    };
    const Case cases[] = {
        {[&] { timeline->Stop(); }, "a+a. a.b+a-b-a!b!c!   "},
        {[&] { timeline->SetEnabled(false); }, "a+a. a.b+a-b-a!b!c!   "},
        {[&] { DestroyNow(timeline->object()); }, "a+a. a.b+a-b-a!b!c!   "},
        {[&] { Destroy(timeline->object()); }, "a+a. a.b+b.c+c.a-b-c-a!b!c!   "},
        {[&] { timeline->Stop(), timeline->Play(); }, "a+a. a.b+a-b-a!b!c! a+a. a.b+a-b-a!b!c! "},
        {[&] { DestroyNow(timeline->node()->Child("track")->Owner()); }, "a+a. a.b+a-b-a!b!c+c. c. c. "},
        {[] { throw std::runtime_error("oops"); }, "a+a. a.b+b.c+c. a.b.c. a-b.c. "},
    };
    ExpectErrors(1);
    for (const Case& c : cases) {
        timeline = NewObject("scene")->Add<Timeline>();
        Add('a', 0, 1);
        Add('b', 0.5f, 1)->then = c.does;
        Add('c', 0.5f, 1, "second");
        timeline->Play();
        EXPECT_EQ(Frames(4), c.told) << "case " << &c - cases;
        if (timeline) DestroyNow(timeline->object());
    }
}

// A scene may repeat a part until the player has read a line. A long frame passes the end of that part.
TEST_F(TimelineTest, AClipThatMovesThePlayheadKeepsLaterOnesFromStarting) {
    Add('l', 1.2f, 1);
    Add('j', 1, 0.1f)->each = [&] { timeline->time = 0.5; };
    Add('w', 1, 1, "second");
    timeline->Play();
    Step(0.9, 0.9);
    Step(0.5, 0.5);
    EXPECT_EQ(told, "j+j.j-w+w.");
}

TEST_F(TimelineTest, ObjectsAppearBeforeTheClipsThatStartWithThem) {
    SceneObject* elder = NewObject("elder");
    elder->SetActive(false);
    bool isThere = false;
    Add('a', 0.5f, 1)->then = [&] { isThere = elder->Active(); };
    auto* appears = timeline->node()->Child("track")->Add<TimelineActivation>();
    appears->start = 0.5f;
    appears->target = elder;
    timeline->Play();
    Step(0.75, 0.25);
    EXPECT_TRUE(isThere);
}

TEST_F(TimelineTest, AnEffectLastsUntilTheLastClipWithItEnds) {
    Node* track = NewObject("track", timeline->node())->node();
    SceneObject* elder = NewObject("elder");
    const auto wave = std::make_shared<Clip>();
    const auto music = std::make_shared<AudioClip>();
    wave->name = "wave";
    wave->length = music->length = 9;
    for (const float start : {0.0f, 0.5f}) {
        auto* shows = track->Add<TimelineActivation>();
        auto* moves = track->Add<TimelineAnimation>();
        auto* sounds = track->Add<TimelineSound>();
        shows->start = moves->start = sounds->start = start;
        shows->target = moves->target = elder;
        moves->animation = wave;
        sounds->sound = music;
    }
    timeline->Play();
    for (const bool lasts : {true, false}) {  // after the first clips, and after the second ones
        Step(lasts ? 1.25 : 0.5, 0.25);
        EXPECT_EQ(elder->Active(), lasts);
        EXPECT_EQ(elder->Get<ClipPlayer>()->IsPlaying("wave"), lasts);
        EXPECT_EQ(track->Get<AudioSource>()->IsPlaying(), lasts);
    }
}

// Switched off for a moment, the figure would lose its gesture.
TEST_F(TimelineTest, AFigureStaysActiveBetweenTwoClipsInARow) {
    Node* track = NewObject("track", timeline->node())->node();
    SceneObject* elder = NewObject("elder");
    for (const float start : {0.0f, 0.5f}) {
        auto* shows = track->Add<TimelineActivation>();
        shows->start = start, shows->duration = 0.5f;
        shows->target = elder;
    }
    auto* wave = track->Add<TimelineAnimation>();
    wave->animation = std::make_shared<Clip>();
    wave->animation->length = 9;
    wave->target = elder;
    timeline->Play();
    Step(0.75, 0.25);
    EXPECT_TRUE(elder->Get<ClipPlayer>()->IsPlaying());
    Step(0.5, 0.25);
    EXPECT_FALSE(elder->Active());
}

// A long frame reaches the next part, in which the figure appears again, but the last one is repeated once more.
TEST_F(TimelineTest, AFigureLeavesWithItsPartWhenTheNextOneDoesntBegin) {
    Add('j', 0.9f, 0.05f, "jumps")->each = [&] { timeline->time = 0.1; };
    SceneObject* elder = NewObject("elder");
    elder->SetActive(false);
    for (const float start : {0.5f, 1.0f}) {
        auto* shows = timeline->node()->Child("jumps")->Add<TimelineActivation>();
        shows->start = start, shows->duration = 0.5f;
        shows->target = elder;
    }
    timeline->Play();
    Step(0.75, 0.25);
    EXPECT_TRUE(elder->Active());
    Step(0.5, 0.5);
    Step(0.25, 0.25);
    EXPECT_FALSE(elder->Active());
}

// Unlike a figure, a camera has no mesh that the page could move.
TEST_F(TimelineTest, AnimationsMoveCamerasFromTheirPlaceInTheTemplate) {
    const auto glide = std::make_shared<Clip>();
    glide->motion = Motion::Read(Json::Parse(R"({"moves": {"": [[0, 0, 0, 0], [1, 0, 0, 4]]},
        "turns": {"": [[0, 0, 0, 0], [1, 0, 90, 0]]}, "linear": true})"),
                                 "glide");
    SceneObject *view = NewObject("view"), *elder = NewObject("elder");
    view->Add<Camera>();
    for (SceneObject* target : {view, elder}) {
        target->node()->SetPosition({5, 0, 0});
        target->node()->SetEulerAngles({0, 90, 0});  // it looks along x
        auto* moves = NewObject("track", timeline->node())->Add<TimelineAnimation>();
        moves->target = target;
        moves->animation = glide;
    }
    for (int round = 0; round < 2; ++round) {
        timeline->Play();
        Step(0.75, 0.25);
        EXPECT_GT(view->node()->position().x, 5.9f);
        EXPECT_LT(view->node()->position().x, 8.1f);
        Step(1, 0.25);
        EXPECT_LT(Distance(view->node()->position(), {9, 0, 0}), 0.01f) << view->node()->position().x;
        EXPECT_LT(Distance(view->node()->forward(), {0, 0, -1}), 0.01f);
        EXPECT_EQ(elder->node()->position(), Vec3(5, 0, 0));
    }
    timeline->Play();
    Step(0.75, 0.25);
    const Vec3 skippedAt = view->node()->position();
    timeline->Stop();
    EXPECT_EQ(view->node()->position(), skippedAt);
}

TEST_F(TimelineTest, TemplatesPlayAnimationsAndSounds) {
    const auto scene = ReadTemplate(R"({"name": "Farewell", "components": [{"class": "Timeline"}], "children": [
        {"name": "Elder", "active": false},
        {"name": "Shows again", "components": [{"class": "TimelineActivation",
            "fields": {"start": 0.875, "duration": 0.25, "target": {"node": "Elder"}}}]},
        {"name": "Shows shortly", "components": [{"class": "TimelineActivation",
            "fields": {"start": 0.8, "duration": 0.05, "target": {"node": "Elder"}}}]},
        {"name": "Shows", "components": [{"class": "TimelineActivation",
            "fields": {"start": 0.25, "duration": 0.5, "target": {"node": "Elder"}}}]},
        {"name": "Moves", "components": [{"class": "TimelineAnimation",
            "fields": {"start": 0.25, "duration": 0.25, "target": {"node": "Elder"}}}]},
        {"name": "Sounds", "components": [{"class": "TimelineSound", "fields": {"duration": 0.5}}]}]})",
                                    "Farewell", "test");
    auto* copy = Instantiate(scene->Root());
    auto* elder = copy->node()->Child("Elder")->Owner();
    auto* sounds = copy->node()->Child("Sounds");
    auto wave = std::make_shared<Clip>();
    wave->name = "wave";
    copy->node()->Child("Moves")->Get<TimelineAnimation>()->animation = wave;
    auto music = std::make_shared<AudioClip>();
    music->name = "music";
    sounds->Get<TimelineSound>()->sound = music;
    copy->Get<Timeline>()->Play();
    struct Moment {
        bool there, waves, sounds;
    };
    for (const auto& [there, waves, heard] : {Moment{true, true, true},
                                              {true, false, false},
                                              {false, false, false},
                                              {true, false, false},
                                              {false, false, false}}) {
        Step(0.25, 0.25);
        EXPECT_EQ(elder->Active(), there);
        EXPECT_EQ(elder->Get<ClipPlayer>()->IsPlaying("wave"), waves);
        EXPECT_EQ(sounds->Get<AudioSource>()->IsPlaying(), heard);
    }
    EXPECT_EQ(Audio::Started().back().clip->name, "music");
}

}  // namespace
