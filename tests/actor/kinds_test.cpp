// What the kinds of actors do on their own: players, monsters, pets and NPCs.
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "combat/buff.h"
#include "combat/combat_records.h"
#include "combat/skill_data.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/show/audio.h"
#include "engine/show/camera.h"
#include "kit/map_actors.h"
#include "lua/script_fn.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/pet_agent.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/move_base.h"
#include "script/lua_mgr.h"

namespace {

using engine::Vec3;

// Extends the map of MapActors with the settings and effect files that the kinds of actors look
// up, and adds helpers to make actors and to count their effects.
struct Kinds : MapActors {
    void SetUp() override {
        MapActors::SetUp();
        LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1");
        ShipFile("Effect/aura.sceneobject", "{}");
        ShipFile("Effect/scene_vfx/fazhen_vfx.sceneobject", "{}");
    }
    // Returns a new actor of the configuration row `config`, on a pooled model.
    template <class T>
    T* New(int config, ActorType type = AT_MONSTER) {
        // Init comes before AddActorObj, so the manager receives an actor that already has its
        // type, its row and the server ID that NewActor gave it.
        T* actor = NewActor<T>(type);
        actor->Init(type, config, actor->serverID, "");
        CoreEntry::gActorMgr()->AddActorObj(actor);
        return actor;
    }
    // Counts the visible effects on the model whose name begins with `name`.
    static int Shown(const CActorObject* actor, std::string_view name) {
        int count = 0;
        // The walk covers the nodes below the model and skips effects that are switched off.
        // Comparing only the beginning of the name lets "fx_select" match its clone and
        // "fx_select_lv" as well.
        actor->node()->EachBelow(
            [&](engine::Node& node) { count += node.Owner()->Active() && node.Owner()->name.starts_with(name); });
        return count;
    }
};

// ---- monsters

TEST_F(Kinds, ScriptsReadWhatTheRowOfAMonsterSays) {
    // The expected text lists actor type, hit turn, body type and speed. A row with hpCount = 1
    // gives type 3 and the others type 2, whatever the model looks like, except that AT_NON_ATTACK
    // gives 8. bHitTurn is the reverse of the column: hit_turn = 1 reads as false.
    const struct {
        ActorType model;
        const char *row, *expected;
    } kCases[] = {{AT_MONSTER, "chase_speed = 3", "2 true 0 3.0"},
                  {AT_MONSTER, "hpCount = 1, size = 2, hit_turn = 1, chase_speed = 5", "3 false 2 5.0"},
                  {AT_NON_ATTACK, "chase_speed = 4", "8 true 0 4.0"},
                  {AT_LOCAL_PLAYER, "chase_speed = 1", "2 true 0 1.0"},  // a bandit who looks like a player
                  {AT_NPC, "chase_speed = 1", "2 true 0 1.0"},
                  {AT_PET, "chase_speed = 1", "2 true 0 1.0"},
                  {AT_NONE, "chase_speed = 1", "2 true 0 1.0"},
                  {AT_PET, "hpCount = 1", "3 true 0 0.0"}};
    // One case uses AT_NONE as its model, so that number needs a model row, too.
    Row("GetModel", AT_NONE, engine::Format("type = 0, skl = '{0}'", kModel));
    int id = 10;
    for (const auto& [model, row, expected] : kCases) {
        // Each case gets a row of its own, 11 to 18, so no case can read what was loaded for the
        // one before.
        Row("GetMonsterCfg", ++id, row);
        auto* monster = New<CMonsterObject>(id, model);
        EXPECT_EQ(monster->object()->layer, engine::LayerOf("monster")) << "rays that look for monsters find it";
        EXPECT_EQ(monster->m_TeamType, 3);
        ScriptGlobals().Set("monster", engine::Value(monster));
        EXPECT_EQ(LuaMgr::DoString("return table.concat({monster.mActorType, tostring(monster.bHitTurn), "
                                   "monster.BodyType, monster.mBaseAttr.Speed}, ' ')")
                      .at(0)
                      .As<std::string>(),
                  expected)
            << row;
    }
}

TEST_F(Kinds, TowersAreNeitherPolymorphedNorFacedByTheirAttackers) {
    Row("GetMonsterCfg", 11, "is_tower = 1");
    // Kind 1 is an ordinary monster and serves as the counterpart: the same steps must turn the
    // archer and polymorph the target there, and do neither for the tower of kind 11.
    for (const int kind : {1, 11}) {
        auto* target = New<CMonsterObject>(kind);
        auto* archer = New<CMonsterObject>(1);
        target->SetPosition({5, 0, 0});
        archer->OnCastSkill(5, archer->serverID, target->serverID, 0, 0);
        // The target was moved to x = 5, so an archer that turns to it looks nearly along the x
        // axis.
        EXPECT_EQ(archer->node()->forward().x > 0.9f, kind == 1);
        auto polymorph = std::make_shared<VRN_SheepParam>();
        polymorph->keepTime = 3000, polymorph->iState = 1;
        target->OnEnterSheep(polymorph);
        EXPECT_EQ(target->curActorState() == AS_SHEEP, kind == 1);
    }
}

TEST_F(Kinds, RecoverWhenTheirEventNamesThem) {
    Row("GetMonsterCfg", 11, "hpCount = 1, hpNormal = 1");
    auto* boss = New<CMonsterObject>(11);
    boss->SetMaxHp(100);
    // The boss and the player listen to different events, but both compare the number in the event
    // with their own m_nEntity. The number one higher names somebody else and must leave the actor
    // dead.
    for (auto [actor, event] :
         {std::pair<CActorObject*, GameEvent>{boss, GE_PVP_PLAYER_RECOVER}, {player, GE_PLAYER_RECOVER}}) {
        actor->OnDead(0, nullptr);
        Fire(event, actor->m_nEntity + 1);
        EXPECT_TRUE(actor->IsDeath());
        Fire(event, actor->m_nEntity);
        EXPECT_FALSE(actor->IsDeath());
        EXPECT_EQ(actor->curHp(), actor->maxHp());
        // Rays pass through a disabled collider, so a revived actor needs it on to be hit again.
        EXPECT_TRUE(actor->m_allCollider.at(0)->enabled());
    }
}

TEST_F(Kinds, MonstersBeginWithTheHealthAndSpeedOfTheServer) {
    auto* monster = New<CMonsterObject>(1);
    MsgData_sSceneObjectEnterMonster record;
    // The record gives the speed in thousandths, so 7000 becomes 7. Health of 50 out of 90 shows
    // that a monster may enter the scene wounded.
    record.Speed = 7000, record.CurHp = 50, record.MaxHp = 90;
    monster->InitAttr(record);
    EXPECT_FLOAT_EQ(monster->GetSpeed(), 7);
    EXPECT_EQ(monster->curHp(), 50);
    int deaths = 0;
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_DIE, [&](GameEvent, EventArg) { ++deaths; });
    // The first blow takes 49 of 50 and leaves 1, the second takes the rest. The check at the top
    // of the loop runs before each blow, so it also proves that the first one killed nobody.
    for (const int hp : {49, 1}) {
        EXPECT_EQ(deaths, 0);
        auto hit = std::make_shared<VRN_BehitParam>();
        hit->damgageInfo = std::make_shared<VRN_DamageParam>();
        hit->damgageInfo->attackActor = player;
        monster->OnDamage(hp, 0, false, hit);
    }
    EXPECT_EQ(deaths, 1);
}

