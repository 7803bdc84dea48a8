/*
 * Answers game events by taking bars, name plates and speech bubbles from pools, listing them by
 * the id of their actor and giving them back later. Ordinary and large boss bars have separate
 * lists, and a boss can be in both. Handlers find the actor through the event, then its bar
 * through `BarOf`, and pass the change on to the bar. An element must leave its list when it
 * returns to its pool, which the two remove methods do together. Loading a scene or clearing the
 * user's data empties the lists.
 */
#include "hud/bars/hp_bar_manager.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "hud/bars/boss_bar.h"
#include "hud/bars/name_plates.h"
#include "script/config/config_data_mgr.h"
#include "world/things/collection_object.h"

namespace {

// Returns the actor of an event that `VRN_PlayerHP` fired. Null when the actor is gone.
CActorObject* ActorOf(EventArg event) {
    const auto* hp = Carried<VRN_PlayerHP>(event);
    return hp ? hp->Actor() : nullptr;
}

// Null means either that the id is not listed or that the listed element no longer exists.
template <class Map>
auto* Find(const Map& shown, std::int64_t id) {
    const auto at = shown.find(id);
    return at != shown.end() ? at->second.Get() : nullptr;
}

// Robots have no server id. They are listed under their client id, which is negative here.
std::int64_t KeyOf(const CActorObject& actor) { return actor.serverID ? actor.serverID : -actor.m_nEntity; }

LuaTable MonsterRow(const CActorObject& actor) {
    return ConfigDataMgr::Instance()->Actor().GetMonsterConfig(actor.m_ConfigID);
}

// Tells whether a boss has a bar over its head besides the large one.
bool HasOrdinaryBar(const LuaTable& monster) { return monster.GetOr<int>("hpNormal") == 1; }

int TalkTime(const char* field) { return ConfigDataMgr::Instance()->Consts().GetValue<int>(574, field); }

}  // namespace

bool IsFriendly(const CActorObject& actor) {
    constexpr int kEnemy = 2;
    if (actor.m_ActorType != AT_MONSTER && actor.m_ActorType != AT_BOSS) return false;
    const int own = PlayerData::Instance()->BaseAttr.Faction;
    // Any relation other than 2 counts as friendly, so this is wider than sharing a camp.
    return ConfigDataMgr::Instance()->Common().GetCampRelation(own, actor.mFaction) != kEnemy;
}

void HPBarManager::RegisterGameEventListener() {
    const auto on = [&](GameEvent ge, auto method) { events_.On(ge, this, method); };
    on(GE_HPBAR_CREATE, &HPBarManager::OnCreate);
    on(GE_HPBAR_DESTORY, &HPBarManager::OnDestory);
    on(GE_HPBAR_CHANGENODE, &HPBarManager::OnChangeNode);
    on(GE_HPBAR_PKSTATUS, &HPBarManager::OnPKStatus);
    on(GE_PET_LEVEL_UPDATE, &HPBarManager::OnPetLevel);
    on(GE_CC_ChangeHeroTitle, &HPBarManager::OnHeroTitle);
    on(GE_CC_ChangeFacion, &HPBarManager::OnFaction);
    on(GE_CC_UpdateGuild, &HPBarManager::OnGuild);
    // Shares the handler for guilds, because both events have the name's line written again.
    on(GE_CC_UpdateMateName, &HPBarManager::OnGuild);
    on(GE_CC_UpdateKiller, &HPBarManager::OnKiller);
    on(GE_CC_UpdateFlag, &HPBarManager::OnFlag);
    on(GE_HPBAR_BOSS_DESTORY, &HPBarManager::RemoveBossBars);
    on(GE_COLLECT_INFO_CREATE, &HPBarManager::OnCollectionCreate);
    on(GE_COLLECT_INFO_DESTORY, &HPBarManager::OnCollectionDestory);
    on(GE_MAGICKEY_INFO_CREATE, &HPBarManager::OnMagicKeyCreate);
    on(GE_MAGICKEY_INFO_DESTORY, &HPBarManager::OnMagicKeyDestory);
    for (const GameEvent ge : {GE_BEGIN_LOADSCENE, GE_BEGIN_LOADSCENE_LOGIN, GE_CLEANUP_USER_DATA})
        on(ge, &HPBarManager::Clear);
}

// ---- pools

