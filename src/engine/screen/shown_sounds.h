#pragma once

namespace engine {

struct FrameData;

// The sounds that play now, as the `AudioListener` hears them. A page starts a sound when its number appears, and
// ends it when the number is gone.
//
//     file      the name of its file (shown_files.h); name: that of the clip, for messages
//     loudness  from 0 to 1
//     side      from -1 (left) to 1 (right); only for a sound that comes from a place
//     length    of the clip, in seconds
//     loop      begins again after its length
//     lasts     its seconds from begin to end; only when it was cut off
struct ShownSounds {
    static void AddTo(FrameData& frame);
    static void Forget();
};

}  // namespace engine