TEST_F(Kinds, ActorsAreAsWideAsTheirColliders) {
    // Format replaces only the numbered placeholders; the other braces belong to the JSON and
    // stay.
    constexpr const char* kBody = R"({"components": [{"class": "{0}", "fields": {"{1}": {2}}}]})";
    // The expected widths include the scale of 2 that the loop sets. A capsule radius of 0.7 gives
    // 1.4, and for the box 4 matches its z size of 2 times the scale. A body without a collider
    // gets 0.5, which is not scaled.
    const std::pair<std::string, float> kCases[] = {
        {engine::Format(kBody, "CapsuleCollider", "radius", "0.7"), 1.4f},
        {engine::Format(kBody, "BoxCollider", "size", "[3, 9, 2]"), 4},
        {"{}", 0.5f}};
    int model = 200;
    for (const auto& [body, radius] : kCases) {
        // Each case has a new path and a new model number, so it can't receive a body loaded or
        // pooled for an earlier case.
        ShipFile(engine::Format("Model/body{0}.sceneobject", ++model), body);
        Row("GetModel", model, engine::Format("type = 2, skl = 'Model/body{0}'", model));
        CActorObject* monster = New<CMonsterObject>(1, ActorType(model));
        monster->node()->SetLocalScale(Vec3(2));
        EXPECT_FLOAT_EQ(monster->GetColliderRadius(), radius) << body;
    }
    player->node()->SetLocalScale(Vec3(2));
    EXPECT_FLOAT_EQ(player->GetColliderRadius(), 1);
}

// A monster's clips stand still while nobody sees it.
TEST_F(Kinds, ModelsMoveAgainInTheirNextLife) {
    auto* monster = New<CMonsterObject>(1);
    engine::SceneObject* model = monster->object();
    ShipClip("walk", 1, true);
    monster->PlayAction("walk");
    // Switching the component off by hand puts the model into the state it has while unseen, just
    // before it goes back to the pool.
    model->Get<engine::ClipPlayer>()->SetEnabled(false);
    monster->RecycleObj();
    // Both actors ask for the model AT_MONSTER, so the NPC gets the monster's old one. The test
    // depends on this: with another model, the checks below would say nothing about reuse.
    EXPECT_EQ(New<CNpcObject>(1, AT_MONSTER)->object(), model);
    EXPECT_TRUE(model->Get<engine::ClipPlayer>()->enabled());
    EXPECT_FALSE(model->Get<engine::ClipPlayer>()->IsPlaying("walk"));

    // This model is shipped with its ClipPlayer switched off and has had no earlier life, so it
    // must be switched on when an actor begins, not only when one is recycled.
    ShipFile("Model/statue.sceneobject", R"({"components": [{"class": "ClipPlayer", "enabled": false}]})");
    Row("GetModel", 200, "type = 3, skl = 'Model/statue'");
    EXPECT_TRUE(New<CMonsterObject>(1, ActorType(200))->Get<engine::ClipPlayer>()->enabled()) << "a boss";
}

// Monsters may look like players, and players turn into monsters. The tags of their models don't fit then.
TEST_F(Kinds, TapsSelectEnemiesWhateverTheyLookLike) {
    engine::NewObject("camera")->Add<engine::Camera>()->object()->tag = "MainCamera";
    Row("GetMonsterCfg", 11, "hpCount = 1");
    int model = 200;
    for (const char* tag : {"player", "monster", "npc"}) {
        SCOPED_TRACE(tag);
        ShipFile(engine::Format("Model/{0}.sceneobject", tag),
                 engine::Format(R"({"template": "{0}", "tag": "{1}"})", kModel, tag));
        Row("GetModel", ++model, engine::Format("type = 4, skl = 'Model/{0}'", tag));
        // Clears the selection first, so that a target left from an earlier call can't pass for a
        // hit. The event then carries what a tap delivers: the point in the world and the object
        // there.
        const auto isSelectedByATap = [&](CActorObject* actor) {
            player->SelectTarget(nullptr);
            Fire(GE_TOUCH_CLICK_OUT_UI, [&](EventParameter& p) {
                p.objParameter = engine::Value(actor->GetPosition());
                p.goParameter = actor->object();
            });
            return player->m_SelectTargetObject == actor;
        };
        // Two monsters, one of them with hpCount = 1, and another player must be selectable under
        // each of the three tags, so the decision can't rest on the tag.
        EXPECT_TRUE(isSelectedByATap(New<CMonsterObject>(1, ActorType(model))));
        EXPECT_TRUE(isSelectedByATap(New<CMonsterObject>(11, ActorType(model))));
        EXPECT_TRUE(isSelectedByATap(New<VRN_COtherPlayer>(1, ActorType(model))));
        // The reverse case: a body of the local player tagged as a monster or an NPC must still be
        // recognised as the player's own and not become a target.
        auto* self = New<CPlayerObject>(1, ActorType(model));
        EXPECT_FALSE(isSelectedByATap(self));
        EXPECT_TRUE(self->IsLocalPlayer());
    }
}

