#pragma once
#include "engine/services/math.h"

// The page's coordinates are right-handed: its z axis points the other way.
namespace engine {

inline Vec3 ForPage(Vec3 at) { return {at.x, at.y, -at.z}; }
inline Quat ForPage(Quat turn) { return {turn.w, -turn.x, -turn.y, turn.z}; }

}  // namespace engine
