#pragma once
#include "engine/single.h"

// The bounty quests.
class TongJiMgr : public engine::Single<TongJiMgr> {
public:
};
