#pragma once
#include "engine/objects/object.h"
#include "engine/services/log.h"

// How a floating text moves, grows and fades: in interface units, by seconds.
class FlyTextCurve : public engine::Component {
public:
    float GetAnimationPosX(float) const { return NotYet(0); }
    float GetAnimationPosY(float) const { return NotYet(0); }
    float GetAnimationScale(float) const { return NotYet(1); }
    float GetAnimationAlpha(float) const { return NotYet(1); }

private:
    static float NotYet(float value) {
        NOT_BUILT();
        return value;
    }
};