// ---- NPCs and pets

TEST_F(Kinds, NpcsWhoLookLikePlayersAreNone) {
    // The type asks for the looks of the local player, but the class decides: the object is tagged
    // as an NPC and doesn't count as the main player.
    auto* npc = New<CNpcObject>(1, AT_LOCAL_PLAYER);
    EXPECT_FALSE(npc->IsMainPlayer());
    EXPECT_EQ(npc->object()->tag, "npc");
    // With no health left, the revival has something to restore. Neither way of reviving may
    // remove the NPC from the manager, which the last check looks up by server ID.
    npc->SetCurHp(0);
    npc->ForceToRevive();  // a script may do so
    EXPECT_EQ(npc->curHp(), npc->maxHp());
    npc->DoRevive();
    EXPECT_TRUE(npc->object()->Active() && npc->mVisiable);
    EXPECT_EQ(CoreEntry::gActorMgr()->GetActorByServerID(npc->serverID), npc);
}

TEST_F(Kinds, OnlyActivityNpcsStandOnACircle) {
    Row("GetNPCCfg", 11, "type = 1");
    Row("GetNPCCfg", 12, "type = 12");
    // The order matters: the second NPC must not inherit the circle of the first, and the third
    // must get one again although the life before it had none.
    for (const int type : {12, 1, 12}) {  // on the same pooled model
        auto* npc = New<CNpcObject>(type == 12 ? 12 : 11, AT_NPC);
        const int circles = type == 12;
        EXPECT_EQ(npc->m_TeamType, 2);
        EXPECT_EQ(Shown(npc, "fazhen"), circles);
        npc->HideSelf();
        EXPECT_EQ(Shown(npc, "fazhen"), 0);
        // Showing the NPC again must bring back the circle only where there was one; type 1 stays
        // without.
        npc->ShowSelf();
        EXPECT_EQ(Shown(npc, "fazhen"), circles);
        // The Step lets the recycling finish, so that the next round can take the model from the
        // pool.
        npc->SetToRecycle();
        Step();
    }
}

TEST_F(Kinds, PetsHaveTheEffectOfTheirQuality) {
    // Only quality 2 has an effect, so kind 12 glows and kind 11 doesn't.
    Row("GetHeroEffectCfg", 2, "effect = 'Effect/aura'");
    Row("GetHeroCfg", 11, "quality_level = 1");
    Row("GetHeroCfg", 12, "quality_level = 2");
    // As with the circles of NPCs, the middle round checks that a reused model loses its aura. The
    // second pet is there at the same time to show that each has an aura of its own.
    for (const int config : {12, 11, 12}) {
        auto* first = New<CPetObject>(config, AT_PET);
        auto* second = New<CPetObject>(12, AT_PET);
        EXPECT_EQ(Shown(first, "aura"), config == 12);
        EXPECT_EQ(Shown(second, "aura"), 1);
        first->HideSelf();
        EXPECT_EQ(Shown(first, "aura"), 0);
        first->ShowSelf();
        EXPECT_EQ(Shown(first, "aura"), config == 12);
        first->SetToRecycle();
        second->SetToRecycle();
        Step();
    }
}

TEST_F(Kinds, PetsAreHiddenWithTheirMaster) {
    ShipFile("Effect/common/fx_select_lv.sceneobject", "{}");
    ShipFile("Effect/circle.sceneobject", "{}");
    // Each table has a single row, number 1. ZhenFa 1 leads to model 1, and that model is the
    // circle shipped above.
    LuaMgr::DoString(R"(
        Rows.GetCommonCfg.t_zhenfa = {{ui_show_sen = 1}}
        Rows.GetCommonCfg.t_model = {{skl = 'Effect/circle'}})");
    auto* master = New<VRN_COtherPlayer>(1, AT_REMOTE_PLAYER);
    int bars = 0;
    // Listens before the pet is made, because the bar is announced while it is being set up.
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg) { ++bars; });
    auto* pet = New<CPetObject>(1, AT_PET);
    EXPECT_GE(bars, 1) << "which shows its name";
    pet->SetMaster(master);
    master->m_BaseAttr->ZhenFa = 1;
    master->ChangeZhenFa(1);
    // The second round shows that hiding and showing can be repeated: the marker must be there
    // exactly once again, not twice.
    for (int times = 0; times < 2; ++times) {
        master->HideModel();
        EXPECT_FALSE(pet->mVisiable);
        EXPECT_EQ(Shown(master, "fx_select"), 1) << "a marker shows where the player is";
        master->ShowModel();
        EXPECT_TRUE(pet->mVisiable);
        EXPECT_EQ(Shown(master, "fx_select"), 0);
        // Unlike HideModel, this leaves the master's mVisiable true and hides only what is seen:
        // the body under Bip001, the circle and the pet. ShowModel has to undo both kinds of
        // hiding.
        master->HideModelEffect();
        EXPECT_FALSE(pet->mVisiable || Shown(master, "circle") || Shown(master, "Bip001"));
        EXPECT_TRUE(master->mVisiable);
        master->ShowModel();
        EXPECT_TRUE(pet->mVisiable && Shown(master, "circle") && Shown(master, "Bip001"));
    }
    master->OnStealthState(true, false);
    master->HideModel();
    EXPECT_EQ(Shown(master, "fx_select"), 0) << "nobody sees where a player in stealth is";
    // The model is shown again while the stealth lasts, and yet the pets must stay hidden: for
    // them, stealth outweighs ShowModel.
    master->ShowModel();
    Row("GetHeroCfg", 12, "quality_level = 4");
    auto* noble = New<CPetObject>(12, AT_PET);  // otherwise always shown
    noble->SetMaster(master);
    Step();
    // This covers both orders: the first pet was there when the stealth began, while the noble one
    // joined a master who was already hidden.
    EXPECT_FALSE(pet->mVisiable || noble->mVisiable);
    master->OnStealthState(false, false);
    Step();
    EXPECT_TRUE(pet->mVisiable && noble->mVisiable);
}

