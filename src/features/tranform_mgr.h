#pragma once
#include "engine/object.h"

// The local player's morphs, `CoreEntry::gMorphMgr()`.
class TranformMgr : public engine::Component {};
