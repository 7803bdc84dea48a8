#pragma once
#include "engine/single.h"

// The daily activities.
class DailyMsgMgr : public engine::Single<DailyMsgMgr> {
public:
};
