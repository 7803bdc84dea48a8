#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

namespace engine {

// Nothing is heard here: what plays, and for how long, is state that logic reads back.
class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> clip;
    float volume = 1;
    bool mute = false;
    bool loop = false;
    bool playOnWake = true;
    float spatialBlend = 0;  // 1: heard from where it stands
    float minDistance = 1;
    float maxDistance = 500;
    enum class Rolloff { Logarithmic, Linear, Custom } rolloff = Rolloff::Logarithmic;

    void OnPresence(bool here) override;
    void Play();  // from the start, also when it is playing
    void Stop() { playing_ = false; }
    bool IsPlaying() const;  // ends after the clip's length in real time; a loop never ends

private:
    bool playing_ = false;
    double started_ = 0;
};

// Where sounds are heard.
class AudioListener : public Component {};

struct Audio {
    static inline float Volume = 1;  // of everything
    static void OneShot(const std::shared_ptr<AudioClip>& clip, float volume = 1);

    struct Start {
        std::string clip;
        float volume;
    };
    // The latest sounds that began, oldest first.
    static const std::vector<Start>& Started();
    static void Record(const AudioClip& clip, float volume);
};

}  // namespace engine
