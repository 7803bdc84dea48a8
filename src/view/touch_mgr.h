#pragma once
#include "engine/object.h"

// Taps on the scene.
class VRN_TouchMgr : public engine::Component {};
