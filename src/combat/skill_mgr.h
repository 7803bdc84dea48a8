#pragma once
#include "engine/object.h"

// Starts the skills that the player and the server cast.
class VRN_SkillMgr : public engine::Component {};
