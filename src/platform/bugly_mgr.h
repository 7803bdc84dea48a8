#pragma once
#include "engine/object.h"

// Crash reports.
class VRN_BuglyMgr : public engine::Component {};
