#pragma once
#include <map>
#include <memory>
#include <string>

#include "core/event_mgr.h"
#include "engine/objects/single.h"
#include "engine/show/audio.h"

class CActorObject;

// Sounds by file, and those of actors: `CoreEntry::SoundEffectMgr()`.
class VRN_SoundClipMgr : public engine::Single<VRN_SoundClipMgr> {
public:
    bool onlyPlayOneSample = false;  // a clip doesn't start while it is still heard from where it was started last
    float soundVolume = 0.5f;        // of the local player's own sounds

    void Init();
    std::shared_ptr<engine::AudioClip> GetAudioClip(const std::string& path);  // kept until the next map
    void PlaySoundEffect(CActorObject* actor, engine::AudioSource* source, const std::string& path);
    void PlaySoundEffect(engine::AudioSource* source, const std::string& path);

private:
    void OnScenePreLoad() { ClipRecord.clear(); }

    std::map<std::string, std::shared_ptr<engine::AudioClip>> ClipRecord;
    std::map<std::string, engine::Ref<engine::AudioSource>> Record;
    Listeners events_;
};
