#pragma once
#include "engine/object.h"

// The virtual joystick, `CoreEntry::gJoystickMgr()`.
class VRN_GamePadMgr : public engine::Component {};
