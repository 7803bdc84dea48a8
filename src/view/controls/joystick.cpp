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
    thumbPos = Towards(thumbLastPos, finger, seconds * thumbMaxMoveSpeed);
    stickCenterPos = Towards(thumbPos, stickCenterPos, thumbMaxOffDistance);
    // On a very small screen the two limits may contradict each other: the upper one wins.
    const float margin = Margin();
    stickCenterPos = glm::min(glm::max(stickCenterPos, Vec2(margin)), Vec2(posXMax, posYMax) - margin);
    KeepThumbWithinRim();
    thumbLastPos = thumbPos;
}

Vec2 Joystick::Direction() const {
    const Vec2 way = thumbPos - stickCenterPos;
    const float length = glm::length(way);
    return length < 0.01f ? Vec2(0) : way / length;
}
