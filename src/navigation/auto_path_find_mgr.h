#pragma once
#include "engine/object.h"

// Finds ways over the map and across maps.
class AutoPathFindMgr : public engine::Component {};
