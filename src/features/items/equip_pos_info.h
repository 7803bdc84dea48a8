#pragma once
#include <string>

#include "features/fields.h"

struct MsgData_sEquipData;
struct MsgData_sEquipPosLevelUp;
struct MsgData_sOtherEquipPosItem;

// The training of one equipment slot. It doesn't depend on the item in the slot.
struct EquipPosInfo : engine::Shared {
    FIELDS((level, i32), (exp, i32), (starLevel, i32), (vip1, i32), (vip2, i32), (vip3, i32), (madness, i32),
           (red, i32), (group, i32), (lordLv, std::array<i32, 2>))
    std::array<std::string, 2> lordName;
    i32 bless = 0;

    void UpdateEquipInfo(const MsgData_sEquipData& place);
    void UpdateEquipInfo(const MsgData_sEquipPosLevelUp& place);
    void UpdateEquipInfo(const MsgData_sOtherEquipPosItem& place);
    void Pack(NetWriteBuffer& out) const;
    void Uppack(NetReadBuffer& in);
};
