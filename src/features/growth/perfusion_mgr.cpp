/*
 * Stores the number of pills for each type from the server's successful answers, then announces
 * the answer, so listeners already read the new count.
 */
#include "features/growth/perfusion_mgr.h"

#include "core/core_entry.h"
#include "core/game_event.h"
#include "messages/growth.h"

void PerfusionMgr::Init() { events_.On(GE_SC_USE_ATTR_DAN, this, &PerfusionMgr::OnUseAttrDan); }

int PerfusionMgr::GetEnumTypeValue(int enumType) const {
    const auto value = typeValues.find(enumType);
    return value == typeValues.end() ? 0 : value->second;
}

void PerfusionMgr::OnUseAttrDan(const std::shared_ptr<MsgData_sUseAttrDan>& answer) {
    if (answer->Result != 0) return;
    // PillNumber is stored as the total and not added to the old count.
    typeValues[answer->Type] = answer->PillNumber;
    Fire(GE_CC_USE_ATTR_DAN, [&](EventParameter& p) {
        p.msgParameter = answer;
        p.objParameter = answer;
    });
}
