#pragma once
#include <map>

#include "features/leftovers.h"

struct MsgData_sEquipGemUpLevel;
struct MsgData_sGemOpenInfo;
struct MsgData_sReqEquipGemInset;
struct MsgData_sReqGemSlotOpen;

// The places for gems in the local player's equipment. What lies in them the scripts know.
class StoneData : public engine::Object {
public:
    int CurTabIndex = 0;  // kept for the scripts

    void RegisterNetMsg();
    bool IsOpen(int pos) const;

    static void Describe(engine::Class<StoneData>& c);

private:
    void OnStoneSlotInfo(const MsgData_sGemOpenInfo& info);
    void OnStoneSlotOpen(const MsgData_sReqGemSlotOpen& answer);
    void OnStoneInset(const MsgData_sReqEquipGemInset& inset);
    void OnStoneLvUp(const MsgData_sEquipGemUpLevel& answer);

    std::map<int, int> mStoneInfo;  // 1: open
    Leftovers leftovers_;
};
