#pragma once
#include "engine/objects/object.h"

// Crash reports.
class VRN_BuglyMgr : public engine::Component {};
