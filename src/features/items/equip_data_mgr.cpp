/*
 * Holds the state of the player's equipment in two maps, slots by position and pieces by uid, and
 * keeps them current from events. The constructor subscribes the message handlers. Handlers that
 * may be the first to hear of a piece use GetEquipAttrInfo, which creates the record, so messages
 * about a new piece can come in different orders. Those that concern only known pieces use
 * EquipAttrInfo, which returns null instead. Answers about suits are passed on to listeners
 * through GE_CC_EquipGroupUpdate.
 */
#include "features/items/equip_data_mgr.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/model.h"
#include "handlers/front.h"
#include "messages/equipment.h"
#include "script/bag_data_lua.h"
#include "script/config/config_data_mgr.h"

namespace {

// Returns the map's entry for the key. Creates it when it is missing.
template <class Map>
auto& Made(Map& map, typename Map::key_type key) {
    // A new key starts with a null pointer, which the next line replaces, so callers never get
    // null. Even a plain query adds an entry this way.
    auto& entry = map[key];
    if (!entry) entry = std::make_shared<typename Map::mapped_type::element_type>();
    return entry;
}

}  // namespace

EquipDataMgr::EquipDataMgr() {
    using E = EquipDataMgr;
    events_.On(GE_EQUIP_POSINFO, this, &E::OnEquipPosInfo);
    events_.On(GE_EQUIP_EQUIPADD, this, &E::OnEquipAdd);
    events_.On(GE_EQUIP_EQUIPSUPER, this, &E::OnEquipSuper);
    events_.On(GE_EQUIP_EQUIPEXTRA, this, &E::OnEquipExtra);
    events_.On(GE_EQUIP_EQUIPNEWSUPER, this, &E::OnEquipNewSuper);
    events_.On(GE_EQUIP_EQUIPINFO, this, &E::OnEquipInfo);
    events_.On(GE_EQUIP_STARSELECT, this, &E::onEquipStarSelect);
    events_.On(GE_SC_EquipGroup, this, &E::OnEquipGroup);
    events_.On(GE_SC_EquipGroupTwo, this, &E::OnEquipGroupTwo);
    events_.On(GE_SC_EquipGroupPeel, this, &E::OnEquipGroupPeel);
    events_.On(GE_SC_EquipGroupLvlUp, this, &E::OnEquipGroupLvlUp);
    events_.On(GE_EquipPeiYang, this, &E::OnEquipPeiYang);
    events_.On(GE_BAG_ITEM_DEL, this, &E::OnItemDel);
}

// The constructor does not subscribe to the cleanup event, so the maps are emptied by it only once
// this has run.
void EquipDataMgr::ResisterMsg() { events_.On(GE_CLEANUP_USER_DATA, this, &EquipDataMgr::OnClearData); }

// ---- queries

std::shared_ptr<EquipPosInfo> EquipDataMgr::GetEquipPosInfo(int pos) { return Made(mEquipPosInfoData, pos); }

// Takes the lowest star level of positions 0 to 9. A position without data gets a default record,
// and its level counts as well.
int EquipDataMgr::GetMinEqupStar() {
    constexpr int kPlaces = 10;
    int stars = GetEquipPosInfo(0)->starLevel;
    for (int pos = 1; pos < kPlaces; ++pos) stars = std::min(stars, GetEquipPosInfo(pos)->starLevel);
    return stars;
}

// Never creates a record, unlike GetEquipAttrInfo, so it can also test whether a piece is known.
EquipAttPtr EquipDataMgr::EquipAttrInfo(i64 uid) const {
    const auto found = mEquipAttinfo.find(uid);
    return found == mEquipAttinfo.end() ? nullptr : found->second;
}

EquipAttPtr EquipDataMgr::GetEquipAttrInfo(i64 uid) { return Made(mEquipAttinfo, uid); }

int EquipDataMgr::GetEquipCurGroupNum(int groupId) const {
    return PlayerData::Instance()->BagDataLua().GetEquipCurGroupNum(groupId);
}

int EquipDataMgr::GetFashionStar(int star) { return m_CacheEquipStarupFunc(star).GetOr<int>("fashions_effectlv"); }

int EquipDataMgr::GetEquipStarModelID(int job, int star) {
    // The column name depends on the job: job 2 reads "model2".
    return m_CacheEquipStarupFunc(star).GetOr<int>(engine::Format("model{0}", job));
}

// ---- equipment slots

void EquipDataMgr::OnEquipPosInfo(const MsgData_sEquipPosInfo& info) {
    selectstar = info.selectstar;
    Each(info.items,
         [&](int, const MsgData_sEquipData& place) { GetEquipPosInfo(place.pos)->UpdateEquipInfo(place); });
}

void EquipDataMgr::onEquipStarSelect(const MsgData_sEquipPosStarSelect& select) {
    // A result other than 0 is a refusal and leaves the old choice in place.
    if (select.result == 0) selectstar = select.star;
}

// ---- pieces of equipment

void EquipDataMgr::OnEquipAdd(const MsgData_sEquipAdd& equip) { GetEquipAttrInfo(equip.uid)->Add(equip); }

void EquipDataMgr::OnEquipSuper(const MsgData_sEquipSuper& list) {
    Each(list.items, [&](int, const MsgData_sEquipSuperListVO& equip) {
        const EquipAttPtr piece = GetEquipAttrInfo(equip.uid);
        piece->superNum = equip.superNum;
        // A complete list replaces the old one: attributes may have been lost or rolled again.
        if (std::ssize(equip.items) == equip.superNum) piece->Superitems.clear();
        // If the message carries fewer entries than superNum, say 1 of 3, the old list was kept: a
        // known uid is overwritten and a new one is appended.
        for (const auto& attribute : equip.items) piece->UpdateEquipSuperVO(attribute.get());
    });
}

