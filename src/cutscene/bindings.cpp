#include "cutscene/sound_mgr.h"
#include "engine/objects/class.h"

void SoundMgr::Describe(engine::Class<SoundMgr>& c) {
    c.Name("SoundMgr").Base<engine::Component>();
    c.StaticProperty(
        "Volume", [] { return engine::Audio::Volume; }, &SoundMgr::SetVolume);
    MEMBERS(c, Static, GetAudioPath, PlayOneShot, IsPlaying);
    c.Static("PlayUISound", &SoundMgr::PlayUISound, {engine::Value()});
}

void RegisterCutscene(engine::Registry& registry) { registry.Add<SoundMgr>(); }
