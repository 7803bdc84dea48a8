#pragma once
#include "engine/object.h"

// Prepares each scene that has loaded, `CoreEntry::gSceneMgr()`.
class VRN_SceneMgr : public engine::Component {};
