#pragma once
#include "engine/audio.h"

// Plays sounds and music, `CoreEntry::gAudioMgr()`.
class SoundMgr : public engine::Component {
public:
    static void SetVolume(float volume) { engine::Audio::Volume = volume; }  // of everything
};
