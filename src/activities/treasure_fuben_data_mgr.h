/*
 * Gives the treasure dungeons an engine object that stores no data.
 */
#pragma once
#include "engine/log.h"
#include "engine/ref.h"

// The treasure dungeons.
class TreasureFuBenDataMgr : public engine::Object {
public:
    void ResisterMsg() { NOT_BUILT(); }
};
