#pragma once
#include <string>

#include "engine/show/audio.h"

// Plays sounds of the interface by their ids in the audio table. Reached through `CoreEntry::gAudioMgr()`. A sound
// may have several files, and a probability of being played at all.
class SoundMgr : public engine::Component {
public:
    static void SetVolume(float volume) { engine::Audio::Volume = volume; }  // master volume
    static void SetSounds(bool on);  // switches everything but music on or off
    // Returns a file of the sound, chosen at random; empty when the sound is unknown or isn't to be played this
    // time.
    static std::string GetAudioPath(int audioID);
    // Plays the sound on the object, or on the manager's own object when it is null.
    static void PlayUISound(int id, engine::SceneObject* obj = nullptr);
    static void PlayOneShot(int id);
    static bool IsPlaying(engine::SceneObject* obj);

    static void Describe(engine::Class<SoundMgr>& c);
};
