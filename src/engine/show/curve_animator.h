#pragma once
#include "engine/objects/object.h"

namespace engine {

// Moves and fades a part of an effect along curves while it is enabled. What it draws isn't kept; logic scales its
// times and takes the effect's length from them.
class CurveAnimator : public Component {
public:
    float delay = 0;  // seconds before it begins
    float duration = 1;
    float speed = 1;  // of this use: the authored times stay
};

}  // namespace engine