TEST_F(Kinds, PetsStayTheSameInAnotherBody) {
    auto* old = New<CPetObject>(1, AT_PET);
    // These values differ from what a new pet would have, so finding them on the other body proves
    // that they were carried over.
    old->SetPosition({4, 0, 5});
    old->m_starlevel = 3;
    old->m_BaseAttr->SetSpeed(7);
    old->SetCurHp(30);
    old->HideSelf();
    auto* pet = New<CPetObject>(1, AT_PET);
    int bars = 0;
    // Added after both pets exist, so that only bars caused by TakeOver are counted.
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg) { ++bars; });
    // The reference turns false when its actor is gone, which shows that TakeOver also ends the
    // old body. Don't use the old pet after that call.
    const ActorRef before = old;
    pet->TakeOver(*old);
    EXPECT_FALSE(before);
    EXPECT_FALSE(pet->mVisiable);
    EXPECT_EQ(bars, 0) << "a hidden pet shows no name";
    EXPECT_EQ(pet->GetPosition(), Vec3(4, 0, 5));
    EXPECT_EQ(pet->m_starlevel, 3);
    EXPECT_EQ(pet->GetSpeed(), 7);
    EXPECT_EQ(pet->curHp(), 30);
    EXPECT_EQ(pet->m_TeamType, player->m_TeamType);
}

// The local player keeps everything, too: a morph must not end a fight.
TEST_F(Kinds, PlayersStayTheSameInAnotherBody) {
    // Skill 1 belongs to cooldown group 4. The cooldown set below is for that group, so
    // IsInShareCDTime(1) holds only if the group's time moves to the new body.
    Row("GetSkillTable", 1, "group_cd_id = 4");
    Row("GetBuffTable", 1, "id = 1, buff_type = 1");
    CActorObject* target = NewActor(AT_MONSTER);
    const auto buff = std::make_shared<BuffData>();
    buff->BufferInstanceID = 5, buff->buffType = 1, buff->Life = 3000;
    player->Addbuff(buff, player, false);
    player->SelectTarget(target);
    player->m_curHP = 30;
    player->SetShareCoolDownTime(1, 4, 3000);
    int begun = 0;
    bool isFree = false;
    player->isRideAni = true;
    // The order refuses to begin until isFree is set, and then counts its start; the short circuit
    // keeps refused attempts out of the count. It is given to the old body and has to begin
    // exactly once, on the new one.
    player->TakeOrder([&] { return isFree && ++begun; });
    auto* shape = New<CPlayerObject>(1, AT_PVP_PLAYER);
    int updates = 0;
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg event) {
        // Adds 1 only for events that carry the health of the new body, so an update for the old
        // one doesn't count.
        updates += event->objParameter.As<std::shared_ptr<VRN_PlayerHP>>() == shape->mHealth;
    });
    shape->TakeOver(*player);
    EXPECT_GE(updates, 1);
    EXPECT_EQ(shape->m_SelectTargetObject, target);
    EXPECT_EQ(shape->m_curHP, 30);
    EXPECT_TRUE(shape->IsInShareCDTime(1));
    EXPECT_TRUE(shape->GetBuff(5));
    EXPECT_EQ(begun, 0);
    isFree = true;
    Step();
    EXPECT_EQ(begun, 1);
}

TEST_F(Kinds, PetsChangeTheirSpeedGradually) {
    auto* pet = New<CPetObject>(1, AT_PET);
    // Sets the speed at once, which gives the gradual change below a known start of 4.
    pet->InitSpeed(4);
    std::vector<std::shared_ptr<MsgData_sClientAttr>> changes;
    // Stat 35 is the speed and 19 the current health. The speed is given in whole units here, not
    // in thousandths as when a monster enters the scene.
    for (const auto& [stat, value] : {std::pair(35, 8), {19, 60}}) {
        changes.push_back(std::make_shared<MsgData_sClientAttr>());
        changes.back()->AttrType = i8(stat), changes.back()->AttrValue = value;
    }
    pet->UpdateAttr(changes);
    // Health applies immediately, while the speed is still 4 in the same frame.
    EXPECT_EQ(pet->curHp(), 60);
    EXPECT_EQ(pet->GetSpeed(), 4);
    Step(0.2);
    // The tolerance admits 4.1 to 7.9: after 0.2 seconds the speed has left 4 but hasn't reached
    // 8.
    EXPECT_NEAR(pet->GetSpeed(), 6, 1.9f);
    Step(2);
    EXPECT_NEAR(pet->GetSpeed(), 8, 0.01f);
    // Together with the steps above this makes 0.2 + 2 + 8.5 = 10.7 seconds, just past the limit.
    Step(8.5);
    EXPECT_TRUE(pet->IsPlayingAction("idle")) << "after ten seconds";
}

