// Sounds of the interface and of actors.
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "kit/actors.h"
#include "script/lua_mgr.h"
#include "sound/sound_clip_mgr.h"
#include "sound/sound_mgr.h"

using engine::AudioSource;

namespace {

// Each row stands for one case: id 1 has a single file, 2 has three and 6 two, 3 has a ratio below
// zero, 4 names a file that isn't shipped, and 5 plays only sometimes.
struct Sounds : Actors {
    void SetUp() override {
        Actors::SetUp();
        for (const char* name : {"bell", "horn", "drum"})
            ShipFile(engine::Format("sound/{0}.sound", name), R"({"kind": "audioclip", "length": 1})");
        Row("GetAudioDesc", 1, "triggerRatio = 100, fileName_0 = 'sound/bell', VolumeSize = 5000");
        Row("GetAudioDesc", 2,
            "triggerRatio = 100, filesNum = 3, fileName_0 = 'sound/bell', "
            "fileName_1 = 'sound/horn', fileName_2 = 'sound/drum'");
        Row("GetAudioDesc", 6,
            "triggerRatio = 100, filesNum = 2, fileName_0 = 'sound/bell', fileName_1 = 'sound/horn'");
        Row("GetAudioDesc", 3, "triggerRatio = -1, fileName_0 = 'sound/bell'");
        Row("GetAudioDesc", 4, "triggerRatio = 100, fileName_0 = 'sound/lost'");
        Row("GetAudioDesc", 5, "triggerRatio = 30, fileName_0 = 'sound/bell'");
    }
    // Returns the sounds that were started since the last call, with their volumes: "bell 0.5|".
    std::string Heard() {
        std::string text;
        const auto& started = engine::Audio::Started();
        // The index outlives the call, so a sound is reported once and a check sees only what has
        // started since the previous one.
        for (; heard_ < started.size(); ++heard_)
            text += engine::Format("{0} {1}|", started[heard_].clip->name, started[heard_].volume);
        return text;
    }

private:
    std::size_t heard_ = 0;
};

TEST_F(Sounds, ChooseTheirFilesAtRandom) {
    std::map<std::string, int> counts;
    for (const auto& [sound, files] : {std::pair(2, 3), {6, 2}}) {
        counts.clear();
        for (int i = 0; i < 1000; ++i) ++counts[SoundMgr::GetAudioPath(sound)];
        // A silent roll would add "" as one more key, so this also shows that a ratio of 100 gave
        // a file in all calls. With three files the share is 1000 / 3 = 333, accepted from 233 to
        // 433.
        EXPECT_EQ(int(counts.size()), files);
        for (const auto& [file, count] : counts) EXPECT_NEAR(count, 1000 / files, 100) << file;
    }
    counts.clear();
    for (int i = 0; i < 1000; ++i) ++counts[SoundMgr::GetAudioPath(5)];
    // The centre is 310 and not 300: if a roll from 0 to 99 passes up to and including 30, then 31
    // of 100 values pass.
    EXPECT_NEAR(counts["sound/bell"], 310, 100);
    for (const int silent : {0, 3, 99}) EXPECT_EQ(SoundMgr::GetAudioPath(silent), "");
    // Scripts get nil instead of an empty text for a silent sound. Joining nil with .. would raise
    // an error in Lua, hence the tostring.
    EXPECT_EQ(LuaMgr::DoString("return SoundMgr.GetAudioPath(1) .. tostring(SoundMgr.GetAudioPath(3))")
                  .at(0)
                  .As<std::string>(),
              "sound/bellnil");
}

TEST_F(Sounds, PlayOnInterfaceObjects) {
    engine::SceneObject* icon = engine::NewObject("icon");
    SoundMgr::PlayUISound(1, icon);
    const auto* source = icon->Get<AudioSource>();
    ASSERT_TRUE(source);
    EXPECT_EQ(source->minDistance, 1);
    EXPECT_EQ(source->maxDistance, 5000);
    EXPECT_EQ(source->rolloff, AudioSource::Rolloff::Linear);
    EXPECT_TRUE(SoundMgr::IsPlaying(icon));
    EXPECT_FALSE(SoundMgr::IsPlaying(nullptr));
    EXPECT_EQ(Heard(), "bell 0.5|");
    SoundMgr::PlayUISound(1);
    EXPECT_TRUE(SoundMgr::IsPlaying(nullptr));
    SoundMgr::PlayOneShot(1);  // at full volume
    EXPECT_EQ(Heard(), "bell 0.5|bell 1|");

    auto* mouth = engine::NewObject("mouth")->Add<AudioSource>();
    CoreEntry::SoundEffectMgr()->PlaySoundEffect(mouth, "sound/horn");
    EXPECT_EQ(Heard(), "horn 1|");
    for (engine::SceneObject* object : {icon, mouth->object()}) {  // they don't repeat it when they reappear
        object->SetActive(false);
        object->SetActive(true);
    }

    // Nothing is played on an inactive object, with the id 0, or while sounds are switched off. Other sounds that
    // can't be played log an error.
    icon->SetActive(false);
    // Id 3 logs an error when it is really tried, as the loop below shows. The exact list of
    // errors therefore proves that these calls return before they look up the sound.
    SoundMgr::PlayUISound(3, icon);
    SoundMgr::PlayUISound(0);
    CoreEntry::flags.cfg_bEaxToggle = false;
    SoundMgr::PlayUISound(3);
    SoundMgr::PlayOneShot(3);
    CoreEntry::flags.cfg_bEaxToggle = true;
    ExpectErrors(4);
    for (const int id : {3, 4}) SoundMgr::PlayUISound(id), SoundMgr::PlayOneShot(id);
    EXPECT_EQ(Heard(), "");
    std::string errors;
    for (const auto& entry : log)
        if (entry.text.starts_with("无效") || entry.text.starts_with("音效")) errors += entry.text + "|";
    EXPECT_EQ(errors,
              "无效音效ID:3|无效音效ID:3|音效配置错误 路径:sound/lost  id4|音效配置错误 路径:sound/lost  id4|");
}

TEST_F(Sounds, OfTheLocalPlayerUseTheSoundVolume) {
    VRN_SoundClipMgr& sounds = *CoreEntry::SoundEffectMgr();
    auto* source = engine::NewObject("mouth")->Add<AudioSource>();
    auto* other = engine::NewObject("other")->Add<AudioSource>();
    // Four calls give two sounds: one at 0.5 for the main player and one at 1 for another actor. A
    // null actor or a null source adds nothing.
    sounds.PlaySoundEffect(NewMainPlayer(), source, "sound/bell");
    sounds.PlaySoundEffect(NewActor(), other, "sound/bell");
    sounds.PlaySoundEffect(nullptr, other, "sound/bell");
    sounds.PlaySoundEffect(nullptr, "sound/bell");
    EXPECT_EQ(Heard(), "bell 0.5|bell 1|");

    sounds.onlyPlayOneSample = true;
    // This overload is given no actor. The horn still sounds at 0.5, the volume that the call for
    // the main player left on the source.
    sounds.PlaySoundEffect(source, "sound/horn");
    // The horn already sounds on the first source, so this start is dropped. Once that source
    // stops, the same call goes through.
    sounds.PlaySoundEffect(other, "sound/horn");
    EXPECT_EQ(Heard(), "horn 0.5|");
    source->Stop();
    sounds.PlaySoundEffect(other, "sound/horn");
    EXPECT_EQ(Heard(), "horn 1|");
}

TEST_F(Sounds, SearchAgainForMissingClips) {
    VRN_SoundClipMgr& sounds = *CoreEntry::SoundEffectMgr();
    EXPECT_FALSE(sounds.GetAudioClip(""));
    // This failure must not be remembered, so the search has to come before the file is shipped.
    EXPECT_FALSE(sounds.GetAudioClip("sound/late"));
    ShipFile("sound/late.sound", R"({"kind": "audioclip", "length": 1})");
    EXPECT_TRUE(sounds.GetAudioClip("sound/late"));
}

}  // namespace
