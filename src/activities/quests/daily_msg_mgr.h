#pragma once
#include "engine/objects/single.h"

// The daily activities.
class DailyMsgMgr : public engine::Single<DailyMsgMgr> {
public:
};
