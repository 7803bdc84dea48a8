#include "engine/screen/shown_sounds.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/objects/frame.h"
#include "engine/screen/look.h"
#include "engine/screen/shown_files.h"
#include "engine/show/audio.h"

namespace engine {
namespace {

struct Heard {
    float loudness = 0;     // 0 to 1
    bool isPlaced = false;  // it comes from a place, and is louder there
    float side = 0;         // -1: left, 1: right
    bool isMasked = false;  // by another one that began in the same moment
    Look look{};
};

std::unordered_map<std::uint32_t, Heard>& Listed() {  // by the number of the sound
    static auto& listed = *new std::unordered_map<std::uint32_t, Heard>;
    return listed;
}

void Hear(const AudioSource& source, Heard& heard) {
    heard.loudness = source.mute ? 0 : source.volume * Audio::Volume;
    heard.isPlaced = source.spatialBlend > 0;
    const AudioListener* listener = AudioListener::Enabled();
    if (!listener || !heard.isPlaced) return;
    const Vec3 way = source.node()->position() - listener->node()->position();
    const float distance = Length(way), near = std::max(source.minDistance, 0.01f), far = source.maxDistance;
    float share = 1;
    if (distance >= far)
        share = 0;
    else if (distance > near)
        share = source.rolloff == AudioSource::Rolloff::Logarithmic ? near / distance
                                                                    : (far - distance) / (far - near);
    heard.loudness *= 1 + (share - 1) * source.spatialBlend;
    heard.side = glm::dot(way, listener->node()->right()) / std::max(distance, near) * source.spatialBlend;
}

template <class Text>
void Describe(Text& text, const Sound& sound, const std::shared_ptr<const RecordedClip>& clip,
              const Heard& heard) {
    const auto rounded = [](float value) { return std::round(value * 100) / 100; };
    text.Add("file", ShownFiles::NameOf(clip)).Add("name", clip->name);
    text.Add("loudness", rounded(heard.loudness));
    if (heard.isPlaced) text.Add("side", rounded(heard.side));
    text.Add("length", clip->length);
    if (std::isinf(sound.End())) text.Add("loop", true);
    if (std::isfinite(sound.stopped)) text.Add("lasts", sound.stopped - sound.began);
}

constexpr double kListed = 0.5;  // seconds, also for a shorter sound: a slow page gets few frames
constexpr double kSameMoment = 0.05;

using Sounds = std::vector<std::pair<const Sound*, Heard>>;

// Returns all sounds that can be heard. `before`: those of the last frame.
Sounds Listen(const std::unordered_map<std::uint32_t, Heard>& before) {
    constexpr float kSilent = 0.005f;
    const double now = Clock::RealTime();
    Sounds sounds;
    for (const Sound& sound : Audio::Started()) {
        const auto clip = std::dynamic_pointer_cast<const RecordedClip>(sound.clip);
        if (!clip || clip->bytes.empty() || sound.End() + kListed < now) continue;
        if (sound.stopped - sound.began < kSameMoment) continue;  // the same source began again at once
        const auto known = before.find(sound.id);
        const bool isLoop = std::isinf(sound.End()), isLate = sound.began + kListed < now && !isLoop;
        if (known == before.end() && isLate) continue;
        Heard heard = known == before.end() ? Heard{} : known->second;
        if (sound.source)
            Hear(*sound.source, heard);
        else if (!sound.source.IsSet())
            heard.loudness = sound.volume * Audio::Volume;
        const bool isMusic = isLoop && !heard.isPlaced;
        if (heard.loudness < kSilent || (Audio::OnlyMusic && !isMusic)) continue;
        sounds.emplace_back(&sound, std::move(heard));
    }
    return sounds;
}

}  // namespace

void ShownSounds::AddTo(FrameData& frame) {
    const auto before = std::exchange(Listed(), {});
    Sounds sounds = Listen(before);
    std::ranges::stable_sort(sounds, std::greater(), [](const auto& entry) { return entry.second.loudness; });
    for (auto entry = sounds.begin(); entry != sounds.end(); ++entry) {
        auto& [sound, heard] = *entry;
        // Several enemies may be hit at once. The same file twice would only be louder, so the page plays the
        // loudest one. Loops, such as two waterfalls, are heard at different places.
        if (!before.contains(sound->id) && !std::isinf(sound->End()))
            heard.isMasked = std::any_of(sounds.begin(), entry, [&](const auto& louder) {
                return !louder.second.isMasked && louder.first->clip == sound->clip &&
                       std::abs(sound->began - louder.first->began) < kSameMoment;
            });
        if (!heard.isMasked) {
            const auto clip = std::static_pointer_cast<const RecordedClip>(sound->clip);
            heard.look.Update([&](auto& text) { Describe(text, *sound, clip, heard); });
            frame.sounds.push_back({sound->id, heard.look.text()});
        }
        Listed().emplace(sound->id, heard);
    }
}

void ShownSounds::Forget() { Listed().clear(); }

}  // namespace engine