void EquipDataMgr::OnEquipExtra(const MsgData_sEquipExtra& list) {
    Each(list.items,
         [&](int, const MsgData_sEquipExtraVO& extra) { GetEquipAttrInfo(extra.uid)->UpdateExtra(&extra); });
}

void EquipDataMgr::OnEquipNewSuper(const MsgData_sEquipNewSuper& list) {
    Each(list.items, [&](int, const MsgData_sEquipNewSuperListVO& equip) {
        const EquipAttPtr piece = GetEquipAttrInfo(equip.uid);
        piece->NewSuperitems.clear();  // the message names all places
        for (const auto& attribute : equip.items) piece->AddEquipNewSuperVO(attribute.get());
    });
}

void EquipDataMgr::OnEquipInfo(const MsgData_sEquipInfo& list) {
    Each(list.items, [&](int, const MsgData_sItemEquipVO& equip) {
        GetEquipAttrInfo(equip.uid)->UpdateEquipItemInfo(&equip);
    });
}

void EquipDataMgr::OnItemDel(EventArg event) {
    constexpr int kGone = 1;
    // Only a final deletion matters here; a move (type 2) keeps the record.
    if (event->intParameter2 != kGone) return;
    // The event carries the uid because the item may no longer be found by its slot.
    const i64 uid = event->objParameter.As<i64>();
    // The server may move a piece by adding it in its new place before it deletes it from the old one.
    if (EquipAttrInfo(uid) && !PlayerData::Instance()->BagDataLua().GetItemInfoByUID(uid)) DelEquipAttrInfo(uid);
}

void EquipDataMgr::OnClearData() {
    mEquipPosInfoData.clear();
    mEquipAttinfo.clear();
}

void EquipDataMgr::OnEquipPeiYang(const MsgData_sEquipPeiYang& preview) {
    // Refused: the player may still accept the last result.
    if (preview.result != 0 && (preview.id == 0 || preview.id == previewed_)) return;
    // A refusal for another piece gets this far. With a preview for piece 100, a refusal for 100
    // keeps it, but one for 200 clears the list and leaves it empty, as the old values belong to a
    // different piece.
    previewed_ = preview.id;
    PeiYangitems.clear();
    const EquipAttPtr piece = preview.result == 0 ? EquipAttrInfo(preview.id) : nullptr;
    if (!piece) return;
    for (const auto& attribute : piece->NewSuperitems) {
        if (!attribute) continue;
        // The list follows the order of the piece's own attributes, and one missing from the
        // message shows 0. Attributes 4 and 6 with only 6 in the message at 30 give (4, 0) and (6,
        // 30). The piece itself is not changed here.
        const auto washed = FindBy(preview.items, &MsgData_sNewSuperVO::id, attribute->id);
        const auto& item = PeiYangitems.emplace_back(std::make_shared<EquipNewSuperVO>());
        item->id = attribute->id;
        item->wash = washed ? washed->wash : 0;
    }
}

// ---- suits

void EquipDataMgr::Send_CS_EquipSmelt(int flag, i64 needId, int) {
    MsgData_cEquipSmelt request;
    request.flags = flag;
    // The message takes a list of uids, so the single one is wrapped in a vector. The last
    // parameter is not used.
    FillItems<&MsgData_cEquipSmeltList::uid>(request, std::vector<i64>{needId});
    Send(request);
}

// The server accepted a suit item for this piece of equipment. The item's row names the suit: ask to join it.
void EquipDataMgr::OnEquipGroup(const MsgData_sEquipGroup& answer) {
    if (answer.result != 0) return;
    const LuaTable item = ConfigDataMgr::Instance()->BagItem().GetItemConfig(answer.itemId);
    // Without a config row the suit is unknown, so nothing is sent. The group is stored only when
    // OnEquipGroupTwo receives a successful answer.
    if (item) Ask<MsgData_cEquipGroupTwo>(answer.equipUid, item.GetOr<int>("use_param_1"), 0);
}

void EquipDataMgr::OnEquipGroupTwo(const std::shared_ptr<MsgData_sEquipGroupTwo>& answer) {
    if (answer->result == 0) {
        const EquipAttPtr piece = GetEquipAttrInfo(answer->equipUid);
        // The record may have just been created, so the uid is set along with the group.
        piece->uid = answer->equipUid;
        piece->groupId = answer->groupId;
    }
    // Also fired after a refusal, so listeners have to check the result in the answer.
    Fire(GE_CC_EquipGroupUpdate, answer);
}

void EquipDataMgr::OnEquipGroupLvlUp(const std::shared_ptr<MsgData_sEquipGroupLvlUp>& answer) {
    const EquipAttPtr piece = EquipAttrInfo(answer->equipUid);
    // An unknown piece is skipped here and not created, since a level alone would make no useful
    // record.
    if (answer->result == 0 && piece) piece->group2Level = answer->equipLevel;
    Fire(GE_CC_EquipGroupUpdate, answer);
}

void EquipDataMgr::OnEquipGroupPeel(const std::shared_ptr<MsgData_sEquipGroupPeel>& answer) {
    const EquipAttPtr piece = EquipAttrInfo(answer->equipUid);
    // Clears the group and the level together, so that no level remains without its group.
    // groupId2 stays as it is.
    if (answer->result == 0 && piece) piece->groupId = piece->group2Level = 0;
    Fire(GE_CC_EquipGroupUpdate, answer);
}
