/*
 * Holds the player's magic keys, souls and wash results as the server sends them, and picks the
 * key skill for automatic casting. Each message handler calls Drop on its container before it
 * stores the new entries. Keys and souls are found by the guid of their items, which also links a
 * key to its place in the bag. The automatic cast joins three sources: the stored keys, the bag
 * for what is equipped, and the skill configuration for priority and range.
 */
#include "features/growth/magic_key_data_mgr.h"

#include "actor/kinds/main_player.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_effect_show.h"
#include "core/game_event.h"
#include "core/module_mgr.h"
#include "features/growth/ride_data.h"
#include "features/items/numbers.h"
#include "features/model.h"
#include "handlers/front.h"
#include "messages/magic_keys.h"
#include "script/bag_data_lua.h"
#include "script/config/config_data_mgr.h"

namespace {

// Uses find and not operator[], so that a query for an unknown guid returns null and adds no empty
// entry.
template <class Map>
typename Map::mapped_type Find(const Map& map, i64 guid) {
    const auto entry = map.find(guid);
    return entry == map.end() ? nullptr : entry->second;
}

// Walks the map in ascending guid order, so the lowest guid wins when several entries match.
template <class Map, class Condition>
typename Map::mapped_type FindIf(const Map& map, Condition condition) {
    for (const auto& [guid, entry] : map)
        if (entry && condition(*entry)) return entry;
    return nullptr;
}

}  // namespace

// The handlers for server data are subscribed on construction, those for casting when ResisterMsg
// runs.
MagicKeyDataMgr::MagicKeyDataMgr() {
    using M = MagicKeyDataMgr;
    events_.On(GE_SC_UPDATEMAGICKEYINFO, this, &M::OnUpdateMagicKeyInfo);
    events_.On(GE_SC_RETURNMAGICKEYGODINFOS, this, &M::OnReturnMagicKeyGodInfos);
    events_.On(GE_SC_MagicKeyWashInfo, this, &M::OnMagicKeyWashInfo);
}

void MagicKeyDataMgr::ResisterMsg() {
    using M = MagicKeyDataMgr;
    // These are the same three containers that the message handlers later pass to Drop.
    leftovers_.Watch(MagicKeyInfo, GodInfosList, WashMaker);
    events_.On(GE_AutoUseMagicKeySkill, this, &M::OnAutoMseMagicKeySkill);
    events_.On(GE_UseMagicKeySkill, this, &M::OnUseMagicKeySkill);
}

// ---- queries

std::shared_ptr<cMagickeyinfo> MagicKeyDataMgr::GetMagicKeyInfo(i64 guid) const {
    return Find(MagicKeyInfo, guid);
}

std::shared_ptr<cGodInfosList> MagicKeyDataMgr::GetGodInfosList(i64 guid) const {
    return Find(GodInfosList, guid);
}

std::shared_ptr<cGodInfosList> MagicKeyDataMgr::GetGodInfoListById(int id) const {
    return FindIf(GodInfosList, [&](const cGodInfosList& soul) { return soul.id == id; });
}

// Several souls can share one configuration id. GetGodInfoListById returns one of them, this
// counts them all.
int MagicKeyDataMgr::GetGodInfoListNumById(int id) const {
    return int(std::ranges::count_if(GodInfosList,
                                     [&](const auto& soul) { return soul.second && soul.second->id == id; }));
}

std::shared_ptr<cGodInfosList> MagicKeyDataMgr::GetGodInfoListByMagicKey(i64 guid) const {
    return FindIf(GodInfosList, [&](const cGodInfosList& soul) { return soul.magicGuid == guid; });
}

// Goes from the first slot of the bag to the item's UID and from there to the stored key. The
// result is null when the slot is empty, and also when the bag has the item but its key is not
// stored.
std::shared_ptr<cMagickeyinfo> MagicKeyDataMgr::Shown() const {
    const LuaTable item = PlayerData::Instance()->BagDataLua().GetItemInfo(BagType::TIEM_BAG_TYPE_MAGICKEY, 0);
    return item ? GetMagicKeyInfo(item.GetOr<i64>("UID")) : nullptr;
}

int MagicKeyDataMgr::GetMasterMagicKey() const {
    const auto key = Shown();
    return key ? key->magickeyID : 0;
}

int MagicKeyDataMgr::GetMasterMagicKeyStar() const {
    const auto key = Shown();
    return key ? key->starCount : 0;
}

// ---- skills

// False while the skill would only waste its cooldown. Skills for the own side need no target.
static bool FindsItsTarget(const LuaTable& skill) {
    CPlayerObject* player = MainPlayer();
    const CActorObject* target = player ? player->TargetOf(skill) : nullptr;
    // A missing player ends here too, so a skill that isn't aimed at enemies passes even then.
    if (!target) return skill.GetOr<int>("faction_limit") != SkillFactionType::FACTION_ENEMY;
    const engine::Vec3 own = player->GetPosition();
    return engine::Distance(own, target->GetPosition()) <= skill.GetOr<float>("min_dispk") &&
           player->CanCastFrom(own, skill.GetOr<int>("id"));
}

