#pragma once
#include "engine/objects/object.h"
#include "engine/show/curve.h"

// Lets an element of the interface jump up and down.
class JumpMark : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;
    void Stop(bool resetpos);  // stops until it is enabled again

    engine::Curve JumpCurve{{{0, 0}, {0.3f, 1}, {0.6f, 0}}};
    float Range = 5;

    static void Describe(engine::Class<JumpMark>& c);

private:
    engine::Vec3 initPosition{0};
    float timeCount = 0;
};