// The server moves most pets. A script that wants to lead one itself adds an agent, which walks to the master.
TEST_F(Kinds, ScriptsLeadPetsWhoseModelsHaveAnAgent) {
    auto* pet = New<CPetObject>(1, AT_PET);
    EXPECT_FALSE(pet->PetAgent());
    // Adding the component isn't enough: the pet learns of it through InitPetAgent. The agent
    // stays disabled there, so the pet isn't led until somebody enables it.
    auto* agent = pet->object()->Add<VRN_PetAgent>();
    pet->InitPetAgent();
    EXPECT_EQ(pet->PetAgent(), agent);
    EXPECT_FALSE(agent->enabled());
}

TEST_F(Kinds, OnlyTheLocalPlayersRevivalHasAnEffect) {
    // The tag makes the effect easy to find, as it need not hang below the player's model.
    ShipFile("Effect/skill/buff/fx_buff_fuhuo.sceneobject", R"({"tag": "revival"})");
    const auto shown = [] { return engine::FindAllTagged("revival").size(); };
    NewActor(AT_REMOTE_PLAYER)->StartRevive();
    EXPECT_EQ(shown(), 0u);
    player->StartRevive();
    // The effect is still there after 1.8 seconds and gone after 2.2, so its life ends in between.
    Step(1.8);
    ASSERT_EQ(shown(), 1u);
    EXPECT_EQ(engine::FindTagged("revival")->node()->position(), player->GetPosition());
    Step(0.4);
    EXPECT_EQ(shown(), 0u);
}

TEST_F(Kinds, BuffsRunOutOnEveryKindOfActor) {
    Row("GetBuffTable", 1, "id = 1, buff_type = 1");
    for (CActorObject* actor : std::initializer_list<CActorObject*>{
             New<CMonsterObject>(1), New<CNpcObject>(1, AT_NPC), New<CPetObject>(1, AT_PET),
             New<VRN_COtherPlayer>(1, AT_REMOTE_PLAYER), player}) {
        // The living round must come first, because nothing revives the actor between the two.
        // Both use instance 5, so the first buff has to be gone before the second is added.
        for (const bool dies : {false, true}) {
            const auto buff = std::make_shared<BuffData>();
            buff->BufferInstanceID = 5, buff->buffType = 1, buff->Life = 1000;
            actor->Addbuff(buff, actor, false);
            if (dies) actor->OnDead(0, nullptr);
            // The buff lasts 1000 milliseconds: it is there after 0.8 seconds and due to end
            // before 1.2.
            Step(0.8);
            EXPECT_TRUE(actor->GetBuff(5));
            Step(0.4);
            // On a living actor the buff ends by itself. A dead actor keeps it until it is removed
            // explicitly, so the list is empty exactly when the actor lives.
            EXPECT_EQ(actor->GetBufflist().empty(), !actor->IsDeath()) << actor->m_ActorType;
            actor->RemoveBuff(5);  // the server ends it
            Step();
            EXPECT_TRUE(actor->GetBufflist().empty()) << actor->m_ActorType << dies;
        }
    }
}

// ---- the local player

TEST_F(Kinds, ThePlayerAttacksNobodyAfterAnotherOrder) {
    Row("GetSkillTable", 1, "showtype = 3, min_dispk = 3, min_dis = 2");
    // Each order leads away along x, while the monster stands straight ahead along z. The final x
    // therefore tells whether the player followed the order or kept going for the target.
    const std::pair<const char*, std::function<void()>> kOrders[] = {
        {"point",
         [&] {
             player->MoveToPos({8.5f, 0, 1.5f}, true);
         }},
        {"friend",
         [&] {
             player->MoveToActor(NewActor(AT_NPC, {8.5f, 0, 1.5f}), true);
         }},
        {"joystick", [&] {
             Step(1);  // at first, the run to a target ignores the joystick
             player->PlayerMoveToDir({1, 0, 0});
             Step(1);
             player->PlayerStopMove();
         }}};
    for (const auto& [name, order] : kOrders) {
        SCOPED_TRACE(name);
        player->SetPosition({1.5f, 0, 1.5f});
        player->SelectTarget(NewActor(AT_MONSTER, {1.5f, 0, 18}));
        player->OnRunToAttack(1);
        player->PlayerStopMove();  // the finger that has steered the player until now leaves the joystick
        Step(0.5);
        // From z = 1.5 the player must have come past 2. Otherwise the attack run never began, and
        // the order would have nothing to interrupt.
        ASSERT_GT(player->GetPosition().z, 2);
        order();
        // Six seconds are enough to finish the order and to turn back to the monster if the attack
        // were still pending. Standing still at the end rules that out.
        Step(6);
        EXPECT_EQ(player->curActorState(), AS_STAND);
        EXPECT_GT(player->GetPosition().x, 2.5f);
    }
}

