#pragma once
#include "engine/log.h"
#include "engine/object.h"

struct MsgData;

// The local player's morphs, `CoreEntry::gMorphMgr()`.
class TranformMgr : public engine::Component {
public:
    void OnChangeBegin(const std::shared_ptr<MsgData>&) { NOT_BUILT(); }
    void OnChangeEnd(const std::shared_ptr<MsgData>&) { NOT_BUILT(); }
    void PreLoad() { NOT_BUILT(); }  // fills the pools with the morphs' models
};
