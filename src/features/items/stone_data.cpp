/*
 * Tracks which gem slots are open and turns the server's gem messages into events. The full slot
 * list and single openings update the map; insets and level-ups only fire events, because the gems
 * themselves aren't kept here.
 */
#include "features/items/stone_data.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "messages/equipment.h"
#include "net/manager.h"

void StoneData::RegisterNetMsg() {
    CoreEntry::netMgr()->bind(this, &StoneData::OnStoneSlotInfo, &StoneData::OnStoneSlotOpen,
                              &StoneData::OnStoneInset, &StoneData::OnStoneLvUp);
    leftovers_.Watch(mStoneInfo);
}

bool StoneData::IsOpen(int pos) const {
    const auto slot = mStoneInfo.find(pos);
    // An unknown slot counts as closed, and `find` doesn't add it to the map.
    return slot != mStoneInfo.end() && slot->second == 1;
}

void StoneData::OnStoneSlotInfo(const MsgData_sGemOpenInfo& info) {
    // Clears the map only for the first list after a logout. Later lists overwrite single slots.
    leftovers_.Drop(mStoneInfo);
    for (const auto& slot : info.Data) mStoneInfo[slot->Pos] = slot->IsOpen;
    Fire(GE_STONE_SLOTINFO);
}

void StoneData::OnStoneSlotOpen(const MsgData_sReqGemSlotOpen& answer) {
    // Only a success opens the slot, but the event also reports failures.
    if (answer.Result == 0) mStoneInfo[answer.Pos] = 1;
    Fire(GE_STONE_OPENSLOT, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.Pos;
    });
}

void StoneData::OnStoneInset(const MsgData_sReqEquipGemInset&) { Fire(GE_STONE_INSET); }

void StoneData::OnStoneLvUp(const MsgData_sEquipGemUpLevel& answer) {
    Fire(GE_STONE_LEVELUP, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.ID;
        p.intParameter2 = answer.Level;
    });
}
