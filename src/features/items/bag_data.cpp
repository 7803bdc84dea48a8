#include "features/items/bag_data.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "engine/objects/frame.h"
#include "handlers/front.h"
#include "messages/items.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "sound/sound_mgr.h"

namespace {

constexpr int kGone = 1, kMovedAway = 2;  // the `type` of GE_BAG_ITEM_DEL
constexpr int kWearSound = 900011;
constexpr int kSlotsAdded = 1603;  // id of the text about new slots

LuaTable RowOf(int id) { return ConfigDataMgr::Instance()->BagItem().GetItemConfig(id); }

template <class Map>
double TimeOf(const Map& times, int key) {
    const auto time = times.find(key);
    return time == times.end() ? 0 : time->second;
}

bool IsKnown(int bag) {
    if (bag >= 0 && bag < BagType::ITEM_BAG_TYPE_NUM) return true;
    LogMgr::LogError("未知背包编号 id:{0}", bag);
    return false;
}

}  // namespace

BagData::BagData() {
    for (auto& bag : bags) bag = std::make_shared<BagInfo>();
}

// ---- items by uid

void BagData::Place(const ItemPtr& item) {
    ItemPtr& found = items[item->UID];
    if (found && found != item) shared.insert(item->UID);
    found = item;
}

void BagData::Remove(const ItemPtr& item) {
    const auto found = items.find(item->UID);
    if (found == items.end() || found->second != item) return;
    items.erase(found);
    if (!shared.erase(item->UID)) return;
    for (const auto& bag : bags)
        for (const auto& [pos, other] : bag->ItemInfos)
            if (other && other != item && other->UID == item->UID) Place(other);
}

// ---- queries

std::shared_ptr<BagInfo> BagData::GetBagInfo(int bag) const {
    return bag >= 0 && bag < BagType::ITEM_BAG_TYPE_NUM ? bags[bag] : nullptr;
}

ItemPtr BagData::GetItemInfo(int bag, int pos) const {
    const auto info = GetBagInfo(bag);
    return info ? info->GetItemInfo(pos) : nullptr;
}

int BagData::GetItemNumber(int bag, int id) const {
    const auto info = GetBagInfo(bag);
    return info ? info->GetItemNumber(id) : 0;
}

ItemPtr BagData::GetItemInfoById(int bag, int id) const {
    const auto info = GetBagInfo(bag);
    return info ? info->GetItemInfoById(id) : nullptr;
}

std::vector<ItemPtr> BagData::GetItemListByID(int bag, int id) const {
    const auto info = GetBagInfo(bag);
    return info ? info->GetItemListByID(id) : std::vector<ItemPtr>();
}

ItemPtr BagData::GetItemByType(int bag, int main, int sub) const {
    const auto info = GetBagInfo(bag);
    return info ? info->GetItemByType(main, sub) : nullptr;
}

bool BagData::IsCanPut(int bag, int id, int num) const {
    const auto info = GetBagInfo(bag);
    return info && info->IsCanPut(id, num);
}

ItemPtr BagData::GetItemInfoByUID(i64 uid) const {
    if (const auto item = items.find(uid); item != items.end()) return item->second;
    if (uid == 0) return nullptr;  // that of all items without a uid
    for (const auto& bag : bags)   // scripts may have filled the bags themselves, without the index
        for (const auto& [pos, item] : bag->ItemInfos)
            if (item && item->UID == uid) return item;
    return nullptr;
}

double BagData::GetCDUseTime(int id) const {
    const double own = TimeOf(useTime, id);
    const LuaTable row = RowOf(id);
    return row ? std::max(own, TimeOf(groupUseTime, row.GetOr<int>("groupcd"))) : own;
}

std::string BagData::GetEquipName(int pos) const {
    const ItemPtr worn = GetItemInfo(BagType::ITEM_BAG_TYPE_EQUIP, pos);
    return worn ? RowOf(worn->ID).GetOr<std::string>("name") : "";
}

void BagData::ShowEquipChange(int id) const {
    constexpr int kLastShown = 10;  // later slots don't change the player's look
    const LuaTable row = RowOf(id);
    if (!row || row.GetOr<int>("pos") > kLastShown) return;
    if (CPlayerObject* player = MainPlayer()) player->ShowEquipChange();
}

// ---- events

void BagData::TriggerEventBagInfo(int bag) { Fire(GE_BAG_INFO, bag); }

void BagData::TriggerEventItemAdd(int bag, int pos, int ID, int count) {
    Fire(GE_BAG_ITEM_ADD, [&](EventParameter& p) {
        p.intParameter = bag;
        p.intParameter1 = pos;
        p.intParameter2 = count;
        p.stringParameter = engine::ToText(ID);
    });
}

void BagData::TriggerEventItemDel(int type, int bag, int pos, i64 uid, int cfgId) {
    Fire(GE_BAG_ITEM_DEL, [&](EventParameter& p) {
        p.intParameter = bag;
        p.intParameter1 = pos;
        p.intParameter2 = type;
        p.objParameter = uid;
        p.longParameter = uid;
        p.longParameter2 = cfgId;
    });
}

