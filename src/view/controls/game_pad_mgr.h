#pragma once
#include <optional>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "view/controls/joystick.h"

class EventArg;

// The virtual joystick, `CoreEntry::gJoystickMgr()`. A finger that presses its area steers the local player until
// the finger lifts. The arrow keys and W, A, S and D push the idle stick like a finger. The joystick works while
// its panel is shown and GE_JOYSTICK_STATE has switched it on.
class VRN_GamePadMgr : public engine::Component {
public:
    // The direction is horizontal. Its length is 1, or 0 while the game is paused.
    using JoystickMove = engine::Delegate<bool(engine::Vec3 direction)>;
    using JoystickStop = engine::Delegate<void()>;
    using JoystickPosition = engine::Delegate<void(engine::Vec2 touchPos, engine::Vec2 stickPos)>;  // in pixels
    void SetMoveCallbackFunc(const JoystickMove& moveFunc) { moveCallback = moveFunc; }
    void SetStopCallbackFunc(const JoystickStop& stopFunc) { stopCallback = stopFunc; }
    void SetPositionUpdateCallback(const JoystickPosition& posFunc) { positionCallback = posFunc; }

    void Load();    // called when the joystick's panel is shown
    void Unload();  // called when the panel is hidden
    void RestJoystick();

    bool IsShow() const { return isShow; }
    // Hiding the stick stops the player. A finger that stays down steers again when the stick is shown.
    void SetIsShow(bool shown);
    bool IsTouch() const { return isTouching; }
    bool IsHeldBy(int finger) const { return finger == fingerID; }  // also in the frame in which it lifts

    // True when an element of the interface covers the position. Elements tagged "UI" don't count.
    static bool IsPositionOverUI(engine::Vec2 pos);
    bool IsPositinInTouchArea(engine::Vec2 pos) const { return stick.Covers(pos); }
    static bool IsMoveOverUI();  // true when the pointer is over a collider of the layer "UI"

    void OnWake() override;
    void OnTick() override;
    void OnDeactivate() override { LetPlayerStand(); }

    static void Describe(engine::Class<VRN_GamePadMgr>& c);

private:
    void OnJoyStickState(EventArg event);
    std::optional<engine::Vec2> FindFinger();
    std::optional<engine::Vec2> PushByKeys() const;
    void Begin(engine::Vec2 finger);
    void Steer();
    void LetGo();  // the finger has lifted
    void End();
    void LetPlayerStand();
    void Draw();

    JoystickPosition positionCallback;
    JoystickMove moveCallback;
    JoystickStop stopCallback;
    Joystick stick;
    bool isInit = false;
    bool isShow = false;
    static constexpr int kKeys = -2;  // instead of a finger, the keys hold the stick
    int fingerID = -1;
    bool isTouching = false;
    bool playerRuns = false;  // true while the stick makes the player run
    Listeners events_;
};
