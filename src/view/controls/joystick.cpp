#include "view/controls/joystick.h"

#include <algorithm>
#include <glm/geometric.hpp>

using engine::Vec2;

// Moves from `from` towards `to`, by at most `length`.
static Vec2 Towards(Vec2 from, Vec2 to, float length) {
    const float distance = glm::distance(from, to);
    return distance > length ? from + (to - from) * (length / distance) : to;
}

void Joystick::FitScreen() {
    const ScreenInstance& screen = *ScreenInstance::Instance();
    screenWidth = engine::Device().screenWidth;
    screenHeight = engine::Device().screenHeight;
    posXMax = screenWidth / 3;
    posYMax = screenHeight / 2;
    initPos = {100 * screen.SreenDivRealWidth(), 130 * screen.ScreenDivRealHeight()};
    thumbMaxOffDistance = 55 * screen.SreenDivRealWidth();
    thumbSize = float(screenHeight / 20);
    Release();
}

void Joystick::KeepThumbWithinRim() { thumbPos = Towards(stickCenterPos, thumbPos, thumbMaxOffDistance); }

void Joystick::Press(Vec2 finger) {
    const float margin = Margin();
    thumbPos = finger;
    stickCenterPos = {std::max(finger.x, margin),
                      std::min(std::max(finger.y, margin), float(screenHeight) - margin)};
    KeepThumbWithinRim();
    thumbLastPos = thumbPos;
}

void Joystick::Drag(Vec2 finger, float seconds) {
    const Vec2 before = stickCenterPos;
    thumbPos = Towards(thumbLastPos, finger, seconds * thumbMaxMoveSpeed);
    stickCenterPos = Towards(thumbPos, stickCenterPos, thumbMaxOffDistance);
    // A press near the upper or right edge of the area puts the base beyond the limit. It stays there: moving it
    // to the limit would steer away from the finger's direction.
    const float margin = Margin();
    const Vec2 limit = glm::max(Vec2(posXMax, posYMax) - margin, before);
    stickCenterPos = glm::min(glm::max(stickCenterPos, Vec2(margin)), limit);
    KeepThumbWithinRim();
    thumbLastPos = thumbPos;
}

Vec2 Joystick::Direction() const {
    const Vec2 way = thumbPos - stickCenterPos;
    const float length = glm::length(way);
    return length < 0.01f ? Vec2(0) : way / length;
}