void BagData::TriggerEventItemUpdate(int bag, int pos, int ID, int count, int oldpos, int oldCfgId, i64 oldUid) {
    Fire(GE_BAG_ITEM_UPDATE, [&](EventParameter& p) {
        p.intParameter = bag;
        p.intParameter1 = pos;
        p.intParameter2 = count;
        p.stringParameter = engine::ToText(ID);
        p.longParameter = oldUid;
        p.longParameter1 = oldpos;
        p.longParameter2 = oldCfgId;
    });
}

void BagData::TriggerEventBagSize(int bag, int osize, int nsize) {
    Fire(GE_BAG_SIZE, [&](EventParameter& p) {
        p.intParameter = bag;
        p.intParameter1 = osize;
        p.intParameter2 = nsize;
    });
}

// ---- requests

void BagData::SendQueryItemRequest(int bag) { Ask<MsgData_cQueryItem>(PlayerData::Instance()->RoleID, bag); }

void BagData::SendExpandBagRequest(int bag, int size, int mt) {
    if (const auto info = GetBagInfo(bag)) Ask<MsgData_cExpandBag>(bag, i64(size) - info->Size, mt);
}

void BagData::SendFastSellRequest(int bag, const std::vector<i32>& positions) {
    if (!positions.empty()) Ask<MsgData_cSellItemList>(bag, positions.size(), positions);
}

// ---- changes of items

void BagData::OnBagInfo(const MsgData_sQueryItemResult& list) {
    if (!IsKnown(list.Bag)) return;
    BagInfo& bag = *bags[list.Bag];
    for (const auto& [pos, item] : std::exchange(bag.ItemInfos, {}))
        if (item) Remove(item);
    bag.Init(list);
    for (const auto& [pos, item] : bag.ItemInfos) Place(item);
    TriggerEventBagInfo(list.Bag);
}

void BagData::OnItemAdd(const MsgData_sItemAdd& added) {
    if (!IsKnown(added.Bag)) return;
    if (bags[added.Bag]->AddItem(added)) Place(bags[added.Bag]->GetItemInfo(added.Pos));
    TriggerEventItemAdd(added.Bag, added.Pos, added.ID, added.Count);
    if (added.Bag == BagType::ITEM_BAG_TYPE_EQUIP) ShowEquipChange(added.ID);
}

void BagData::OnItemDel(const MsgData_sItemDel& removed) {
    if (!IsKnown(removed.Bag)) return;
    const ItemPtr item = bags[removed.Bag]->GetItemInfo(removed.Pos);
    if (!item) return LogMgr::LogWarning("该格子原本并没有物品 bag:{0} pos:{1}", removed.Bag, removed.Pos);
    bags[removed.Bag]->DeleteItem(removed.Pos);
    Remove(item);
    TriggerEventItemDel(kGone, removed.Bag, removed.Pos, item->UID, item->ID);
}

void BagData::OnItemUpdate(const MsgData_sItemUpdate& update) {
    if (!IsKnown(update.Bag)) return;
    BagInfo& bag = *bags[update.Bag];
    const ItemPtr before = bag.GetItemInfo(update.Pos);
    const i64 oldCount = before ? before->Count : 0;
    const bool isSame = before && before->UID == update.UID;
    if (before && !isSame) Remove(before);
    bag.UpdateItem(update);
    const ItemPtr now = bag.GetItemInfo(update.Pos);
    if (now && !isSame) Place(now);
    if (!now && isSame) Remove(before);
    TriggerEventItemUpdate(update.Bag, update.Pos, update.ID, int(update.Count - oldCount), update.Pos, update.ID,
                           update.UID);
    if (update.Bag == BagType::ITEM_BAG_TYPE_EQUIP) ShowEquipChange(update.ID);
}

void BagData::OnSwapItem(const std::shared_ptr<MsgData_sSwapItemResult>& swap) {
    LogMgr::Log("交换物品回复 srcbag:{0} desbag:{1} srcpos:{2} dstpos:{3}", swap->SrcBag, swap->DstBag,
                swap->SrcPos, swap->DstPos);
    if (swap->Result != 0 || Swap(*swap)) Fire(GE_CC_BAGCHANGEOVER, swap);
}

