#include "sound/sound_clip_mgr.h"

#include "actor/actor_object.h"
#include "assets/resource_loader.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"

void VRN_SoundClipMgr::Init() { events_.On(GE_BEGIN_LOADSCENE, this, &VRN_SoundClipMgr::OnScenePreLoad); }

std::shared_ptr<engine::AudioClip> VRN_SoundClipMgr::GetAudioClip(const std::string& path) {
    if (path.empty()) return nullptr;
    if (const auto known = ClipRecord.find(path); known != ClipRecord.end()) return known->second;
    auto clip = CoreEntry::gResLoader()->Load<engine::AudioClip>(path);
    if (clip) ClipRecord[path] = clip;
    return clip;
}

void VRN_SoundClipMgr::PlaySoundEffect(CActorObject* actor, engine::AudioSource* source, const std::string& path) {
    if (!actor) return;
    if (source && actor->IsMainPlayer()) source->volume = soundVolume;
    PlaySoundEffect(source, path);
}

void VRN_SoundClipMgr::PlaySoundEffect(engine::AudioSource* source, const std::string& path) {
    if (!source) return;
    if (onlyPlayOneSample) {
        auto& last = Record[path];
        if (last && last->IsPlaying()) return;
        last = source;
    }
    const auto clip = GetAudioClip(path);
    if (!clip) return;
    source->clip = clip;
    source->playOnWake = false;
    source->Play();
}
