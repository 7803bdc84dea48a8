#pragma once
#include "engine/log.h"
#include "engine/object.h"

// Fights for the local player, `CoreEntry::gAutoAIMgr()`.
class AutoFightAIMgr : public engine::Component {
public:
    bool AutoFight() const { return mAutoFight; }
    void SetAutoFight(bool fights);  // a change fires GE_AUTO_FIGHT
    void ReloadConfig() { NOT_BUILT(); }

private:
    bool mAutoFight = false;
};
