#pragma once
#include <map>

#include "features/leftovers.h"

struct MsgData_sEquipGemUpLevel;
struct MsgData_sGemOpenInfo;
struct MsgData_sReqEquipGemInset;
struct MsgData_sReqGemSlotOpen;

// The gem slots of the local player's equipment. The scripts keep the gems that are in them.
class StoneData : public RoleModel {
public:
    int CurTabIndex = 0;  // only used by scripts

    void RegisterNetMsg();
    bool IsOpen(int pos) const;

    static void Describe(engine::Class<StoneData>& c);

private:
    void OnStoneSlotInfo(const MsgData_sGemOpenInfo& info);
    void OnStoneSlotOpen(const MsgData_sReqGemSlotOpen& answer);
    void OnStoneInset(const MsgData_sReqEquipGemInset& inset);
    void OnStoneLvUp(const MsgData_sEquipGemUpLevel& answer);

    std::map<int, int> mStoneInfo;  // by slot; 1: open
    Leftovers leftovers_;
};
