/*
 * Keeps the personal bosses that the server lists and counts the drops of the current fight. A
 * list message fills mStage with new records, and GetStagevo reads them. An enter answer with
 * result 0 sets EnterId, which opens the counting in OnDropItem; quitting or clearing the user
 * data sets it back to 0. DropItem outlives the quit, so DropItemToString can still tell the
 * result until the next enter answer.
 */
#include "activities/dungeons/boss_fuben_data_mgr.h"

#include "core/game_event.h"
#include "core/log_mgr.h"
#include "features/model.h"
#include "messages/dungeons.h"

BossFuBenDataMgr::BossFuBenDataMgr() {
    events_.On(GE_PersonalBossList, this, &BossFuBenDataMgr::OnPersonalBossList);
    events_.On(GE_BackEnterResultPersonalBoss, this, &BossFuBenDataMgr::OnBackEnterResultPersonalBoss);
    events_.On(GE_BackQuitPersonalBoss, this, &BossFuBenDataMgr::OnBackQuitPersonalBoss);
}

void BossFuBenDataMgr::ResisterMsg() {
    leftovers_.Watch(mStage);
    events_.On(GE_CLEANUP_USER_DATA, this, &BossFuBenDataMgr::OnBackQuitPersonalBoss);
}

// An unknown id gets a fresh record that isn't stored in mStage, so asking for a boss doesn't make
// it known.
std::shared_ptr<PersonalBossVO> BossFuBenDataMgr::GetStagevo(int id) const {
    if (const auto found = mStage.find(id); found != mStage.end()) return found->second;
    auto unknown = std::make_shared<PersonalBossVO>();
    unknown->id = id;
    unknown->leftNum = -1;
    return unknown;
}

void BossFuBenDataMgr::UpdateStagevo(const MsgData_sPersonalBossVO& item) {
    // Needs a new object rather than the old one: `date` is set at construction, and GetRemainTime
    // counts down from it.
    auto boss = std::make_shared<PersonalBossVO>();
    CopySame(item, *boss);
    mStage[item.id] = std::move(boss);
}

void BossFuBenDataMgr::OnPersonalBossList(const MsgData_sPersonalBossList& list) {
    leftovers_.Drop(mStage);
    for (const auto& item : list.items)
        if (item) UpdateStagevo(*item);
    Fire(GE_CC_PersonalBossList, EventParameter::Get());
}

void BossFuBenDataMgr::OnBackEnterResultPersonalBoss(const MsgData_sBackEnterResultPersonalBoss& answer) {
    if (answer.result == 0) EnterId = answer.id;
    DropItem.clear();
}

void BossFuBenDataMgr::OnDropItem(EventArg event) {
    if (EnterId == 0) return;
    const int item = event->intParameter, count = event->intParameter1;
    // One entry per item: drops of 2 and then 3 of item 1001 leave a single entry with a count of
    // 5.
    auto drop = FindBy(DropItem, &BossDropItem::ItemID, item);
    if (!drop) {
        drop = DropItem.emplace_back(std::make_shared<BossDropItem>());
        drop->ItemID = item;
    }
    AddTo(drop->Count, count);
}

std::string BossFuBenDataMgr::DropItemToString() const {
    std::string text;
    for (const auto& drop : DropItem)
        if (drop) text += engine::Format("{0}{1},{2}", text.empty() ? "" : "#", drop->ItemID, drop->Count);
    LogMgr::Log("{0}", text);
    return text;
}
