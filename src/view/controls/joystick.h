#pragma once
#include "engine/objects/single.h"
#include "engine/services/device.h"
#include "engine/services/math.h"

// Converts between the screen's pixels and the canvas that the interface is designed for. Scripts may change the
// resolution at any time, so nothing is cached.
struct ScreenInstance : engine::Single<ScreenInstance> {
    float DefaultWidth() const { return 1136; }
    float DefaultHeight() const { return 640; }
    float DefaultRate() const { return 1.775f; }
    float ScreenWidth() const { return float(engine::Device().screenWidth); }
    float ScreenHeight() const { return float(engine::Device().screenHeight); }
    float ScreenRate() const { return ScreenWidth() / ScreenHeight(); }
    // The canvas has the screen's aspect ratio. It is at least as wide and as high as the design.
    float RealWidth() const { return IsWide() ? ScreenRate() * DefaultHeight() : DefaultWidth(); }
    float RealHeight() const { return IsWide() ? DefaultHeight() : DefaultWidth() / ScreenRate(); }
    float RealDivSreenWidth() const { return RealWidth() / ScreenWidth(); }  // canvas units per pixel
    float RealDivSreenHeight() const { return RealHeight() / ScreenHeight(); }
    float SreenDivRealWidth() const { return 1 / RealDivSreenWidth(); }  // pixels per canvas unit
    float ScreenDivRealHeight() const { return 1 / RealDivSreenHeight(); }

private:
    bool IsWide() const { return ScreenRate() > DefaultRate(); }
};

// A stick that appears under a finger. The thumb follows the finger. When the thumb reaches the rim, it pulls the
// base along. All positions are in pixels from the lower left.
struct Joystick {
    using Vec2 = engine::Vec2;

    int screenWidth = 0, screenHeight = 0;
    int posXMax = 0, posYMax = 0;  // a press counts only in the lower left of the screen, up to here
    Vec2 initPos{0};               // where the idle stick is
    float thumbMaxOffDistance = 0;
    float thumbSize = 0;
    static constexpr float thumbMaxMoveSpeed = 1200;  // pixels per second

    Vec2 stickCenterPos{0}, thumbLastPos{0}, thumbPos{0};

    void FitScreen();  // adapts to the screen's size, and returns the stick to its idle place
    bool Covers(Vec2 point) const { return point.x <= float(posXMax) && point.y <= float(posYMax); }
    void Press(Vec2 finger);
    void Drag(Vec2 finger, float seconds);
    void Release() { stickCenterPos = thumbPos = thumbLastPos = initPos; }
    Vec2 Direction() const;  // of length 1, or zero while the thumb is in the centre

private:
    float Margin() const { return thumbMaxOffDistance + thumbSize; }
    void KeepThumbWithinRim();
};
