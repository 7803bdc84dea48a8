/*
 * Fills the record of one piece of equipment from several kinds of server message and turns it
 * into bytes and back for item texts. Each message covers only some of the fields, and the update
 * functions leave the rest alone. The two attribute lists are searched by different keys, uid in
 * one and id in the other. Updating changes a matching entry in place or appends a new one, while
 * adding always appends.
 */
#include "features/items/equip_att_info.h"

#include "features/model.h"
#include "messages/codec.h"
#include "messages/equipment.h"
#include "messages/other_players.h"

namespace {

template <class T, class Record>
void Append(std::vector<std::shared_ptr<T>>& list, const Record& record) {
    CopySame(record, *list.emplace_back(std::make_shared<T>()));
}

template <class T>
void PackList(NetWriteBuffer& out, const std::vector<std::shared_ptr<T>>& list) {
    // Stands in for null entries, so that the number of records written matches the count before
    // them.
    const T none;
    out.WriteInt32(static_cast<i32>(list.size()));
    for (const auto& entry : list) T::fields(entry ? std::as_const(*entry) : none, FieldWriter(out));
}

// Any player may have sent this text. Reads entry by entry, so that a wrong count fails at the end of the data
// instead of reserving memory.
template <class T>
void UnpackList(NetReadBuffer& in, std::vector<std::shared_ptr<T>>& list) {
    list.clear();
    // A zero or negative count leaves the list empty.
    for (i32 count = in.ReadInt32(); count > 0; --count) {
        const auto entry = std::make_shared<T>();
        T::fields(*entry, FieldReader(in));
        list.push_back(entry);
    }
}

}  // namespace

// ---- attributes

std::shared_ptr<EquipSuperVO> EquipAttInfo::GetEquipSuperVO(i64 attribute) const {
    return FindBy(Superitems, &EquipSuperVO::uid, attribute);
}

void EquipAttInfo::AddEquipSuperVO(const MsgData_sSuperVO* attribute) {
    if (attribute) Append(Superitems, *attribute);
}

void EquipAttInfo::UpdateEquipSuperVO(const MsgData_sSuperVO* attribute) {
    if (!attribute) return;
    if (const auto known = GetEquipSuperVO(attribute->uid))
        CopySame(*attribute, *known);
    else
        Append(Superitems, *attribute);
}

std::shared_ptr<EquipNewSuperVO> EquipAttInfo::GetEquipNewSuperVO(int id) const {
    return FindBy(NewSuperitems, &EquipNewSuperVO::id, id);
}

bool EquipAttInfo::HasEquipNewSuperVO() const {
    return std::ranges::any_of(NewSuperitems, [](const auto& entry) { return entry && entry->id != 0; });
}

// With the (id, wash) pairs (0, 0), (7, 0) and (9, 12) this gives 1, while HasEquipNewSuperVO is
// already true because of id 7.
int EquipAttInfo::GetNewSuperNum() const {
    return int(std::ranges::count_if(
        NewSuperitems, [](const auto& entry) { return entry && entry->id != 0 && entry->wash > 0; }));
}

void EquipAttInfo::AddEquipNewSuperVO(const MsgData_sNewSuperVO* attribute) {
    if (attribute) Append(NewSuperitems, *attribute);
}

void EquipAttInfo::UpdateEquipNewSuperVO(const MsgData_sNewSuperVO& attribute) {
    // Only `wash` can differ, since the entry was found by its id.
    if (const auto known = GetEquipNewSuperVO(attribute.id))
        known->wash = attribute.wash;
    else
        Append(NewSuperitems, attribute);
}

// ---- server records

void EquipAttInfo::Add(const MsgData_sEquipAdd& equip) {
    CopySame(equip, *this);
    // Declared outside the FIELDS list, so it is assigned separately.
    grades = equip.grades;
    for (const auto& attribute : equip.Superitems) AddEquipSuperVO(attribute.get());
    for (const auto& attribute : equip.NewSuperitems) AddEquipNewSuperVO(attribute.get());
}

void EquipAttInfo::UpdateEquipItemInfo(const MsgData_sItemEquipVO* equip) {
    if (equip) CopySame(*equip, *this);
}

void EquipAttInfo::UpdateExtra(const MsgData_sEquipExtraVO* extra) {
    if (!extra) return;
    uid = extra->uid;
    attrAddLvl = extra->level;
}

void EquipAttInfo::UpdateOtherHumanEquipVO(const MsgData_sOtherHumanItemEquipVO* equip) {
    // The names differ between the two records, for example Bind and groupId2Bind, so each field
    // is assigned by hand. The uid is not touched.
    if (!equip) return;
    strenLvl = equip->StrenLevel;
    strenVal = equip->StrenVal;
    groupId = equip->GroupId;
    groupId2 = equip->GroupId2;
    groupId2Bind = equip->Bind;
    group2Level = equip->GroupLevel;
    godLevel = equip->GodLevel;
    blessLevel = equip->BlessLevel;
}

// ---- item texts for the chat

void EquipAttInfo::Pack(NetWriteBuffer& out) const {
    // Uppack has to read in exactly this order: fields, Superitems, NewSuperitems. `grades` is not
    // among the fields and does not travel.
    fields(*this, FieldWriter(out));
    PackList(out, Superitems);
    PackList(out, NewSuperitems);
}

void EquipAttInfo::Uppack(NetReadBuffer& in) {
    fields(*this, FieldReader(in));
    UnpackList(in, Superitems);
    UnpackList(in, NewSuperitems);
}
