#include "engine/screen/shown.h"
#include "engine/screen/shown_files.h"
#include "engine/show/audio.h"

using namespace engine;

namespace {

struct ShownSoundsTest : Shown {
    Ref<AudioListener> ears;
    void SetUp() override {
        Shown::SetUp();
        ears = NewObject("ears")->Add<AudioListener>();
        ears->node()->SetPosition({10, 0, 0});
    }
    static std::shared_ptr<AudioClip> Clip(const char* name, float length) {
        auto clip = std::make_shared<RecordedClip>();
        clip->name = name;
        clip->length = length;
        clip->bytes = {1};
        return clip;
    }
    static AudioSource* Play(const std::shared_ptr<AudioClip>& clip) {
        auto* source = NewObject(clip->name)->Add<AudioSource>();
        source->clip = clip;
        source->Play();
        return source;
    }
    // Returns the sounds that a page would play: "bell 0.5|".
    std::string Heard(double seconds = 0.01) {
        Step(seconds, seconds);
        std::string text;
        const auto frame = MakeFrame();
        for (const ShownItem& sound : frame->sounds) {
            const Json look = Look(sound);
            text += Format("{0} {1}|", look.Get("name", ""), ToText(look.Get("loudness", 0.0f)));
        }
        return text;
    }
};

TEST_F(ShownSoundsTest, DependOnWhereTheListenerIs) {
    struct Case {
        Vec3 at;
        AudioSource::Rolloff rolloff;
        float blend, loudness, side;
    };
    using enum AudioSource::Rolloff;
    const Case cases[] = {
        {{10, 0, 0}, Logarithmic, 1, 0.8f, 0},   {{11, 0, 0}, Logarithmic, 1, 0.8f, 0.5f},
        {{2, 0, 0}, Logarithmic, 1, 0.2f, -1},   {{10, 0, 8}, Logarithmic, 1, 0.2f, 0},
        {{21, 0, 0}, Linear, 1, 0.4f, 1},        {{21, 0, 0}, Linear, 0.5f, 0.6f, 0.5f},
        {{10, 0, 100}, Logarithmic, 0, 0.8f, 0},
    };
    for (const Case& wanted : cases) {
        AudioSource* source = Play(Clip("bell", 1));
        source->node()->SetPosition(wanted.at);
        source->volume = 0.8f;
        source->minDistance = 2;
        source->maxDistance = 20;
        source->rolloff = wanted.rolloff;
        source->spatialBlend = wanted.blend;
        const FrameData frame = Frame();
        ASSERT_EQ(frame.sounds.size(), 1u);
        const Json look = Look(frame.sounds[0]);
        EXPECT_NEAR(look.Get("loudness", -1.0f), wanted.loudness, 0.01) << wanted.at.x;
        EXPECT_NEAR(look.Get("side", 0.0f), wanted.side, 0.01) << wanted.at.x;
        source->node()->SetPosition({10, 0, 40});
        EXPECT_EQ(Heard() == "", wanted.blend == 1) << "far away";
        DestroyNow(source->object());
        Step(1, 1);
    }
}

// A slow page gets few frames, and must neither miss a step nor cut it off.
TEST_F(ShownSoundsTest, StayListedAfterTheirEnd) {
    AudioSource* steps = Play(Clip("steps", 0.3f));
    steps->loop = true;
    EXPECT_EQ(Heard(), "steps 1|");
    Step(0.2, 0.2);
    steps->Stop();
    const FrameData frame = Frame();
    EXPECT_NEAR(Look(frame.sounds.at(0)).Get("lasts", 0.0f), 0.21, 0.01);
    EXPECT_EQ(Heard(0.4), "steps 1|");
    EXPECT_EQ(Heard(0.2), "");

    Audio::OneShot(Clip("click", 0.1f), 0.5f);
    DestroyNow(Play(Clip("spark", 0.1f))->object());
    EXPECT_EQ(Heard(0.5), "click 0.5|");
    EXPECT_EQ(Heard(0.2), "");
    Audio::OneShot(Clip("speech", 30));
    EXPECT_EQ(Heard(12), "") << "the page has slept";
    Play(Clip("music", 30))->loop = true;
    EXPECT_EQ(Heard(100), "music 1|");
}

TEST_F(ShownSoundsTest, TheLoudestOfManyEqualOnesIsHeard) {
    const auto hit = Clip("hit", 1);
    const auto blow = [&](float volume) { Play(hit)->volume = volume; };
    blow(0.2f), blow(1), blow(1), blow(0.5f);
    EXPECT_EQ(Heard(), "hit 1|");
    blow(0.3f);
    EXPECT_EQ(Heard(0.2), "hit 1|");
    EXPECT_EQ(Heard(0.9), "hit 1|") << "a fainter one doesn't begin late";
    Step(2, 2);
    blow(0.2f);
    EXPECT_EQ(Heard(), "hit 0.2|");
    blow(1);
    EXPECT_EQ(Heard(), "hit 1|hit 0.2|") << "the player's own blow comes after that of a distant enemy";
}

TEST_F(ShownSoundsTest, HaveFilesWithATypeForSafari) {
    const auto music = std::make_shared<RecordedClip>();
    music->bytes = {'I', 'D', '3'};
    EXPECT_EQ(ShownFiles::Find(ShownFiles::NameOf(music))->type, "audio/mpeg");
}

TEST_F(ShownSoundsTest, LeaveOutWhatNobodyHears) {
    const auto hit = Clip("hit", 1), music = Clip("music", 1);
    for (int i = 0; i < 3; ++i) Play(hit);
    AudioSource* source = Play(music);
    source->loop = true;
    EXPECT_EQ(Heard(), "hit 1|music 1|") << "the same file once in a moment";
    Play(hit);
    EXPECT_EQ(Heard(0.06), "hit 1|music 1|");
    Play(hit);
    EXPECT_EQ(Heard(0.06), "hit 1|music 1|hit 1|");
    AudioSource* voice = Play(hit);
    voice->Play();
    EXPECT_FALSE(Look(Frame().sounds.back()).Find("lasts")) << "it began again at once";
    source->mute = true;
    EXPECT_EQ(Heard(2), "");
    source->mute = false;
    EXPECT_EQ(Heard(), "music 1|");
    Play(Clip("gallop", 1))->loop = true;
    Audio::Started().back().source->spatialBlend = 1;
    EXPECT_EQ(Heard(), "music 1|gallop 0.1|");
    Audio::OnlyMusic = true;
    EXPECT_EQ(Heard(), "music 1|");
    Audio::Volume = 0;
    EXPECT_EQ(Heard(), "");
    Audio::Volume = 1;
    Audio::OneShot(std::make_shared<AudioClip>());  // without a file
    EXPECT_EQ(Heard(), "music 1|");
    for (int i = 0; i < 2; ++i) Play(hit)->loop = true;
    EXPECT_EQ(Heard(), "music 1|hit 1|hit 1|") << "each loop has its own place";
}

}  // namespace