HudPool<HPBar>* HPBarManager::PoolOf(ActorType at, bool bMonsterFriend) {
    switch (at) {
        case AT_LOCAL_PLAYER:
        case AT_REMOTE_PLAYER:
        case AT_ROBOT:
            return &players_;
        case AT_MONSTER:
            return bMonsterFriend ? &friends_ : &monsters_;
        case AT_BOSS:
            return &bosses_;
        case AT_NPC:
        case AT_PET:
            return &npcs_;
        default:
            return nullptr;
    }
}

HPBar* HPBarManager::GetHPBar(ActorType at, bool bMonsterFriend) {
    HudPool<HPBar>* pool = PoolOf(at, bMonsterFriend);
    // The setting for boss bars counts as on while it has no value. It blocks new large bars but
    // removes none that are shown.
    if (!pool || (at == AT_BOSS && !m_ShowBossHP.Or(true))) return nullptr;
    HPBar* bar = pool->Take(HPBarRoot());
    if (!bar) return nullptr;
    // `RemoveHPBar` chooses the pool by these two fields, because the actor may be gone or may
    // have changed sides by then.
    bar->BarType = at;
    bar->IsFriend = bMonsterFriend;
    // Set whenever a bar is taken, since the large bar has a fixed place and doesn't follow its
    // actor.
    if (at == AT_BOSS && bar->node()->AsRect()) bar->node()->AsRect()->SetAnchoredPosition3D({100, 290, 0});
    return bar;
}

void HPBarManager::RemoveHPBar(Bars& bars, std::int64_t id) {
    // The bar is looked up before its entry is erased. If the bar no longer exists, just the entry
    // goes.
    HPBar* bar = Find(bars, id);
    bars.erase(id);
    if (bar) PoolOf(bar->BarType, bar->IsFriend)->Recycle(bar);
}

template <class T>
void HPBarManager::Remove(HudPool<T>& pool, ByActor<T>& shown, std::int64_t id) {
    T* element = Find(shown, id);
    shown.erase(id);
    pool.Recycle(element);
}

// Takes away the large bars alone; a boss's ordinary bar is in the other list and stays.
void HPBarManager::RemoveBossBars() {
    while (!mBossHPBar.empty()) RemoveHPBar(mBossHPBar, mBossHPBar.begin()->first);
}

void HPBarManager::Clear() {
    while (!mActorHPBar.empty()) RemoveHPBar(mActorHPBar, mActorHPBar.begin()->first);
    RemoveBossBars();
    while (!m_MagicKeyInfo.empty()) Remove(magicKeys_, m_MagicKeyInfo, m_MagicKeyInfo.begin()->first);
    while (!m_CollectionInfo.empty()) Remove(collections_, m_CollectionInfo, m_CollectionInfo.begin()->first);
    while (!mPetTalk.empty()) Remove(talks_, mPetTalk, mPetTalk.begin()->first);
}

// ---- bars

HPBar* HPBarManager::GetCurObjBar(std::int64_t roleId) {
    if (roleId <= 0 || !CoreEntry::gActorMgr()->GetActorByServerID(roleId)) return nullptr;
    return Find(mActorHPBar, roleId);
}

// Chooses the one large bar to show; the bars ask for it when they update their position. The
// selected target's bar wins, then the one with the latest hit time, and null means that no large
// bar is listed.
const HPBar* HPBarManager::SeenBossBar() const {
    const CPlayerObject* player = MainPlayer();
    if (const HPBar* selected = BarOf(mBossHPBar, player ? player->m_SelectTargetObject.Get() : nullptr))
        return selected;
    const VRN_HPBarBoss* last = nullptr;
    // Only a strictly later time replaces the choice, so of two equal times the bar listed first
    // is kept.
    for (const auto& [id, bar] : mBossHPBar)
        if (const auto* large = dynamic_cast<const VRN_HPBarBoss*>(bar.Get()))
            if (!last || large->HitTime() > last->HitTime()) last = large;
    return last;
}

// Two bodies of one actor can share a key while its shape changes. A bar that shows the other body
// is not returned, so a late event of the old body can't touch the new one's bar. A bar without an
// actor is returned.
HPBar* HPBarManager::BarOf(const Bars& bars, const CActorObject* actor) {
    HPBar* bar = actor ? Find(bars, KeyOf(*actor)) : nullptr;
    const CActorObject* shown = bar ? bar->Actor() : nullptr;
    return shown && shown != actor ? nullptr : bar;
}

