/*
 * Fills one slot's training values from server records and moves them through a byte buffer.
 * `CopySame` matches fields by name, so values that a record doesn't have stay as they were.
 */
#include "features/items/equip_pos_info.h"

#include "features/model.h"
#include "messages/codec.h"
#include "messages/equipment.h"

void EquipPosInfo::UpdateEquipInfo(const MsgData_sEquipData& place) { CopySame(place, *this); }
void EquipPosInfo::UpdateEquipInfo(const MsgData_sEquipPosLevelUp& place) { CopySame(place, *this); }
void EquipPosInfo::UpdateEquipInfo(const MsgData_sOtherEquipPosItem& place) {
    CopySame(place, *this);
    // `bless` isn't in FIELDS, so `CopySame` can't reach it.
    bless = place.bless;
}

void EquipPosInfo::Pack(NetWriteBuffer& out) const {
    fields(*this, FieldWriter(out));
    // `Uppack` must read in this same order.
    for (const std::string& name : lordName) out.WriteString(name, 0);
    out.WriteInt32(bless);
}

void EquipPosInfo::Uppack(NetReadBuffer& in) {
    fields(*this, FieldReader(in));
    for (std::string& name : lordName) name = in.ReadString(0);
    bless = in.ReadInt32();
}