TEST_F(Kinds, APlayerWithWingsFliesAfterRunningForAWhile) {
    for (const char* clip : {"stand", "run", "attack_run", "attack_stand", "fly_run", "fly_stand"})
        ShipClip(clip, 1, true);
    ShipFile("Model/hero/wing.sceneobject", R"({"components": [{"class": "ClipPlayer"}]})");
    for (const int wing : {203, 204}) Row("GetModel", wing, "skl = 'Model/hero/wing'");
    // Row 404 holds the seconds of running before the flight. With 2, a run of 1.5 seconds stays
    // on the ground and one of 2.5 doesn't.
    Row("GetConsts", 404, "fval = 2");
    // The comma operator lets the time pass first and then reads the clip.
    const auto clipAfter = [&](double seconds) { return Step(seconds), player->GetCurPlayAction(); };
    const auto run = [&](float z) { player->MoveToPos({1.5f, 0, z}, true); };
    run(18.5f);
    EXPECT_EQ(clipAfter(3), "run") << "without wings";
    player->StopMove(true);
    player->ChangeWing(203);
    run(1.5f);
    EXPECT_EQ(clipAfter(1.5), "run");
    player->StopMove(true);
    // The player has now run 1.5 seconds twice, 3 in all, but only the time since the last stop
    // counts. One more second makes 2.5 and starts the flight.
    run(18.5f);
    EXPECT_EQ(clipAfter(1.5), "run") << "the time begins again";
    EXPECT_EQ(clipAfter(1), "fly_run");
    // Reads mWing anew in each call, because ChangeWing replaces the object. The wings have clips
    // of their own and beat with "run" while the player moves.
    const auto beat = [&] { return player->mWing->Get<engine::ClipPlayer>()->IsPlaying("run"); };
    player->ChangeWing(204);
    EXPECT_EQ(clipAfter(0.1), "fly_run") << "the player flies on with other wings";
    EXPECT_TRUE(beat());
    player->StopMove(true);
    EXPECT_EQ(clipAfter(0.1), "fly_stand");
    // Changing wings in the air while standing must not start the beat on the new pair.
    player->ChangeWing(203);
    EXPECT_EQ(clipAfter(0.1), "fly_stand");
    EXPECT_FALSE(beat());
    // Model 0 means no wings. It ends the flight, so the next pair needs another full run before
    // it carries the player.
    player->ChangeWing(0);
    player->ChangeWing(203);
    EXPECT_EQ(clipAfter(0.1), "stand") << "the player landed when the wings were taken off";
    run(1.5f);
    EXPECT_EQ(clipAfter(2.5), "fly_run");
    player->CastAnySkill(1);
    player->SkillEnd(1);
    EXPECT_EQ(clipAfter(0.1), "attack_stand") << "a fight ends the flight";
}

TEST_F(Kinds, ScriptsHearHowFarThePlayerHasWalked) {
    Step();
    // The list begins with the starting place, so the way to the first event is measured as well.
    std::vector<Vec3> places{player->GetPosition()};
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_MOVE_POSITION, [&](GameEvent, EventArg event) {
        places.push_back(event->objParameter.As<Vec3>());
    });
    player->MoveToPos({7.5f, 0, 7.5f}, true);
    Step(4);
    ASSERT_GE(places.size(), 8u);
    for (std::size_t i = 1; i < places.size(); ++i)
        EXPECT_NEAR(engine::Distance(places[i], places[i - 1]), 0.75, 0.1);
}

TEST_F(Kinds, SelectedTargetsMayBeTwiceAsFarInDungeons) {
    LuaMgr::DoString("ConfigData.MapConfig.DungeonType = {5} Rows.GetNameConsts.monsterDistance.val1 = 14");
    // Made after the scripts change the settings, so this player can't hold the earlier ones.
    player = New<CPlayerObject>(1, AT_LOCAL_PLAYER);
    // With a limit of 14, a target at 13 is kept on map type 1 and one at 15 is dropped. Type 5 is
    // a dungeon and doubles the limit to 28: 15 and 27 are kept, 29 is not.
    for (const auto& [type, distance, isKept] :
         {std::tuple{1, 13, true}, {1, 15, false}, {5, 15, true}, {5, 27, true}, {5, 29, false}}) {
        Row("GetMapCfg", 1, engine::Format("path = 'grid', type = {0}", type));
        CActorObject* target = NewActor(AT_MONSTER, player->GetPosition() + Vec3(0, 0, distance));
        player->SelectTarget(target);
        Step(1.1);
        EXPECT_EQ(player->m_SelectTargetObject == target, isKept) << type << distance;
    }
}

TEST_F(Kinds, ThePlayerFindsTheNearestEnemyInSight) {
    // Makes factions 1 and 2 enemies; without different factions the monsters would be no targets
    // here.
    Row("GetCampCfg", 1, "faction1 = 1, faction2 = 2");
    player->mFaction = 1;
    player->SetPosition({8.5f, 0, 1.5f});
    const auto add = [&](int kind, Vec3 at) {
        auto* monster = New<CMonsterObject>(kind);
        monster->mFaction = 2;
        monster->SetPosition(at);
        return monster;
    };
    CActorObject* hidden = add(1, {11.5f, 0, 1.5f});  // behind the wall
    // The two searches differ when nobody is in sight: AutoSelTarget gives up, while FindTarget
    // settles for the enemy behind the wall.
    EXPECT_FALSE(player->AutoSelTarget(10));
    EXPECT_EQ(player->FindTarget(10, 0), hidden);
    CActorObject *wolf = add(1, {8.5f, 0, 6.5f}), *boar = add(2, {8.5f, 0, 8.5f});
    // The hidden monster is only 3 units away and the wolf 5, so sight counts before distance.
    // Between the two visible ones, the wolf at 5 beats the boar at 7.
    EXPECT_EQ(player->AutoSelTarget(10), wolf);

    std::vector<CActorObject*> bars;
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg event) {
        bars.push_back(event->objParameter.As<std::shared_ptr<VRN_PlayerHP>>()->Actor());
    });
    EXPECT_EQ(player->FindTarget(10, 0), wolf);
    EXPECT_EQ(player->m_SelectTargetObject, wolf);
    EXPECT_EQ(bars, std::vector{wolf}) << "shows the health of the new target";
    // Clears the selection, so that CheckSkillTarget has to search for itself instead of keeping
    // the wolf.
    player->SelectTarget(nullptr);
    player->CheckSkillTarget();
    EXPECT_EQ(player->m_SelectTargetObject, wolf) << "for a skill, too";

    ScriptGlobals().Set("player", engine::Value(player));
    // The wolf is nearer, but the last argument limits the search to one configuration, which only
    // the boar has.
    const auto nearest = LuaMgr::DoString(
        "return player:GetNearestActor(CoreEntry.gActorMgr:GetAllMonsterActors(), 10, true, 2)");  // of kind 2
    EXPECT_EQ(nearest.at(0).As<CActorObject*>(), boar);
}

