#pragma once
#include <map>

#include "core/event_mgr.h"
#include "engine/objects/single.h"
#include "features/leftovers.h"

struct MsgData_sUseAttrDan;

// The pills that raised the local player's attributes.
class PerfusionMgr : public engine::Single<PerfusionMgr> {
public:
    std::map<int, int> typeValues;  // how many, by AttrDanEnumType

    void Init();
    int GetEnumTypeValue(int enumType) const;

    static void Describe(engine::Class<PerfusionMgr>& c);

private:
    void OnUseAttrDan(const std::shared_ptr<MsgData_sUseAttrDan>& answer);

    Leftovers leftovers_;
    Listeners events_;
};
