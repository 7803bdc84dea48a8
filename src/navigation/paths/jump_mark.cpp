#include "navigation/paths/jump_mark.h"

#include "engine/objects/frame.h"

void JumpMark::OnWake() {
    initPosition = node()->localPosition();
    JumpCurve.wrap = engine::CurveWrap::Loop;
}

void JumpMark::OnTick() {
    timeCount += float(engine::Clock::Delta());
    node()->SetLocalPosition(initPosition + engine::Vec3(0, JumpCurve.At(timeCount) * Range, 0));
}

void JumpMark::Stop(bool resetpos) {
    if (resetpos) {
        timeCount = 0;
        node()->SetLocalPosition(initPosition);
    }
    SetEnabled(false);
}