TEST_F(Kinds, ScriptsHearWhenThePlayerStopsOnTheWayToAQuest) {
    int told = 0;
    CoreEntry::gEventMgr()->AddListener(GE_CC_CurMoveState, [&](GameEvent, EventArg) { ++told; });
    for (const bool isOnQuest : {false, true}) {
        TaskMgr::Instance()->bRunAndTasking = isOnQuest;
        player->MoveToPos({1.5f, 0, 8.5f}, true);
        Step(0.5);
        // Starting to move may be announced, too. The reset leaves only what StopMove itself
        // sends: one event on the way to a quest and none otherwise.
        told = 0;
        player->StopMove(true);
        EXPECT_EQ(told, isOnQuest);
    }
}

TEST_F(Kinds, ThePlayerGlowsOnANewLevelAndInNewEquipment) {
    ShipFile("Effect/skill/buff/fx_buff_shengji.sceneobject", "{}");
    // The template's own name gives Shown a prefix to look for, independent of the path in
    // EqupChangeEffect.
    ShipFile(CPlayerObject::EqupChangeEffect + ".sceneobject", R"({"name": "fx_glow"})");
    Row("GetAudioDesc", 900007, "triggerRatio = 100, fileName_0 = 'sound/level'");
    ShipFile("sound/level.sound", R"({"kind": "audioclip", "length": 1})");
    // The second level shows that the effect and the sound can start again after the first has
    // ended.
    for (int level = 0; level < 2; ++level) {
        const std::size_t sounds = engine::Audio::Started().size();
        Fire(GE_PLAYER_LV);
        EXPECT_GT(engine::Audio::Started().size(), sounds);
        // Visible after 1.4 seconds and gone after 1.6, so the effect lasts about 1.5.
        Step(1.4);
        EXPECT_EQ(Shown(player, "fx_buff_shengji"), 1);
        Step(0.2);
        EXPECT_EQ(Shown(player, "fx_buff_shengji"), 0);
    }
    for (int piece = 0; piece < 3; ++piece) player->ShowEquipChange();
    Step();
    EXPECT_EQ(Shown(player, "fx_glow"), 1) << "several pieces at once glow like one";
}

TEST_F(Kinds, InDungeonsAnIdlePlayerBeginsToFight) {
    LuaMgr::DoString("ConfigData.MapConfig.DungeonType = {5, 60}");
    // The setting has to be reloaded before the next player is made, since that player takes its
    // waiting time from it.
    Ship("AUTO_PLAYER_TIME = 7");
    CommonSetting::Instance()->ReLoadClientSettingData();
    auto* next = New<CPlayerObject>(1, AT_LOCAL_PLAYER);
    EXPECT_EQ(next->m_auto_player_time, 7);
    // Removes the extra player, so that it can't stand idle beside the one under test and start
    // the fight instead.
    next->SetToRecycle();
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    // The columns are the map type, whether the player runs, and whether the fight begins. Type 60
    // is in the list of dungeons, too, and yet nothing begins there, so being a dungeon isn't
    // enough.
    for (const auto& [type, runs, begins] :
         {std::tuple{1, false, false}, {5, false, true}, {5, true, false}, {60, false, false}}) {
        SCOPED_TRACE(engine::Format("{0} {1}", type, runs));
        Row("GetMapCfg", 1, engine::Format("path = 'grid', type = {0}", type));
        MapMgr::Instance()->m_curMapConfigType = type;
        for (const bool fought : {false, true}) {  // for some seconds after an attack, the player runs differently
            // A wait of 3 seconds lets the checks at 2.9 and 3.1 lie just before and just after
            // it. Both values are set again in each round, as the round before used up some of the
            // time.
            player->AUTO_PLAYER_TIME = player->m_auto_player_time = 3;
            player->SetPosition({1.5f, 0, 1.5f});
            player->m_IsInAttack = fought;
            player->m_AttackCD = 10;
            if (runs) player->MoveToPos({1.5f, 0, 18.5f}, true);
            Step(2.9);
            EXPECT_FALSE(fight.AutoFight());
            Step(0.2);
            EXPECT_EQ(fight.AutoFight(), begins) << fought;
            // The manager is shared by the rounds: a fight left on would fail the first check of
            // the next one.
            fight.SetAutoFight(false);
            player->StopMove(true);
        }
    }
}

// `NavigateTo` moves only the model, without a message to the server. `setMainPlayer` ends this.
TEST_F(Kinds, ThePlayerWalksAsUsualAfterNavigateTo) {
    // Without a fight, the clips must follow this movement as well: run on the way, stand on
    // arrival and idle after some more seconds.
    player->NavigateTo({7, 0, 1.5f});
    Step(0.5);
    EXPECT_EQ(player->GetCurPlayAction(), "run");
    Step(5);
    EXPECT_EQ(player->GetCurPlayAction(), "stand");
    Step(5);
    EXPECT_EQ(player->GetCurPlayAction(), "idle");
    player->setMainPlayer(true);
    // After setMainPlayer the ordinary movement must work again, which its status shows: running
    // after the order and stopped after StopMove.
    EXPECT_TRUE(player->MoveToPos({5, 0, 1.5f}, true));
    EXPECT_NE(player->m_move->Status(), MoveStatus::Stopped);
    player->StopMove(true);
    EXPECT_EQ(player->m_move->Status(), MoveStatus::Stopped);
}

TEST_F(Kinds, KeysSteerThePlayer) {
    using engine::Key;
    // Holds a key for 25 frames and returns the distance walked and the angle turned.
    // OnAccelerator is called by hand after each frame, as it is what reads the keys here.
    const auto press = [&](Key key) {
        const Vec3 from = player->GetPosition();
        const float angle = player->node()->eulerAngles().y;
        engine::Input::FeedKey(key, true);
        for (int frame = 0; frame < 25; ++frame) {  // half a second
            Step();
            player->OnAccelerator();
        }
        engine::Input::FeedKey(key, false);
        player->StopMove(true);
        Step();
        return std::pair(engine::Distance(from, player->GetPosition()),
                         std::remainder(player->node()->eulerAngles().y - angle, 360.0f));
    };
    const auto [steps, noTurn] = press(Key::W);
    EXPECT_GT(steps, 1);
    EXPECT_NEAR(noTurn, 0, 1);
    // A, S and D only turn the player on the spot: 50 degrees in half a second, to the left for A
    // and S and to the right for D.
    for (auto [key, turn] : {std::pair{Key::A, -50}, {Key::S, -50}, {Key::D, 50}}) {
        const auto [walked, turned] = press(key);
        EXPECT_EQ(walked, 0);
        EXPECT_NEAR(turned, turn, 5);
    }
}

