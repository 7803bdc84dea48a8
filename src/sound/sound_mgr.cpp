#include "sound/sound_mgr.h"

#include "core/core_entry.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_clip_mgr.h"

namespace {

LuaTable Row(int id) { return ConfigDataMgr::Instance()->Audio().GetAudioConfig(id); }

// Chooses a file of the sound at random and returns its clip. Returns null when sounds are switched off. Logs an
// error when no file was chosen, even if the sound's probability is the reason.
std::shared_ptr<engine::AudioClip> Roll(int id) {
    if (!id || !CoreEntry::flags.cfg_bEaxToggle) return nullptr;
    const std::string path = SoundMgr::GetAudioPath(id), number = engine::ToText(id);
    if (path.empty()) {
        engine::LogError("无效音效ID:" + number);
        return nullptr;
    }
    auto clip = CoreEntry::SoundEffectMgr()->GetAudioClip(path);
    if (!clip) engine::LogError("音效配置错误 路径:" + path + "  id" + number);
    return clip;
}

}  // namespace

void SoundMgr::SetSounds(bool on) {
    CoreEntry::flags.cfg_bEaxToggle = on;
    engine::Audio::OnlyMusic = !on;  // for sounds that play already, and those of cutscenes
}

std::string SoundMgr::GetAudioPath(int audioID) {
    const LuaTable row = audioID ? Row(audioID) : LuaTable();
    if (!row || row.GetOr<int>("triggerRatio") < engine::Random::Int(0, 100)) return "";
    const int files = row.GetOr<int>("filesNum");
    const int chosen = files > 1 ? engine::Random::Int(0, files) : 0;
    return row.GetOr<std::string>("fileName_" + engine::ToText(chosen));
}

void SoundMgr::PlayUISound(int id, engine::SceneObject* obj) {
    if (obj && !obj->Active()) return;
    const auto clip = Roll(id);
    if (!clip) return;
    engine::SceneObject& on = obj ? *obj : *CoreEntry::gAudioMgr()->object();
    auto* source = on.Get<engine::AudioSource>();
    if (!source) {
        source = on.Add<engine::AudioSource>();
        source->maxDistance = 5000;
        source->rolloff = engine::AudioSource::Rolloff::Linear;
    }
    const LuaTable row = Row(id);
    source->volume = row ? row.GetOr<int>("VolumeSize") / 10000.0f : 1;
    source->clip = clip;
    source->playOnWake = false;  // or the sound would be repeated each time the object reappears
    source->Play();
}

void SoundMgr::PlayOneShot(int id) {
    if (const auto clip = Roll(id)) engine::Audio::OneShot(clip);
}

bool SoundMgr::IsPlaying(engine::SceneObject* obj) {
    const auto* source = (obj ? obj : CoreEntry::gAudioMgr()->object())->Get<engine::AudioSource>();
    return source && source->IsPlaying();
}
