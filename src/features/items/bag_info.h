#pragma once
#include <map>
#include <memory>
#include <vector>

#include "features/items/item_info.h"

struct MsgData_sItemAdd;
struct MsgData_sItemUpdate;
struct MsgData_sQueryItemResult;

using ItemPtr = std::shared_ptr<ItemInfo>;

// One bag: its open slots and the items in them. The next locked slot opens by itself after a time.
struct BagInfo : engine::Shared {
    i64 ID = 0;  // the role whose bag this is
    int BagType = 0;
    int Size = 0;                      // open slots
    std::map<int, ItemPtr> ItemInfos;  // by slot

    void Init(const MsgData_sQueryItemResult& list);
    void Clear() { *this = {}; }
    // Seconds until the next locked slot opens.
    int OpenLastTime() const;
    void SetOpenLastTime(int seconds);

    bool AddItem(const MsgData_sItemAdd& record);  // false, and logs an error, when the slot is taken
    bool AddItem(const ItemPtr& item);
    void UpdateItem(const MsgData_sItemUpdate& record);  // removes the item when none of it is left
    void DeleteItem(int pos) { ItemInfos.erase(pos); }

    ItemPtr GetItemInfo(int pos) const;
    int GetItemID(int pos) const;  // 0 for an empty slot
    int GetItemNumber(int id) const;
    ItemPtr GetItemInfoById(int id) const;  // from the last slot that has such an item
    std::vector<ItemPtr> GetItemListByID(int id) const;
    ItemPtr GetItemByType(int main, int sub) const;  // from the first slot that has such an item
    int GetEmptyNumber() const;
    bool IsHaveEmptyGrid() const { return GetEmptyNumber() > 0; }
    bool IsCanPut(int id, int num) const;

private:
    int openSeconds_ = 0;
    double openRecorded_ = 0;  // when `openSeconds_` was set, in real time
};
