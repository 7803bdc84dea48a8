/*
 * Records which sounds were started and works out when they end. Sources and one-shots both go
 * through `AudioState::Add`, and stopping a source writes the time into the entries that point
 * back to it. A stopped entry stays in the list, so readers of `Audio::Started` need `End` to tell
 * whether it still sounds.
 */
#include "engine/show/audio.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/frame.h"
#include "engine/objects/single.h"

namespace engine {
namespace {

struct AudioState : Single<AudioState> {
    std::vector<Sound> sounds;
    std::uint32_t lastId = 0;
    ~AudioState() override { Audio::Volume = 1, Audio::OnlyMusic = false; }

    void Add(const std::shared_ptr<AudioClip>& clip, float volume, AudioSource* source) {
        constexpr std::size_t kKept = 100;
        const double now = Clock::RealTime();
        if (sounds.size() >= kKept) {
            // At most one ended sound, the oldest, makes room for a new one. While none has ended,
            // the list grows past the limit.
            const auto over = std::ranges::find_if(sounds, [&](const Sound& sound) { return sound.End() < now; });
            if (over != sounds.end()) sounds.erase(over);
        }
        sounds.push_back({.id = ++lastId, .clip = clip, .volume = volume, .source = source, .began = now});
    }
};

std::vector<Ref<AudioListener>>& Listeners() {  // in the order of their activation
    static auto& listeners = *new std::vector<Ref<AudioListener>>;
    return listeners;
}

}  // namespace

void AudioSource::OnPresence(bool here) {
    if (!here)
        Stop();
    else if (playOnWake && clip)
        Play();
}

void AudioSource::Play() {
    // This must come before `Add`, or it would cut off the new entry as well.
    Stop();
    playing_ = clip && ActiveAndEnabled();
    started_ = Clock::RealTime();
    if (playing_) AudioState::Instance()->Add(clip, mute ? 0 : volume, this);
}

void AudioSource::Stop() {
    if (!std::exchange(playing_, false)) return;
    // Repeated calls of `Play` leave several entries for one source. The minimum keeps an earlier
    // end: a clip of 2 s that began at 10 and is stopped at 15 gets 12.
    for (Sound& sound : AudioState::Instance()->sounds)
        if (sound.source == this) sound.stopped = std::min(sound.End(), Clock::RealTime());
}

bool AudioSource::IsPlaying() const {
    return playing_ && clip && (loop || Clock::RealTime() - started_ < double(clip->length));
}

void AudioListener::OnPresence(bool here) {
    if (here)
        Listeners().push_back(this);
    else
        std::erase(Listeners(), Ref<AudioListener>(this));
}

AudioListener* AudioListener::Enabled() { return Listeners().empty() ? nullptr : Listeners().back().Get(); }

double Sound::End() const {
    // An uncut loop returns the infinite `stopped`. Once its source is gone, it counts as a single
    // pass of the clip.
    const bool goesOn = std::isfinite(stopped) || (source && source->loop);
    return goesOn ? stopped : began + double(clip->length);
}

void Audio::OneShot(const std::shared_ptr<AudioClip>& clip, float volume) {
    if (clip) AudioState::Instance()->Add(clip, volume, nullptr);
}

const std::vector<Sound>& Audio::Started() { return AudioState::Instance()->sounds; }

}  // namespace engine
