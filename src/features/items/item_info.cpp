/*
 * Fills item records from server messages or plain numbers, tracks their remaining time, and packs
 * them for transfer. The time limit is stored with the moment it was set, and the time left is
 * computed on request.
 */
#include "features/items/item_info.h"

#include "core/ui_util.h"
#include "features/items/numbers.h"
#include "features/model.h"
#include "messages/codec.h"
#include "messages/items.h"
#include "messages/other_players.h"

std::shared_ptr<ItemInfo> ItemInfo::GetItemInfoClass(int) { return std::make_shared<ItemInfo>(); }

void ItemInfo::Init(int id, int bag, int pos) {
    UID = 0;
    ID = id;
    Count = 1;
    Bag = bag;
    Pos = pos;
}

template <class Record>
void ItemInfo::Init(const Record& record) {
    CopySame(record, *this);
    // `TimeLimt` isn't in FIELDS, so `CopySame` skips it. The call also stores the start time.
    SetTimeLimit(record.TimeLimt);
}
// The template's body is in this source file, so a further record type needs its own line here.
template void ItemInfo::Init(const MsgData_sItemInfo&);
template void ItemInfo::Init(const MsgData_sItemAdd&);
template void ItemInfo::Init(const MsgData_sItemUpdate&);

void ItemInfo::Init(const MsgData_sOtherHumanItemEquipVO& worn, int pos) {
    ID = worn.TID;
    Count = 1;
    Bag = BagType::ITEM_BAG_TYPE_EQUIP;
    Pos = pos;
}

void ItemInfo::SetTimeLimit(int seconds) {
    TimeLimt = seconds;
    relativeTime = UiUtil::GetNowTimeStamp();
}

int ItemInfo::GetTimeLimit() {
    if (TimeLimt <= 0) return TimeLimt = 0;
    // A limit of 100 gives 70 after 30 seconds, and 0 after 120.
    return static_cast<int>(std::max<i64>(TimeLimt - (UiUtil::GetNowTimeStamp() - relativeTime), 0));
}

void ItemInfo::Pack(NetWriteBuffer& out) const { fields(*this, FieldWriter(out)); }
void ItemInfo::Uppack(NetReadBuffer& in) { fields(*this, FieldReader(in)); }
