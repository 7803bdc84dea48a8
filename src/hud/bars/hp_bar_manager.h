#pragma once
#include <map>

#include "core/actor_type.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/single.h"
#include "hud/hud_pool.h"
#include "lua/script_fn.h"
#include "ui/panels/ui_root.h"

class CActorObject;
class HPBar;
class VRN_CollectionInfo;
class VRN_PlayerHP;
class VRN_TalkTipPet;

// Manages HP bars, the large bars of bosses, names of collectable objects, and the pet's speech. `VRN_PlayerHP`
// fires most of the events that it follows. An actor has at most one bar; a boss may have an ordinary and a large
// one.
class HPBarManager : public engine::Single<HPBarManager> {
public:
    engine::Node* HPBarRoot() { return root_.Get(); }
    void RegisterGameEventListener();

    bool IsHaveBossBar() const { return !mBossHPBar.empty(); }
    // All large bars have the same place, so only one is seen: that of the selected boss, else of the boss that
    // was hit last. Null when there is no large bar.
    const HPBar* SeenBossBar() const;
    HPBar* GetCurObjBar(std::int64_t roleId);  // the ordinary bar; null when the actor has none or doesn't exist
    // Returns a new bar for this type of actor, at its place on the screen. Null when such actors have none.
    HPBar* GetHPBar(ActorType at, bool bMonsterFriend);

    void OnCreatePetTalk(CActorObject* pet);  // starts the speech over the pet's head
    void OnDestroyPetTalk(CActorObject* pet);
    int TalkGap();  // seconds between two lines of a pet
    int TalkDuration();

    static void Describe(engine::Class<HPBarManager>& c);

private:
    template <class T>
    using ByActor = std::map<std::int64_t, engine::Ref<T>>;  // key: a server id
    using Bars = ByActor<HPBar>;

    HudPool<HPBar>* PoolOf(ActorType at, bool bMonsterFriend);
    void RemoveHPBar(Bars& bars, std::int64_t id);
    template <class T>
    void Remove(HudPool<T>& pool, ByActor<T>& shown, std::int64_t id);
    // Returns the bar that shows this actor. The server id alone isn't enough: while an actor changes its shape,
    // two bodies have the same id.
    static HPBar* BarOf(const Bars& bars, const CActorObject* actor);

    void OnCreate(EventArg event);
    void OnDestory(EventArg event);
    void OnChangeNode(EventArg event);
    void OnPKStatus(EventArg event);
    void OnPetLevel(EventArg event);
    void OnHeroTitle(EventArg event);
    void OnFaction(EventArg event);
    void ChangeSides();
    void OnGuild(EventArg event);
    void OnKiller(EventArg event);
    void OnFlag(EventArg event);
    void RemoveBossBars();
    void OnCollectionCreate(EventArg event);
    void OnCollectionDestory(EventArg event);
    void OnMagicKeyCreate(EventArg event);
    void OnMagicKeyDestory(EventArg event);
    void Clear();

    UiRoot root_{"UI/Templates/HPBar/HPBarRoot"};
    ScriptFn<bool()> m_ShowBossHP{"ModelManager.PlayerModel.ShowBossHP"};  // returns false to suppress boss bars

    HudPool<HPBar> players_{"UI/Templates/HPBar/ItemHPBarPlayer"};
    HudPool<HPBar> monsters_{"UI/Templates/HPBar/ItemHPBarMonster"};
    HudPool<HPBar> friends_{"UI/Templates/HPBar/ItemHPBarMonsterFriend"};
    HudPool<HPBar> bosses_{"UI/Templates/HPBar/ItemHPBarBoss"};
    HudPool<HPBar> npcs_{"UI/Templates/HPBar/ItemHPBarNPC"};  // for pets, too
    HudPool<VRN_CollectionInfo> collections_{"UI/Templates/HPBar/ItemCollectionInfo"};
    HudPool<VRN_CollectionInfo> magicKeys_{"UI/Templates/HPBar/ItemMagickeyInfo"};
    HudPool<VRN_TalkTipPet> talks_{"UI/Templates/HPBar/ItemTalkPet"};

    Bars mActorHPBar, mBossHPBar;
    ByActor<VRN_CollectionInfo> m_CollectionInfo, m_MagicKeyInfo;  // magic keys: by the master's id
    ByActor<VRN_TalkTipPet> mPetTalk;
    Listeners events_;
};
