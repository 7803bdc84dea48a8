#pragma once
#include "engine/objects/single.h"

// The bounty quests.
class TongJiMgr : public engine::Single<TongJiMgr> {
public:
};
