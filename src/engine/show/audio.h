#pragma once
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

namespace engine {

// Plays no sound. It only keeps track of which clip is playing and for how long, for code that reads this.
class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> clip;
    float volume = 1;
    bool mute = false;
    bool loop = false;
    bool playOnWake = true;
    float spatialBlend = 0;  // 1: the sound comes from the object's place
    float minDistance = 1;
    float maxDistance = 500;
    enum class Rolloff { Logarithmic, Linear, Custom } rolloff = Rolloff::Logarithmic;

    void OnPresence(bool here) override;
    void Play();  // starts the clip from its beginning, even if it is playing
    void Stop() { playing_ = false; }
    bool IsPlaying() const;  // false once the clip's length has passed in real time; a loop never ends

private:
    bool playing_ = false;
    double started_ = 0;
};

// Marks the object at which sounds are heard.
class AudioListener : public Component {};

struct Audio {
    static inline float Volume = 1;  // master volume
    static void OneShot(const std::shared_ptr<AudioClip>& clip, float volume = 1);

    struct Start {
        std::string clip;
        float volume;
    };
    // The last 100 sounds that were started, oldest first.
    static const std::vector<Start>& Started();
    static void Record(const AudioClip& clip, float volume);
};

}  // namespace engine
