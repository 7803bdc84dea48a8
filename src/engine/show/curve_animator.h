#pragma once
#include "engine/objects/object.h"

namespace engine {

// Takes the place of an animation by curves in an effect. It moves nothing: only the times are stored, because
// other code scales them and computes the effect's length from them.
class CurveAnimator : public Component {
public:
    float delay = 0;  // seconds before it begins
    float duration = 1;
    float speed = 1;  // factor for this use of the effect; the authored times don't change
};

}  // namespace engine