// Keeps the best candidate while it walks the equipped keys. A skill becomes the best after it has
// passed every check, so one that is cooling down or out of range doesn't block a weaker one that
// is ready.
int MagicKeyDataMgr::GetUseMagicKeySkillID() {
    BagDataLua& bag = PlayerData::Instance()->BagDataLua();
    VRN_SkillCastMgr* casts = VRN_ModuleMgr::MM()->GSkillCastMgr.Get();
    // Starting at -1 lets a skill with priority 0 win.
    int best = -1, skill = 0;
    for (const auto& [guid, key] : std::map(MagicKeyInfo)) {  // a copy: scripts may change the map
        // Without a cast manager each item stays empty, so the loop skips all keys and the result
        // is 0.
        const LuaTable item = key && casts ? bag.GetItemInfoByUID(guid) : LuaTable();
        if (!item || item.GetOr<int>("Bag") != BagType::TIEM_BAG_TYPE_MAGICKEY) continue;
        if (casts->InCDCoolState(key->activeSkillID)) continue;
        const LuaTable row = ConfigDataMgr::Instance()->Skill().GetSkillConfig(key->activeSkillID);
        // Equal priority doesn't replace the best: with 2, 5, 5 in guid order the second key's
        // skill is chosen. The target test comes last, so it runs just for skills that would win.
        if (!row || row.GetOr<int>("priority") <= best || !FindsItsTarget(row)) continue;
        best = row.GetOr<int>("priority");
        skill = key->activeSkillID;
    }
    return skill;
}

void MagicKeyDataMgr::OnAutoMseMagicKeySkill() {
    if (PlayerData::Instance()->RideData().RideState == 1) return;  // the cast would end the ride
    // A positive id also proves that the cast manager exists, because the search returns 0 without
    // one.
    if (const int skill = GetUseMagicKeySkillID(); skill > 0) VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(skill);
}

void MagicKeyDataMgr::OnUseMagicKeySkill(EventArg event) {
    VRN_SkillEffectShow::CreateMagicKey(event->objParameter.As<CActorObject*>(), event->intParameter);
}

// ---- configuration

int MagicKeyDataMgr::GetMagickeyModelByStar(int id, int star) {
    // Ten stars share a model: 1 to 10 give "model1", 11 to 20 give "model2". Star 0 gives
    // "model1" as well, since -1 / 10 is 0. The subtraction is done in 64 bits so that the lowest
    // int can't overflow.
    return row(id).GetOr<int>(engine::Format("model{0}", (i64(star) - 1) / 10 + 1));
}

std::string MagicKeyDataMgr::GetMagickeyName(int id, int star) {
    return ScriptFn<std::string(int, int)>("ConfigData.MagicKeyConfig.GetMagicKeyDesc").Or("", id, star);
}

// ---- server messages

void MagicKeyDataMgr::UpdateMagickeyInfo(const MsgData_sMagickeyinfo& key) {
    // A new object replaces the stored one, so code that still holds the old pointer keeps the old
    // values.
    const auto info = std::make_shared<cMagickeyinfo>();
    CopySame(key, *info);
    // The skill comes from the key's configuration. It is set after the copy so that nothing
    // overwrites it.
    info->activeSkillID = GetMagickeySkillID(key.magickeyID);
    MagicKeyInfo[key.guid] = info;
}

void MagicKeyDataMgr::AddGodInfoList(const MsgData_sGodInfosList& soul) {
    CopySame(soul, *(GodInfosList[soul.guid] = std::make_shared<cGodInfosList>()));
}

void MagicKeyDataMgr::UpdateMagicKeyWashInfo(const MsgData_sWashMakeresult& wash) {
    // Unlike keys and souls, a known make order is updated in place, so holders of the pointer see
    // the new values. New orders go to the end, which keeps the entry that GetWashMaker returns at
    // the front.
    auto known = FindBy(WashMaker, &::WashMaker::MagicKeyMakeOrder, wash.MagicKeyMakeOrder);
    if (!known) known = WashMaker.emplace_back(std::make_shared<::WashMaker>());
    CopySame(wash, *known);
}

void MagicKeyDataMgr::OnUpdateMagicKeyInfo(const MsgData_sUpdateMagicKeyInfo& keys) {
    // Must come before the loop, or it could affect the entries that this message adds.
    leftovers_.Drop(MagicKeyInfo);
    Each(keys.items, [&](int, const MsgData_sMagickeyinfo& key) { UpdateMagickeyInfo(key); });
}

void MagicKeyDataMgr::OnReturnMagicKeyGodInfos(const MsgData_sReturnMagicKeyGodInfos& souls) {
    leftovers_.Drop(GodInfosList);
    Each(souls.items, [&](int, const MsgData_sGodInfosList& soul) { AddGodInfoList(soul); });
}

void MagicKeyDataMgr::OnMagicKeyWashInfo(const MsgData_sMagicKeyWashInfo& washes) {
    leftovers_.Drop(WashMaker);
    Each(washes.items, [&](int, const MsgData_sWashMakeresult& wash) { UpdateMagicKeyWashInfo(wash); });
}
