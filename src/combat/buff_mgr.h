#pragma once
#include "engine/object.h"

// Keeps the buffs of all actors.
class BuffMgr : public engine::Component {};
