#pragma once
#include "features/fields.h"

struct MsgData_sOtherHumanItemEquipVO;

// One item: the player's, or one that the scripts show.
struct ItemInfo : engine::Shared {
    // UID: the item itself; ID: its configuration; Bag: BagType, Pos: the slot in it.
    FIELDS((UID, i64), (ID, i32), (Count, i32), (Bag, i32), (Pos, i32), (UseCount, i32), (TodayUse, i32),
           (CanUseVal, i64), (Flag, i64))
    i32 TimeLimt = 0;      // seconds that it had left when the server told; 0: it stays
    i64 relativeTime = 0;  // … and when that was, in server time

    static std::shared_ptr<ItemInfo> GetItemInfoClass(int bag);

    void Init(int id, int bag, int pos);
    template <class Record>  // the server's records of an item
    void Init(const Record& record);
    void Init(const MsgData_sOtherHumanItemEquipVO& worn, int pos);

    bool IsLock() const { return Flag & 1; }
    bool IsTradeLock() const { return Flag & 2; }
    void SetTimeLimit(int seconds);  // from now on
    int GetTimeLimit();              // what is left of it

    void Pack(NetWriteBuffer& out) const;
    void Uppack(NetReadBuffer& in);
};
