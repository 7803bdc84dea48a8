/*
 * Declares the level dungeons' model, whose `ResisterMsg` merely invokes `NOT_BUILT`.
 */
#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The level dungeons.
class LevelFuBenDataMgr : public engine::Object {
public:
    void ResisterMsg() { NOT_BUILT(); }
};
