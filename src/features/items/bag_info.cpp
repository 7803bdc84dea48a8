/*
 * Keeps one bag as a map from slot to item, sorted by slot. Init rebuilds the bag from a complete
 * server list, and AddItem, UpdateItem and DeleteItem then apply changes to single slots. Counts,
 * searches by id and the space check share GetItemListByID, so they see the items in slot order.
 * The time until the next slot opens is not counted down but worked out on each query.
 */
#include "features/items/bag_info.h"

#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/math.h"
#include "messages/items.h"
#include "script/config/config_data_mgr.h"

namespace {

LuaTable RowOf(int id) { return ConfigDataMgr::Instance()->BagItem().GetItemConfig(id); }

}  // namespace

void BagInfo::Init(const MsgData_sQueryItemResult& list) {
    // Clear resets the timer and the number fields too, so it has to run before they are set.
    Clear();
    ID = list.ID;
    BagType = list.Bag;
    Size = list.Size;
    SetOpenLastTime(list.OpenLastTime);
    for (const auto& record : list.ItemInfoList) {
        if (!record) continue;
        const ItemPtr item = ItemInfo::GetItemInfoClass(BagType);
        item->Init(*record);
        // An item without a config row is left out and its slot counts as empty. When two records
        // name one slot, the first stays.
        if (!RowOf(item->ID))
            LogMgr::LogError("物品配置不存在 bag:{0} pos:{1} id:{2}", item->Bag, item->Pos, item->ID);
        else if (!ItemInfos.try_emplace(item->Pos, item).second)
            LogMgr::LogError("格子已有物品 bag:{0} pos:{1}", item->Bag, item->Pos);
    }
}

int BagInfo::OpenLastTime() const {
    const i64 elapsed = engine::TruncToInt64(engine::Clock::RealTime() - openRecorded_);
    // With 60 seconds set, a query 12.7 seconds later truncates to 12 and returns 48. After the
    // minute it stays at 0.
    return static_cast<int>(std::max<i64>(openSeconds_ - elapsed, 0));
}

void BagInfo::SetOpenLastTime(int seconds) {
    openSeconds_ = seconds;
    openRecorded_ = engine::Clock::RealTime();
}

// ---- changes

bool BagInfo::AddItem(const MsgData_sItemAdd& record) {
    const ItemPtr item = ItemInfo::GetItemInfoClass(BagType);
    item->Init(record);
    return AddItem(item);
}

bool BagInfo::AddItem(const ItemPtr& item) {
    if (!item) return false;
    const auto [slot, isFree] = ItemInfos.try_emplace(item->Pos, item);
    if (!isFree)
        LogMgr::LogError("物品添加失败，该格子已有物品 bag:{0} pos:{1}", slot->second->Bag, slot->second->Pos);
    return isFree;
}

void BagInfo::UpdateItem(const MsgData_sItemUpdate& record) {
    // Inserts a null entry when the slot is empty; the block below fills it.
    ItemPtr& item = ItemInfos[record.Pos];
    if (!item) {
        LogMgr::LogWarning("该格子原本并没有物品 bag:{0} pos:{1}", record.Bag, record.Pos);
        item = ItemInfo::GetItemInfoClass(BagType);
    }
    item->Init(record);
    // Erasing ends the life of the reference `item`, so this has to stay the last step.
    if (item->ID == 0 || item->Count == 0) DeleteItem(record.Pos);
}

// ---- queries

ItemPtr BagInfo::GetItemInfo(int pos) const {
    const auto slot = ItemInfos.find(pos);
    return slot == ItemInfos.end() ? nullptr : slot->second;
}

int BagInfo::GetItemID(int pos) const {
    const ItemPtr item = GetItemInfo(pos);
    return item ? item->ID : 0;
}

int BagInfo::GetItemNumber(int id) const {
    i64 number = 0;
    for (const ItemPtr& item : GetItemListByID(id)) number += item->Count;
    return static_cast<int>(number);
}

ItemPtr BagInfo::GetItemInfoById(int id) const {
    const auto items = GetItemListByID(id);
    return items.empty() ? nullptr : items.back();
}

std::vector<ItemPtr> BagInfo::GetItemListByID(int id) const {
    std::vector<ItemPtr> items;
    for (const auto& [pos, item] : ItemInfos)
        if (item && item->ID == id) items.push_back(item);
    return items;
}

ItemPtr BagInfo::GetItemByType(int main, int sub) const {
    for (const auto& [pos, item] : ItemInfos) {
        const LuaTable row = item ? RowOf(item->ID) : LuaTable();
        if (row && row.GetOr<int>("main") == main && row.GetOr<int>("sub") == sub) return item;
    }
    return nullptr;
}

int BagInfo::GetEmptyNumber() const { return static_cast<int>(i64(Size) - i64(ItemInfos.size())); }

bool BagInfo::IsCanPut(int id, int num) const {
    constexpr int kNeverStacks = 5;
    const LuaTable row = RowOf(id);
    if (!row) return true;
    const i64 stack = row.GetOr<int>("main") == kNeverStacks ? 1 : std::max(1, row.GetOr<int>("repeats"));
    // Example: 250 items, stacks of 99 and two empty slots leave 52. Existing stacks of 60 and 80
    // take 39 and 19, so all fit.
    i64 need = num - stack * GetEmptyNumber();
    if (stack == 1) return need <= 0;
    for (const ItemPtr& item : GetItemListByID(id)) {
        if (need <= 0) break;
        need -= stack - item->Count;
    }
    return need <= 0;
}
