#pragma once
#include "engine/object.h"

// Fights for the local player, `CoreEntry::gAutoAIMgr()`.
class AutoFightAIMgr : public engine::Component {
public:
    bool AutoFight() const { return mAutoFight; }
    void SetAutoFight(bool fights);  // a change fires GE_AUTO_FIGHT

private:
    bool mAutoFight = false;
};
