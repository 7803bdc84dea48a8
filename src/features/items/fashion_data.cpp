/*
 * Keeps the player's fashions by ID and tells the rest of the game about changes through events.
 * Server lists are merged into the map, the getters read from it, and a logout resets the model.
 */
#include "features/items/fashion_data.h"

#include "core/core_entry.h"
#include "core/game_event.h"
#include "messages/appearance.h"
#include "net/manager.h"

void FashionData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &FashionData::Forget);
    CoreEntry::netMgr()->bind(this, &FashionData::OnFashionInfo, &FashionData::OnFashionDress);
}

std::vector<int> FashionData::GetAllFashion() const {
    std::vector<int> ids;
    for (const auto& [id, fashion] : mFashions) ids.push_back(id);
    return ids;
}

std::shared_ptr<MsgData_sFashionVO> FashionData::GetFashionInfo(int id) const {
    const auto fashion = mFashions.find(id);
    return fashion == mFashions.end() ? nullptr : fashion->second;
}

std::vector<std::shared_ptr<MsgData_sFashionVO>> FashionData::GetTimeLimitFashion() const {
    std::vector<std::shared_ptr<MsgData_sFashionVO>> fashions;
    for (const auto& [id, fashion] : mFashions)
        if (fashion->Time > 0) fashions.push_back(fashion);
    return fashions;
}

void FashionData::OnFashionInfo(const MsgData_sFashionsInfo& info) {
    for (const auto& fashion : info.Fashions) {
        // The map isn't cleared first: fashions that the message leaves out stay, and time 0
        // removes one.
        if (fashion->Time == 0)
            mFashions.erase(fashion->ID);
        else
            mFashions[fashion->ID] = fashion;
    }
    Fire(GE_FASHION_INFO, EventParameter::Get());
}

// Passes on failures too, and leaves `mFashions` unchanged. Listeners must check the result in
// `intParameter`.
void FashionData::OnFashionDress(const MsgData_sDressFashion& answer) {
    Fire(GE_FASHION_DRESS, [&](EventParameter& p) {
        p.intParameter = answer.Result;
        p.intParameter1 = answer.ID;
        p.intParameter2 = answer.OP;
    });
}
