#pragma once
#include <algorithm>
#include <cmath>

#include "engine/services/device.h"
#include "engine/services/math.h"

// The page's coordinates are right-handed: its z axis points the other way.
namespace engine {

// Pixels of the page's window for each pixel of the client's screen, which may have a lower resolution.
inline Vec2 PagePixels() {
    const DeviceState& device = Device();
    return Vec2(device.nativeWidth, device.nativeHeight) / Vec2(device.screenWidth, device.screenHeight);
}

inline Vec3 ForPage(Vec3 at) { return {at.x, at.y, -at.z}; }
inline Quat ForPage(Quat turn) { return {turn.w, -turn.x, -turn.y, turn.z}; }

// False for a place that can't be shown: a script that divides by zero may give something no position or size.
template <class Place>
bool IsSomewhere(const Place& place) {
    return std::ranges::all_of(place, [](float value) { return std::isfinite(value); });
}

}  // namespace engine
