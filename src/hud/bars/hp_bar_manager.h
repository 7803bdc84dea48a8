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

// All that floats over heads: bars, the large bars of bosses, names of what can be gathered, what the pet says. It
// follows the events of `VRN_PlayerHP`. Each actor has one bar at most, a boss one of each kind.
class HPBarManager : public engine::Single<HPBarManager> {
public:
    engine::Node* HPBarRoot() { return root_.Get(); }
    void RegisterGameEventListener();

    bool IsHaveBossBar() const { return !mBossHPBar.empty(); }
    HPBar* GetCurObjBar(std::int64_t roleId);  // the ordinary one; null without the actor

    void OnCreatePetTalk(CActorObject* pet);  // what it says, over its head
    void OnDestroyPetTalk(CActorObject* pet);
    int TalkGap();  // seconds
    int TalkDuration();

    static void Describe(engine::Class<HPBarManager>& c);

private:
    template <class T>
    using ByActor = std::map<std::int64_t, engine::Ref<T>>;  // by the server's number
    using Bars = ByActor<HPBar>;

    HudPool<HPBar>* PoolOf(ActorType at, bool bMonsterFriend);
    HPBar* GetHPBar(ActorType at, bool bMonsterFriend);
    void RemoveHPBar(Bars& bars, std::int64_t id);
    template <class T>
    void Remove(HudPool<T>& pool, ByActor<T>& shown, std::int64_t id);
    // The one that shows this actor. The number alone doesn't tell: who changes his shape has two bodies for a
    // moment.
    static HPBar* BarOf(const Bars& bars, const CActorObject* actor);
    template <class F>
    void EachBar(const CActorObject* actor, F&& fn);  // the ordinary and the boss's

    void OnCreate(EventArg event);
    void OnDestory(EventArg event);
    void OnUpdate(EventArg event);
    void OnChangeNode(EventArg event);
    void OnPKStatus(EventArg event);
    void OnPetLevel(EventArg event);
    void OnHeroTitle(EventArg event);
    void OnFaction(EventArg event);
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
    ScriptFn<bool()> m_ShowBossHP{"ModelManager.PlayerModel.ShowBossHP"};  // may say no

    HudPool<HPBar> players_{"UI/Templates/HPBar/ItemHPBarPlayer", Hides::ByScale};
    HudPool<HPBar> monsters_{"UI/Templates/HPBar/ItemHPBarMonster", Hides::ByScale};
    HudPool<HPBar> friends_{"UI/Templates/HPBar/ItemHPBarMonsterFriend", Hides::ByScale};
    HudPool<HPBar> bosses_{"UI/Templates/HPBar/ItemHPBarBoss", Hides::ByScale};
    HudPool<HPBar> npcs_{"UI/Templates/HPBar/ItemHPBarNPC", Hides::ByScale};  // pets, too
    HudPool<VRN_CollectionInfo> collections_{"UI/Templates/HPBar/ItemCollectionInfo", Hides::ByScale};
    HudPool<VRN_CollectionInfo> magicKeys_{"UI/Templates/HPBar/ItemMagickeyInfo", Hides::ByScale};
    HudPool<VRN_TalkTipPet> talks_{"UI/Templates/HPBar/ItemTalkPet", Hides::ByScale};

    Bars mActorHPBar, mBossHPBar;
    ByActor<VRN_CollectionInfo> m_CollectionInfo, m_MagicKeyInfo;  // these by the magic keys' masters
    ByActor<VRN_TalkTipPet> mPetTalk;
    Listeners events_;
};
