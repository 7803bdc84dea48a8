#pragma once
#include "engine/objects/single.h"

// The pills that raised the local player's attributes.
class PerfusionMgr : public engine::Single<PerfusionMgr> {
public:
};