bool BagData::Swap(const MsgData_sSwapItemResult& swap) {
    const auto source = GetBagInfo(swap.SrcBag), target = GetBagInfo(swap.DstBag);
    if (!source || !target) return false;
    if (source == target && swap.SrcPos == swap.DstPos) return true;
    const ItemPtr a = source->GetItemInfo(swap.SrcPos), b = target->GetItemInfo(swap.DstPos);
    source->DeleteItem(swap.SrcPos);
    target->DeleteItem(swap.DstPos);
    const auto put = [](const ItemPtr& item, BagInfo& into, int bag, int pos) {
        if (!item) return;
        item->Bag = bag;
        item->Pos = pos;
        into.AddItem(item);
    };
    const bool isWorn = swap.DstBag == BagType::ITEM_BAG_TYPE_EQUIP;
    if (a && (isWorn || swap.DstBag == BagType::ITEM_BAG_TYPE_RIDE)) SoundMgr::PlayUISound(kWearSound);
    put(a, *target, swap.DstBag, swap.DstPos);
    if (a && isWorn) ShowEquipChange(a->ID);
    put(b, *source, swap.SrcBag, swap.SrcPos);

    if (a && b) {
        TriggerEventItemUpdate(swap.SrcBag, swap.SrcPos, b->ID, b->Count, a->Pos, a->ID, a->UID);
        TriggerEventItemUpdate(swap.DstBag, swap.DstPos, a->ID, a->Count, b->Pos, b->ID, b->UID);
    } else if (b) {
        TriggerEventItemAdd(swap.SrcBag, swap.SrcPos, b->ID, b->Count);
        TriggerEventItemDel(kMovedAway, swap.DstBag, swap.DstPos, b->UID, b->ID);
    } else if (a) {
        TriggerEventItemDel(kMovedAway, swap.SrcBag, swap.SrcPos, a->UID, a->ID);
        TriggerEventItemAdd(swap.DstBag, swap.DstPos, a->ID, a->Count);
    }
    return true;
}

void BagData::OnUseItem(const MsgData_sUseItemResult& used) {
    if (const LuaTable row = used.Result == 0 ? RowOf(used.ID) : LuaTable()) {
        const double seconds = row.GetOr<int>("cd") * 0.001, end = engine::Clock::RealTime() + seconds;
        if (seconds > 0) useTime[used.ID] = end;
        if (const int group = row.GetOr<int>("groupcd"); group > 0) groupUseTime[group] = end;
    }
    Fire(GE_BAG_USE_ITEM, [&](EventParameter& p) {
        p.intParameter = used.Result;
        p.intParameter1 = used.ID;
        p.intParameter2 = used.Count;
    });
}

// ---- slots

void BagData::OnExpandBagTips(const MsgData_sExpandBagTips& tips) {
    LogMgr::Log("背包扩充提示 bag:{0}", tips.Bag);
    if (GetBagInfo(tips.Bag)) Ask<MsgData_cExpandBag>(tips.Bag, 1, 0);
}

void BagData::OnExpandBag(const MsgData_sExpandBagResult& result) {
    LogMgr::Log("背包扩充回复 bag:{0} size:{1} result:{2}", result.Bag, result.NewSize, result.Result);
    const auto bag = GetBagInfo(result.Bag);
    if (result.Result != 0 || !bag) return;
    const int oldSize = std::exchange(bag->Size, result.NewSize);
    bag->SetOpenLastTime(ConfigDataMgr::Instance()->BagItem().GetOpenNeedTime(result.Bag, result.NewSize));
    TriggerEventBagSize(result.Bag, oldSize, result.NewSize);
    if (result.Bag == BagType::ITEM_BAG_TYPE_COMMON)
        UITips::ShowTips(LocalizeDocument::GetDoc(kSlotsAdded, engine::ToText(i64(result.NewSize) - oldSize)));
}

// ---- answers that are only logged or passed on as events

void BagData::OnSellItem(const MsgData_sSellItemResult& sold) {
    Fire(GE_BAG_SELLITEM_RESULT, sold.Result);
    LogMgr::Log("出售物品回复 result:{0} uid:{1} id:{2} count:{3} flag:{4}", sold.Result, sold.UID, sold.ID,
                sold.Count, sold.Flag);
}

void BagData::OnFastSellItem(const std::shared_ptr<MsgData_sSellItemListResult>& sold) {
    Fire(GE_BAG_FAST_SELL, [&](EventParameter& p) { p.objParameter = sold; });
}

void BagData::OnOpenOptionalResult(const std::shared_ptr<MsgData_sOpenOptionalResult>& opened) {
    Fire(GE_SC_BAG_OPEN_OPTIONAL_RESULT, opened);
}

void BagData::OnSplitItem(const MsgData_sSplitItemResult& split) {
    LogMgr::Log("拆分物品回复 result:{0}", split.Result);
}

void BagData::OnPackBag(const MsgData_sPackItemResult& packed) {
    LogMgr::Log("背包整理回复 bag:{0} result:{1}", packed.BagType, packed.Result);
}

void BagData::OnDiscardItem(const MsgData_sDiscardItemResult& discarded) {
    LogMgr::Log("丢弃回复 bag:{0} pos:{1} result:{2}", discarded.Bag, discarded.Pos, discarded.Result);
}

// ---- logout

void BagData::OnCleanupUserData() {
    for (const auto& bag : bags) bag->Clear();  // scripts may hold a bag, so empty it instead of replacing it
    items.clear();
    shared.clear();
    useTime.clear();
    groupUseTime.clear();
}
