#pragma once
#include <limits>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/assets.h"

namespace engine {

// The engine starts and ends sounds, and knows how long they last. The screen's page plays them
// (screen/shown_sounds.h).
class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> clip;
    float volume = 1;
    bool mute = false;
    bool loop = false;
    bool playOnWake = true;
    float spatialBlend = 0;   // 1: the sound comes from the object's place; 0: it is equally loud everywhere
    float minDistance = 1;    // nearer to the listener, the sound doesn't get louder
    float maxDistance = 500;  // from there on it is silent
    enum class Rolloff { Logarithmic, Linear, Custom } rolloff = Rolloff::Logarithmic;  // Custom: like Linear

    void OnPresence(bool here) override;
    void Play();  // starts the clip from its beginning, even if it is playing
    void Stop();
    bool IsPlaying() const;  // false once the clip's length has passed in real time; a loop never ends

private:
    bool playing_ = false;
    double started_ = 0;
};

// Marks the object at which sounds are heard. Its axes say what is left and right.
class AudioListener : public Component {
public:
    void OnPresence(bool here) override;
    static AudioListener* Enabled();  // the one that was enabled last, or null
};

// What a .sound file describes: a clip with the content of the sound file that it names (mp3, ogg or wav). Without
// a file nothing is heard.
struct RecordedClip : AudioClip {
    Bytes bytes;
};

// A clip that was started.
struct Sound {
    std::uint32_t id = 0;
    std::shared_ptr<AudioClip> clip;
    float volume = 1;                                          // at its start, without the master volume
    Ref<AudioSource> source;                                   // null for a one-shot, and when its object is gone
    double began = 0;                                          // real time
    double stopped = std::numeric_limits<double>::infinity();  // when it was cut off, if it was

    double End() const;  // the real time at which it ends; infinite for a loop
};

struct Audio {
    static inline float Volume = 1;  // master volume
    // The player has switched off all sounds but music: loops that are equally loud everywhere.
    static inline bool OnlyMusic = false;
    static void OneShot(const std::shared_ptr<AudioClip>& clip, float volume = 1);
    // The last 100 sounds that were started, and older ones that still play; oldest first.
    static const std::vector<Sound>& Started();
};

}  // namespace engine
