#pragma once
#include "engine/single.h"

// The way into dungeons and out of them.
class FubenMsgMgr : public engine::Single<FubenMsgMgr> {
public:
    static inline bool bLoadFirstUI = false;  // open the dungeon's first panel on the next occasion
};