// Creates the bars of an actor or refreshes those it has. For a boss, an `intParameter` of 1 asks
// for the ordinary bar; other requests lead to the large one.
void HPBarManager::OnCreate(EventArg event) {
    CActorObject* actor = ActorOf(event);
    if (!actor) return;
    const std::int64_t id = KeyOf(*actor);
    const bool isBoss = actor->m_ActorType == AT_BOSS, isFriend = IsFriendly(*actor);
    const LuaTable boss = isBoss ? MonsterRow(*actor) : LuaTable();
    // A row without sections, or an actor that is no boss, still counts as one section.
    const int sections = std::max(1, boss.GetOr<int>("hpCount"));
    const float health = actor->mHealth->HPProgress();

    const auto add = [&](Bars& bars, ActorType type) {
        HPBar* bar = GetHPBar(type, isFriend);
        if (!bar) return;
        // Listed before `Init`, which fires an event for players; a listener that looks for the
        // bar can find it then.
        bars[id] = bar;
        // `ani` is false because a bar from the pool may still hold the trail of its last actor.
        bar->Init(actor->object(), health, sections, false);
    };
    if (isBoss && event->intParameter == 1) {
        if (HPBar* bar = Find(mActorHPBar, id)) return bar->Init(actor->object(), health, sections, true);
        // The ordinary bar of a boss uses the template and the pool of monsters.
        return add(mActorHPBar, AT_MONSTER);
    }
    HPBar *ordinary = Find(mActorHPBar, id), *large = Find(mBossHPBar, id);
    for (HPBar* bar : {ordinary, large})
        if (bar) bar->Init(actor->object(), health, sections, true);
    // An existing ordinary bar is enough, unless the table gives this boss both kinds. A boss with
    // `hpNormal` 1 that has its ordinary bar thus gets the large one beside it.
    if (large || (ordinary && !HasOrdinaryBar(boss))) return;
    add(isBoss ? mBossHPBar : mActorHPBar, actor->m_ActorType);
}

// A boss with an ordinary bar keeps that bar until it dies or leaves; only its large bar comes and goes. An actor
// that changes its shape gets a new body, which already has the bar when the old body is removed.
void HPBarManager::OnDestory(EventArg event) {
    const CActorObject* actor = ActorOf(event);
    if (!actor) return;
    // An `intParameter` other than 0 removes the ordinary bar as well.
    const bool stays =
        event->intParameter == 0 && actor->m_ActorType == AT_BOSS && HasOrdinaryBar(MonsterRow(*actor));
    // `BarOf` checks that the bar doesn't show another body before it is removed by key.
    if (!stays && BarOf(mActorHPBar, actor)) RemoveHPBar(mActorHPBar, KeyOf(*actor));
    if (BarOf(mBossHPBar, actor)) RemoveHPBar(mBossHPBar, KeyOf(*actor));
}

// The event brings the new owner and the name of the child to follow, for example after mounting.
void HPBarManager::OnChangeNode(EventArg event) {
    if (HPBar* bar = BarOf(mActorHPBar, ActorOf(event)))
        bar->SetBindNode(event->goParameter.Get(), event->stringParameter);
}

void HPBarManager::OnPKStatus(EventArg event) {
    const CActorObject* actor = ActorOf(event);
    HPBar* bar = BarOf(mActorHPBar, actor);
    // `BarOf` gives null for a null actor, so `actor` can be used below without a test of its own.
    if (!bar) return;
    if (actor->m_ActorType == AT_LOCAL_PLAYER)
        bar->InitPKStatus(PlayerData::Instance()->CurPKState);
    else if (const auto* player = dynamic_cast<const VRN_COtherPlayer*>(actor))
        bar->InitPKStatus(*player);
}

void HPBarManager::OnPetLevel(EventArg event) {
    const CActorObject* pet = ActorOf(event);
    if (HPBar* bar = BarOf(mActorHPBar, pet)) bar->SetPetLevel(*pet);
}

void HPBarManager::OnHeroTitle(EventArg event) {
    if (HPBar* bar = BarOf(mActorHPBar, ActorOf(event)))
        bar->ChangeHeroTitle(VRN_LuaDataConfig::Instance()->GetRowData("t_title", event->intParameter));
}

void HPBarManager::OnFaction(EventArg event) {
    if (HPBar* bar = BarOf(mActorHPBar, ActorOf(event))) bar->ChangeFaction(event->intParameter);
    // Runs even if the event's actor has no bar, because a new faction of the local player changes
    // how monsters relate to it.
    ChangeSides();
}

