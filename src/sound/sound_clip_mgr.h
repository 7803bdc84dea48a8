#pragma once
#include <map>
#include <memory>
#include <string>

#include "core/event_mgr.h"
#include "engine/objects/single.h"
#include "engine/show/audio.h"

class CActorObject;

// Loads sounds by path and plays them, also for actors. Reached through `CoreEntry::SoundEffectMgr()`.
class VRN_SoundClipMgr : public engine::Single<VRN_SoundClipMgr> {
public:
    bool onlyPlayOneSample = false;  // true: a sound doesn't start while the source that played it last is playing
    float soundVolume = 0.5f;        // volume of the local player's own sounds

    void Init();
    // Loads a sound and keeps it in memory until the next map.
    std::shared_ptr<engine::AudioClip> GetAudioClip(const std::string& path);
    void PlaySoundEffect(CActorObject* actor, engine::AudioSource* source, const std::string& path);
    void PlaySoundEffect(engine::AudioSource* source, const std::string& path);

private:
    void OnScenePreLoad() { ClipRecord.clear(); }

    std::map<std::string, std::shared_ptr<engine::AudioClip>> ClipRecord;
    std::map<std::string, engine::Ref<engine::AudioSource>> Record;
    Listeners events_;
};
