#include "navigation/auto_fight_mgr.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"

void AutoFightAIMgr::SetAutoFight(bool fights) {
    if (fights == mAutoFight) return;
    mAutoFight = fights;
    if (fights) NOT_BUILT();
    Fire(GE_AUTO_FIGHT, fights ? 1 : 0);
}