// The new faction of the local player or of a monster may turn friendly monsters into enemies, and enemies into
// friends. These have bars of another template.
void HPBarManager::ChangeSides() {
    // Goes through a copy, because removing and creating bars changes the list during the loop.
    for (const auto& [id, bar] : Bars(mActorHPBar)) {
        CActorObject* actor = bar ? bar->Actor() : nullptr;
        // Actors other than monsters and bosses are never friendly here and were given bars with
        // the flag false, so they are skipped.
        if (!actor || bar->IsFriend == IsFriendly(*actor)) continue;
        // The old bar has to leave the list first: `OnCreate` refreshes a listed bar and would
        // keep the wrong template.
        RemoveHPBar(mActorHPBar, id);
        actor->mHealth->OnCreateHPBar(actor->m_ActorType == AT_BOSS);
    }
}

void HPBarManager::OnGuild(EventArg event) {
    if (HPBar* bar = BarOf(mActorHPBar, ActorOf(event))) bar->UpdateGuild();
}

void HPBarManager::OnKiller(EventArg event) {
    // This event names a player by server id and not through its health component.
    const CActorObject* actor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(event->longParameter);
    if (HPBar* bar = actor && actor->mHealth ? BarOf(mActorHPBar, actor) : nullptr)
        bar->ChangeKiller(event->intParameter == 1, event->stringParameter);
}

void HPBarManager::OnFlag(EventArg event) {
    const CActorObject* player = CoreEntry::gActorMgr()->GetPlayerActorByServerID(event->longParameter);
    if (HPBar* bar = BarOf(mActorHPBar, player)) bar->ChangeFlag(event->stringParameter);
}

// ---- names over collectable objects and magic keys

void HPBarManager::OnCollectionCreate(EventArg event) {
    const auto* collection = Carried<VRN_CCollectionObject>(event);
    // Objects without a server id have no usable key, and those without a name have nothing to
    // show.
    if (!collection || collection->serverID == 0 || collection->Name().empty()) return;
    VRN_CollectionInfo* plate = Find(m_CollectionInfo, collection->serverID);
    // A listed plate is used again, so a repeated event doesn't take a second one from the pool.
    if (!plate) plate = collections_.Take(HPBarRoot());
    if (!plate) return;
    m_CollectionInfo[collection->serverID] = plate;
    plate->Init(collection->object());
}

void HPBarManager::OnCollectionDestory(EventArg event) {
    if (const auto* collection = Carried<VRN_CCollectionObject>(event))
        Remove(collections_, m_CollectionInfo, collection->serverID);
}

void HPBarManager::OnMagicKeyCreate(EventArg event) {
    const auto* master = Carried<CActorObject>(event);
    // A master has one plate at most; a repeated event changes nothing.
    if (!master || master->serverID == 0 || Find(m_MagicKeyInfo, master->serverID)) return;
    if (VRN_CollectionInfo* plate = magicKeys_.Take(HPBarRoot())) {
        if (plate->NameText) plate->NameText->text.clear();  // this plate shows no name
        m_MagicKeyInfo[master->serverID] = plate;
    }
}

void HPBarManager::OnMagicKeyDestory(EventArg event) {
    if (!event) return;
    const auto* master = Carried<CActorObject>(event);
    // The master may already be gone when its key disappears. The event's own number then serves
    // as the id.
    Remove(magicKeys_, m_MagicKeyInfo, master ? master->serverID : event->longParameter);
}

// ---- the pet's speech

void HPBarManager::OnCreatePetTalk(CActorObject* pet) {
    if (!pet) return;
    VRN_TalkTipPet* talk = Find(mPetTalk, pet->serverID);
    if (!talk) talk = talks_.Take(HPBarRoot());
    if (!talk) return;
    mPetTalk[pet->serverID] = talk;
    talk->Init(pet->node());
}

void HPBarManager::OnDestroyPetTalk(CActorObject* pet) {
    const VRN_TalkTipPet* talk = pet ? Find(mPetTalk, pet->serverID) : nullptr;
    // The bubble is removed only if it is over this pet's node. One that has moved to another body
    // with the same id stays.
    if (talk && talk->IsOver(*pet->node())) Remove(talks_, mPetTalk, pet->serverID);
}

// The gap and the duration are two fields of the same row of constants.
int HPBarManager::TalkGap() { return TalkTime("val1"); }
int HPBarManager::TalkDuration() { return TalkTime("val2"); }