TEST_F(Kinds, LearntSkillsAreOnTheButtonsOfTheirGroups) {
    PlayerData::Instance()->SkillData().Skills = {{10, 1001}, {20, 2001}, {30, 3001}, {40, 4001}};
    // Groups 10 and 40 compete for button 3, and button 0 means that group 20 has none. Only two
    // buttons should therefore be announced.
    for (auto [group, button] : {std::pair{10, 3}, {20, 0}, {30, 1}, {40, 3}})
        Row("GetSkillGroupIndexTable", group, engine::Format("bindSkillButtonID = {0}", button));
    std::string bound;
    CoreEntry::gEventMgr()->AddListener(GE_EU_ONSETSKILLID, [&](GameEvent, EventArg event) {
        // Writes each announcement as button:skill, so the text also shows the order and any
        // repetition.
        bound += engine::Format("{0}:{1} ", event->intParameter, event->intParameter1);
    });
    // ReBindSkill works out the assignment and RebindSkillButton announces it, so they are called
    // in this order.
    player->ReBindSkill();
    player->RebindSkillButton();
    EXPECT_EQ(bound, "3:4001 1:3001 ") << "the later group takes the button";
    PlayerData::Instance()->SkillData().Skills = {{30, 3001}};
    // Emptied before the skills are bound again, so that a leftover skill 4001 on button 3 would
    // show up in the text.
    bound.clear();
    player->ReBindSkill();
    player->RebindSkillButton();
    EXPECT_EQ(bound, "1:3001 ") << "the player has lost the other skills";
    // Both levels of the skill name group 30. Through it the new id 3002 finds button 1 in
    // OnSkillLevelUp, without the two calls above.
    for (const int skill : {3001, 3002}) Row("GetSkillTable", skill, "group_id = 30");
    bound.clear();
    MsgData_sSkillLevelUp up;
    up.OldID = 3001, up.NewID = 3002;
    PlayerData::Instance()->SkillData().OnSkillLevelUp(up);
    EXPECT_EQ(bound, "1:3002 ");
}

TEST_F(Kinds, TheRingIsOnEverySelectedActorButCarts) {
    // There are two rings, and the prefix "fx_select" counts either of them.
    for (const char* ring : {"fx_select", "fx_select_lv"})
        ShipFile(engine::Format("Effect/common/{0}.sceneobject", ring), "{}");
    int told = 0;
    CoreEntry::gEventMgr()->AddListener(GE_SELECT_TARGET, [&](GameEvent, EventArg) { ++told; });
    for (const ActorType type : {AT_MONSTER, AT_MECHANICS, AT_NPC}) {
        CActorObject* actor = NewActor(type);
        told = 0;
        player->SelectTarget(actor);
        // A cart can be the target, but it gets no ring and no event.
        EXPECT_EQ(Shown(actor, "fx_select"), type != AT_MECHANICS) << type;
        EXPECT_EQ(told, type != AT_MECHANICS);
        EXPECT_EQ(player->m_SelectTargetObject, actor);
        told = 0;
        Step(2.5);
        EXPECT_EQ(told, 0) << "the target stays the same";
        const engine::Node* ring = actor->node()->DeepFindChild("fx_select(Clone)");
        // The ring is null for carts, so the place is checked only where one was found.
        EXPECT_TRUE(!ring || ring->localPosition() == Vec3(0, 0.1f, 0)) << "above the ground";
        player->SelectTarget(nullptr);
        EXPECT_EQ(Shown(actor, "fx_select"), 0);
    }
}

TEST_F(Kinds, TheLocalPlayerHasAHeadBar) {
    // The listener shares ownership of the counter, so the count lives as long as the listener
    // does, even past the end of the test body.
    const auto bars = std::make_shared<int>(0);
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [=](GameEvent, EventArg) { ++*bars; });
    New<CPlayerObject>(1, AT_LOCAL_PLAYER);
    EXPECT_GE(*bars, 1);
}

TEST_F(Kinds, AnArrowMarksTheGoalOnTheWay) {
    ShipFile("Effect/scence/uf_zhilingjiantou.sceneobject", "{}");
    const auto isMarked = [] { return bool(engine::Find("uf_zhilingjiantou(Clone)")); };
    // The second round leads back to 1.5 in the state after a fight, in which the player runs
    // differently; the arrow must go away on arrival there as well.
    for (const float x : {3.5f, 1.5f}) {
        player->m_IsInAttack = x == 1.5f;  // as after a fight
        player->m_AttackCD = 10;
        player->MoveToPos({x, 0, 1.5f}, true);
        // Must follow MoveToPos, because a new order removes the arrow, as the end of this test
        // shows.
        player->ShowMoveArrow({x, 0, 1.5f});
        Step(0.2);
        EXPECT_TRUE(isMarked());
        Step(1);
        EXPECT_FALSE(isMarked()) << "the player has arrived";
    }
    player->MoveToPos({8.5f, 0, 1.5f}, true);
    player->ShowMoveArrow({8.5f, 0, 1.5f});
    // No time passes before the check: the arrow has to vanish with the order itself, not on
    // arrival.
    player->MoveToPos({1.5f, 0, 8.5f}, true);
    EXPECT_FALSE(isMarked()) << "the player goes elsewhere";
}

}  // namespace
