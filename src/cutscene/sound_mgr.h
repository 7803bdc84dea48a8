#pragma once
#include <string>

#include "engine/show/audio.h"

// Interface sounds by their numbers, `CoreEntry::gAudioMgr()`. A sound has a chance to be heard and several files
// to choose from.
class SoundMgr : public engine::Component {
public:
    static void SetVolume(float volume) { engine::Audio::Volume = volume; }  // of everything
    // The file that the roll chose; empty for silence.
    static std::string GetAudioPath(int audioID);
    // On the object, or on the manager's own.
    static void PlayUISound(int id, engine::SceneObject* obj = nullptr);
    static void PlayOneShot(int id);
    static bool IsPlaying(engine::SceneObject* obj);

    static void Describe(engine::Class<SoundMgr>& c);
};
