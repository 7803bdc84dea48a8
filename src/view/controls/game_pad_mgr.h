#pragma once
#include <optional>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "view/controls/joystick.h"

class EventArg;

// The virtual joystick, `CoreEntry::gJoystickMgr()`: a finger that goes down on it steers the main player until it
// lifts. It works while its panel is shown and GE_JOYSTICK_STATE has switched it on.
class VRN_GamePadMgr : public engine::Component {
public:
    using JoystickMove = engine::Delegate<bool(engine::Vec3 direction)>;  // on the ground, of length 1
    using JoystickStop = engine::Delegate<void()>;
    using JoystickPosition = engine::Delegate<void(engine::Vec2 touchPos, engine::Vec2 stickPos)>;  // pixels
    void SetMoveCallbackFunc(const JoystickMove& moveFunc) { moveCallback = moveFunc; }
    void SetStopCallbackFunc(const JoystickStop& stopFunc) { stopCallback = stopFunc; }
    void SetPositionUpdateCallback(const JoystickPosition& posFunc) { positionCallback = posFunc; }

    void Load();    // its panel is shown
    void Unload();  // … and hidden
    void RestJoystick();

    bool IsShow() const { return isShow; }
    void SetIsShow(bool shown);  // a stick that is hidden under a finger is steered again once it is back
    bool IsTouch() const { return isTouching; }
    bool IsHeldBy(int finger) const { return isTouching && finger == fingerID; }

    // By anything but parts tagged "UI", which belong to the scene below them.
    static bool IsPositionOverUI(engine::Vec2 pos);
    bool IsPositinInTouchArea(engine::Vec2 pos) const { return stick.Covers(pos); }
    static bool IsMoveOverUI();  // the pointer, by a collider of the interface

    void OnWake() override;
    void OnTick() override;
    void OnDeactivate() override { LetPlayerStand(); }

    static void Describe(engine::Class<VRN_GamePadMgr>& c);

private:
    void OnJoyStickState(EventArg event);
    std::optional<engine::Vec2> FindFinger();
    void Begin(engine::Vec2 finger);
    void Steer();
    void LetGo();  // the finger has gone
    void End();
    void LetPlayerStand();
    void Draw();

    JoystickPosition positionCallback;
    JoystickMove moveCallback;
    JoystickStop stopCallback;
    Joystick stick;
    bool isInit = false;
    bool isShow = false;
    int fingerID = -1;
    bool isTouching = false;
    bool playerRuns = false;  // because of the stick
    Listeners events_;
};
