#pragma once
#include "engine/objects/object.h"

// Taps on the scene.
class VRN_TouchMgr : public engine::Component {};
