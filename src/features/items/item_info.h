#pragma once
#include "features/fields.h"

struct MsgData_sOtherHumanItemEquipVO;

// One item: owned by the player, or created by a script for display.
struct ItemInfo : engine::Shared {
    // UID: the item itself; ID: its configuration; Bag: BagType, Pos: the slot in it.
    FIELDS((UID, i64), (ID, i32), (Count, i32), (Bag, i32), (Pos, i32), (UseCount, i32), (TodayUse, i32),
           (CanUseVal, i64), (Flag, i64))
    i32 TimeLimt = 0;      // seconds left at `relativeTime`; 0: no time limit
    i64 relativeTime = 0;  // when `TimeLimt` was set, in server time

    static std::shared_ptr<ItemInfo> GetItemInfoClass(int bag);

    void Init(int id, int bag, int pos);
    template <class Record>  // Record: a server record that describes an item
    void Init(const Record& record);
    void Init(const MsgData_sOtherHumanItemEquipVO& worn, int pos);

    bool IsLock() const { return Flag & 1; }
    bool IsTradeLock() const { return Flag & 2; }
    void SetTimeLimit(int seconds);  // starts now
    int GetTimeLimit();              // seconds left; 0 also without a limit

    void Pack(NetWriteBuffer& out) const;
    void Uppack(NetReadBuffer& in);
};
