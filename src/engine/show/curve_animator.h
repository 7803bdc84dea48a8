#pragma once
#include "engine/objects/object.h"

namespace engine {

// Stands for an animation of a part of an effect along curves. Nothing moves: only the times are kept, because
// other code scales them and computes the effect's length from them.
class CurveAnimator : public Component {
public:
    float delay = 0;  // seconds before it begins
    float duration = 1;
    float speed = 1;  // factor for this use of the effect; the authored times don't change
};

}  // namespace engine
