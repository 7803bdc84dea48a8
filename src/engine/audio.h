#pragma once
#include "engine/object.h"

namespace engine {

// Nothing is heard here: what plays is state that logic reads back.
class AudioSource : public Component {
public:
    bool mute = false;
    void Play() { playing_ = true; }
    void Stop() { playing_ = false; }
    bool IsPlaying() const { return playing_; }

private:
    bool playing_ = false;
};

struct Audio {
    static inline float Volume = 1;
};

}  // namespace engine
