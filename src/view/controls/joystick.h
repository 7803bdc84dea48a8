#pragma once
#include "engine/objects/single.h"
#include "engine/services/device.h"
#include "engine/services/math.h"

// How the screen's pixels fit the canvas that the interface is designed on. Scripts may change the resolution at
// any time: nothing is remembered.
struct ScreenInstance : engine::Single<ScreenInstance> {
    float DefaultWidth() const { return 1136; }
    float DefaultHeight() const { return 640; }
    float DefaultRate() const { return 1.775f; }
    float ScreenWidth() const { return float(engine::Device().screenWidth); }
    float ScreenHeight() const { return float(engine::Device().screenHeight); }
    float ScreenRate() const { return ScreenWidth() / ScreenHeight(); }
    // The canvas keeps the design's width or its height, and the screen's shape.
    float RealWidth() const { return IsWide() ? ScreenRate() * DefaultHeight() : DefaultWidth(); }
    float RealHeight() const { return IsWide() ? DefaultHeight() : DefaultWidth() / ScreenRate(); }
    float RealDivSreenWidth() const { return RealWidth() / ScreenWidth(); }  // canvas units to a pixel
    float RealDivSreenHeight() const { return RealHeight() / ScreenHeight(); }
    float SreenDivRealWidth() const { return 1 / RealDivSreenWidth(); }  // pixels to a unit
    float ScreenDivRealHeight() const { return 1 / RealDivSreenHeight(); }

private:
    bool IsWide() const { return ScreenRate() > DefaultRate(); }
};

// A stick that comes up under a finger. The thumb follows the finger, and draws the base behind it when it is at
// the rim. All in pixels from the lower left.
struct Joystick {
    using Vec2 = engine::Vec2;

    int screenWidth = 0, screenHeight = 0;
    int posXMax = 0, posYMax = 0;  // it comes up in the lower left of the screen, as far as here
    Vec2 initPos{0};               // where it rests
    float thumbMaxOffDistance = 0;
    float thumbSize = 0;
    static constexpr float thumbMaxMoveSpeed = 1200;  // a second

    Vec2 stickCenterPos{0}, thumbLastPos{0}, thumbPos{0};

    void FitScreen();  // and rests
    bool Covers(Vec2 point) const { return point.x <= float(posXMax) && point.y <= float(posYMax); }
    void Press(Vec2 finger);
    void Drag(Vec2 finger, float seconds);
    void Release() { stickCenterPos = thumbPos = thumbLastPos = initPos; }
    Vec2 Direction() const;  // of length 1, or 0 while the thumb is in the centre

private:
    float Margin() const { return thumbMaxOffDistance + thumbSize; }
    void KeepThumbWithinRim();
};
