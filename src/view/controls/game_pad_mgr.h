#pragma once
#include "engine/objects/object.h"

// The virtual joystick, `CoreEntry::gJoystickMgr()`.
class VRN_GamePadMgr : public engine::Component {
public:
    using JoystickMove = engine::Delegate<bool(engine::Vec3 direction)>;  // in the world
    using JoystickStop = engine::Delegate<void()>;
    void SetMoveCallbackFunc(const JoystickMove& callback) { move_ = callback; }
    void SetStopCallbackFunc(const JoystickStop& callback) { stop_ = callback; }

    void Move(engine::Vec3 direction) {
        if (move_.Alive()) move_(direction);
    }
    void StopMoving() {
        if (stop_.Alive()) stop_();
    }

private:
    JoystickMove move_;
    JoystickStop stop_;
};
