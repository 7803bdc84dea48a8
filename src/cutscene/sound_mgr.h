#pragma once
#include "engine/audio.h"
#include "engine/log.h"

// Plays sounds and music, `CoreEntry::gAudioMgr()`.
class SoundMgr : public engine::Component {
public:
    static void SetVolume(float volume) { engine::Audio::Volume = volume; }  // of everything
    static void PlayUISound(int /*id*/, engine::SceneObject* /*obj*/ = nullptr) { NOT_BUILT(); }
};
