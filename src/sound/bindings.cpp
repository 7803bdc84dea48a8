#include "engine/objects/class.h"
#include "sound/sound_mgr.h"

void SoundMgr::Describe(engine::Class<SoundMgr>& c) {
    c.Name("SoundMgr").Base<engine::Component>();
    c.StaticProperty(
        "Volume", [] { return engine::Audio::Volume; }, &SoundMgr::SetVolume);
    c.Static("GetAudioPath", [](int id) {  // nil when no sound is to be played
        const std::string path = SoundMgr::GetAudioPath(id);
        return path.empty() ? engine::Value() : engine::Value(path);
    });
    // Scripts call these on `CoreEntry.gAudioMgr`.
    c.Method("PlayUISound", [](SoundMgr&, int id, engine::SceneObject* obj) { SoundMgr::PlayUISound(id, obj); },
             {engine::Value()});
    c.Method("PlayOneShot", [](SoundMgr&, int id) { SoundMgr::PlayOneShot(id); });
    c.Method("IsPlaying", [](SoundMgr&, engine::SceneObject* obj) { return SoundMgr::IsPlaying(obj); },
             {engine::Value()});
}

void RegisterSound(engine::Registry& registry) { registry.Add<SoundMgr>(); }
