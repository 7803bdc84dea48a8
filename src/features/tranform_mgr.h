#pragma once
#include "engine/log.h"
#include "engine/object.h"

// The local player's morphs, `CoreEntry::gMorphMgr()`.
class TranformMgr : public engine::Component {
public:
    void PreLoad() { NOT_BUILT(); }  // fills the pools with the morphs' models
};
