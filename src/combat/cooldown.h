#pragma once
#include <algorithm>

// A cooldown: when it began, in seconds of game time, and how long it is in milliseconds. A cooldown that never
// began blocks nothing.
struct Cooldown {
    float begin = 0;  // 0: it never began; negative after a long pause of the game
    int length = 0;

    float Elapsed(float now) const { return (now - begin) * 1000; }
    bool Runs(float now) const { return begin != 0 && Elapsed(now) <= float(length); }
    float Left(float now) const { return begin != 0 ? std::max(0.0f, float(length) - Elapsed(now)) : 0; }
};
