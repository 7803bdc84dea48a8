#pragma once
#include <memory>

#include "engine/objects/single.h"
#include "engine/services/log.h"

struct MsgData_sSceneObjectEnterMonster;

// The way into dungeons and out of them.
class FubenMsgMgr : public engine::Single<FubenMsgMgr> {
public:
    static inline bool bLoadFirstUI = false;  // open the dungeon's first panel on the next occasion
    // A monster of a dungeon that the client lets appear by itself.
    static void AddMonster(std::shared_ptr<MsgData_sSceneObjectEnterMonster> /*monster*/) { NOT_BUILT(); }
};
