#pragma once
#include <map>

#include "core/role_model.h"
#include "engine/objects/single.h"

struct MsgData_sUseAttrDan;

// Counts the pills that the local player has taken to raise attributes.
class PerfusionMgr : public engine::Single<PerfusionMgr, RoleModel> {
public:
    std::map<int, int> typeValues;  // number of pills, by AttrDanEnumType

    void Init();
    int GetEnumTypeValue(int enumType) const;

    static void Describe(engine::Class<PerfusionMgr>& c);

private:
    void OnUseAttrDan(const std::shared_ptr<MsgData_sUseAttrDan>& answer);
};
