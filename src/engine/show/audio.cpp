#include "engine/show/audio.h"

#include "engine/objects/frame.h"
#include "engine/objects/single.h"

namespace engine {
namespace {
struct AudioLog : Single<AudioLog> {
    std::vector<Audio::Start> starts;
    ~AudioLog() override { Audio::Volume = 1; }
};
constexpr std::size_t kKept = 100;
}  // namespace

void AudioSource::OnPresence(bool here) {
    if (!here)
        Stop();
    else if (playOnWake && clip)
        Play();
}

void AudioSource::Play() {
    playing_ = clip && ActiveAndEnabled();
    started_ = Clock::RealTime();
    if (playing_) Audio::Record(*clip, mute ? 0 : volume);
}

bool AudioSource::IsPlaying() const {
    return playing_ && clip && (loop || Clock::RealTime() - started_ < double(clip->length));
}

void Audio::OneShot(const std::shared_ptr<AudioClip>& clip, float volume) {
    if (clip) Record(*clip, volume);
}

const std::vector<Audio::Start>& Audio::Started() { return AudioLog::Instance()->starts; }

void Audio::Record(const AudioClip& clip, float volume) {
    auto& starts = AudioLog::Instance()->starts;
    if (starts.size() == kKept) starts.erase(starts.begin());
    starts.push_back({clip.name, volume * Volume});
}

}  // namespace engine
