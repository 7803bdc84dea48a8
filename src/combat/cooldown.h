#pragma once
#include <algorithm>

// A cooldown: when it began, in seconds of game time, and how long it is in milliseconds. One that never began
// holds nothing up.
struct Cooldown {
    float begin = 0;  // 0: never
    int length = 0;

    float Elapsed(float now) const { return (now - begin) * 1000; }
    bool Runs(float now) const { return begin > 0 && Elapsed(now) <= float(length); }
    float Left(float now) const { return begin > 0 ? std::max(0.0f, float(length) - Elapsed(now)) : 0; }
};
