// Objects appear and disappear with the server's enter and leave messages.
#include <map>

#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/dungeons/fuben_time_down.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/player_data.h"
#include "combat/buff_mgr.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "hud/hud_pool.h"
#include "kit/actors.h"
#include "kit/enter_scene.h"
#include "messages/growth.h"
#include "messages/items.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"
#include "view/effects/entity_shadow.h"
#include "view/effects/setting_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/entity_mgr.h"
#include "world/preload_pool.h"
#include "world/things/collection_object.h"

namespace {

// Config id that EnterWolf sends. SetUp gives it an ordinary row; a test that needs another model
// or a boss overwrites the row with Row() before its wolves enter.
constexpr int kWolf = 2001;

// The tests play the server: the static helpers fill a message and hand it to kit::EnterScene or
// fire it as an event, then Step lets frames pass and Wolf looks at the result. SetUp ends while
// the map is still loading, so a test has to fire GE_AFTER_LOADSCENE before entered objects can
// appear, and Step before it looks for them.
struct Spawner : Actors {
    void SetUp() override {
        Actors::SetUp();
        Row("GetMonsterCfg", kWolf, "modelId = 2, scale = 1, name = 'wolf', level = 3");
        CoreEntry::gSceneObjMgr();
        Step();
        // Leaves the map in its loading state. Tests can thus send messages both before and after
        // GE_AFTER_LOADSCENE, which is where the order of arrival matters.
        Fire(GE_BEGIN_LOADSCENE);
    }
    // Positions go out in thousandths: x = 5 becomes PosX 5000. Health decides how the wolf
    // arrives: 0 of 50 means dead, while 0 of 0 doesn't count as dead. The default map 0 equals
    // the MapUID in these tests, so the wolf belongs to the current map.
    static void EnterWolf(std::int64_t id, std::int64_t map = 0, float x = 5, double hp = 50, double maxHp = 50) {
        MsgData_sSceneObjectEnterMonster wolf;
        wolf.Guid = id;
        wolf.Mapid = map;
        wolf.ObjType = 2;
        wolf.PosX = int(x * 1000);
        wolf.ConfigID = kWolf;
        wolf.CurHp = hp;
        wolf.MaxHp = maxHp;
        kit::EnterScene(wolf);
    }
    // The default type 2 is the ObjType that EnterWolf sends. Tests with traps, portals and chests
    // pass their own type; those with other players rely on the default.
    static void Leave(std::int64_t id, int type = 2) {
        auto leave = std::make_shared<MsgData_sSceneObjectLeaveNotify>();
        leave->ObjectID = std::uint64_t(id);
        leave->ObjectType = i8(type);
        Fire(GE_OBJ_LEAVE_SCENE, leave);
    }
    // A killer of 0 names nobody. The death isn't tied to an existing actor, so tests may send it
    // before the victim has been created.
    static void Kill(std::int64_t id, std::int64_t killer = 0) {
        auto death = std::make_shared<MsgData_sObjDeadInfo>();
        death->ID = id, death->KillerID = killer;
        Fire(GE_SC_OBJ_DEAD, death);
    }
    // The state is the number of a bit: after Set(1, 3, true) the actor answers GetUnitBit(3) with
    // true.
    static void Set(std::int64_t id, int state, bool isSet) {
        auto change = std::make_shared<MsgData_sStateChanged>();
        change->RoleID = id, change->State = i8(state), change->IsSet = isSet;
        Fire(GE_STATE_CHANGED, change);
    }
    // Unlike EnterWolf and WalkTo, this passes x on unscaled: Revive(id, 9) puts the actor at x =
    // 9, not at 0.009.
    static void Revive(std::int64_t id, double x = 0) {
        auto revival = std::make_shared<MsgData_sRevive>();
        revival->RoleID = id, revival->PosX = x;
        Fire(GE_SC_REVIVE, revival);
    }
    // Takes whole units and sends thousandths, so 7 becomes DestX 7000. The message has no speed;
    // how long the walk takes depends on the speed the actor has.
    static void WalkTo(std::int64_t id, int x) {
        auto walk = std::make_shared<MsgData_sMonsterMoveTo>();
        walk->RoleID = id, walk->DestX = x * 1000;
        Fire(GE_MONSTER_MOVE_TO, walk);
    }
    // Finds an actor of whatever kind by its server id, so tests use it for players, pets and
    // carts too. The result is null while the object still waits for its frame.
    static CActorObject* Wolf(std::int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }
    // The current map becomes a dungeon whose monsters wait for the countdown.
    static void EnterDungeon() {
        Row("GetMapCfg", 3, "type = 31");
        // Replaces the map description directly, without the loading events, so wolves that
        // already exist stay and just later ones are held back. The row above has to be there
        // first, because it is looked up here.
        CoreEntry::flags.gCurrentMapDesc = ConfigDataMgr::Instance()->Map().GetMapConfig(3);
    }
};

// Sends wolf 1 twice while the map loads and a third time when it exists; one actor must come of
// it. The second half repeats the wait for another map, so GE_BEGIN_LOADSCENE has to hold objects
// back again after an earlier map was finished.
TEST_F(Spawner, ObjectsAppearOnceAndOnlyAfterTheirMapHasLoaded) {
    EnterWolf(1);
    EnterWolf(1);
    LogMgr::EnableLog = true;
    EnterWolf(2, 77);  // belongs to another map
    LogMgr::EnableLog = false;
    EXPECT_EQ(log.back().text, "An object doesn't appear: its Mapid is 77, but the map's MapUID is 0");
    // A frame alone must not be enough: the map hasn't finished loading, so the wolf still waits.
    Step();
    EXPECT_FALSE(Wolf(1));
    Fire(GE_AFTER_LOADSCENE);
    Step();
    ASSERT_TRUE(Wolf(1));
    EnterWolf(1);
    Step();
    EXPECT_EQ(CoreEntry::gActorMgr()->GetAllMonsterActors().size(), 1u);
    EXPECT_NEAR(Wolf(1)->GetPosition().x, 5, 1e-3);
    EXPECT_EQ(Wolf(1)->curHp(), 50);
    EXPECT_EQ(Wolf(1)->curActorState(), AS_STAND);

    Fire(GE_OBJ_CLEAR);
    Fire(GE_BEGIN_LOADSCENE);  // the next map
    EnterWolf(3);
    Step();
    EXPECT_FALSE(Wolf(3));
    Fire(GE_AFTER_LOADSCENE);
    Step();
    EXPECT_TRUE(Wolf(3));
}

// Covers two events with different timing. GE_ITEM_DROP comes during the enter message itself,
// GE_OBJ_ITEM_ENTER in a later frame. Both must leave out drop 2, whose owner 6 isn't the local
// player 5.
TEST_F(Spawner, ThePlayerSeesOnlyItsOwnDrops) {
    PlayerData::Instance()->RoleID = 5;
    std::vector<std::int64_t> seen;
    CoreEntry::gEventMgr()->AddListener(GE_OBJ_ITEM_ENTER, [&](GameEvent, EventArg event) {
        seen.push_back(Carried<MsgData_sSceneObjectEnterItem>(event)->Guid);
    });
    std::string told;  // at once, while the drops appear in the next frames
    CoreEntry::gEventMgr()->AddListener(GE_ITEM_DROP, [&](GameEvent, EventArg event) {
        told +=
            engine::Format("{0}x{1} of {2}, ", event->intParameter1, event->intParameter, event->longParameter);
    });
    Fire(GE_AFTER_LOADSCENE);
    for (const auto& [id, owner] : {std::pair(1, 5), {2, 6}, {3, 5}}) {
        MsgData_sSceneObjectEnterItem item;
        item.ObjType = int(EntityType::EnEntType_Item);
        item.Guid = id, item.Owner = owner;
        // The offsets keep the fields apart, so that swapped ones would show: id 3 gives ConfigID
        // 13, Count 3 and Source 23, hence "3x13 of 23".
        item.ConfigID = 10 + id, item.Count = id, item.Source = 20 + id;
        kit::EnterScene(item);
    }
    EXPECT_EQ(told, "1x11 of 21, 3x13 of 23, ");
    Step();
    EXPECT_EQ(seen, (std::vector<std::int64_t>{1, 3}));
}

// An id may be repeated by an object of the same type without complaint. If another type uses it,
// that is one error per clash, however often the message comes.
TEST_F(Spawner, TheLogNamesTwoObjectsWithTheSameIdOnce) {
    Row("GetPortalCfg", 7, "");
    PlayerData::Instance()->RoleID = 5;
    // Both the role id and the actor's server id are 5, so that the player record with Guid 5
    // below stands for the local player.
    NewMainPlayer()->serverID = 5;
    Fire(GE_AFTER_LOADSCENE);
    // Takes the record by value: each call fills its own copy, and the shared player and portal
    // records stay as they are.
    const auto enter = [](auto record, u8 type, std::int64_t id) {
        record.ObjType = type;
        record.Guid = id;
        kit::EnterScene(record);
    };
    const MsgData_sSceneObjectEnterHuman player;
    MsgData_sSceneObjectEnterStaticObj portal;
    portal.ConfigID = 7;
    // Objects may be sent again, also the local player.
    for (int i = 0; i < 2; ++i) EnterWolf(1), enter(player, 4, 5), enter(portal, 5, 6), Step();
    EXPECT_EQ(engine::LogCount(engine::LogKind::Error), 0);
    // Id 5 belongs to the local player. The wolf is sent twice, but the error count rises from 0
    // to 1, not to 2.
    for (int i = 0; i < 2; ++i) EnterWolf(5);
    EXPECT_EQ(engine::LogCount(engine::LogKind::Error), 1);
    // Two more clashes: a player with the id of wolf 1, then a wolf with the id of portal 6.
    // Together with the first that makes the 3 errors expected below.
    enter(player, 4, 1);
    EnterWolf(6);
    ExpectErrors(3);
}

TEST_F(Spawner, TheLogNamesAnUnknownTypeOnce) {
    MsgData_sSceneObjectEnterHead object;
    for (const int type : {7, 7, 11}) {  // the client knows type 11, but doesn't show it
        object.ObjType = u8(type);
        kit::EnterScene(object);
    }
    // The last entry still being the one about type 7 shows that type 11 logged nothing after it,
    // and the single error shows that the second 7 was not logged again.
    EXPECT_EQ(log.back().text, "An object doesn't appear: there is no ObjType 7");
    ExpectErrors(1);
}

// A waiting death belongs to one stay of an object. Wolf 1 entered before its death and must
// appear dead. Wolves 2 and 5 were named in a death before they entered, so they must appear
// alive.
TEST_F(Spawner, ADeathMayArriveBeforeItsActorExists) {
    EnterWolf(1);
    Kill(1);
    Kill(2);
    Leave(2);  // enters again later, alive
    Kill(5);   // out of sight
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(2);
    EnterWolf(5);
    Step();
    Step();
    ASSERT_TRUE(Wolf(1) && Wolf(2) && Wolf(5));
    EXPECT_TRUE(Wolf(1)->IsDeath());
    EXPECT_FALSE(Wolf(2)->IsDeath());
    EXPECT_FALSE(Wolf(5)->IsDeath());

    // The same question for dungeon monsters, which wait in monsterList instead of appearing by
    // themselves. Wolf 4 leaves while it is held, so just wolf 3 may remain in the list.
    EnterDungeon();
    for (const int id : {3, 4}) EnterWolf(id);
    Kill(3);
    Leave(4);
    Step(1);  // the countdown
    const auto held = FubenMsgMgr::Instance()->monsterList;
    ASSERT_EQ(held.size(), 1u);
    // Does by hand what follows the countdown. The death that came while wolf 3 was held must
    // still reach the new actor.
    CoreEntry::gSceneObjMgr()->CreateMonster(held[0]);
    Step();
    EXPECT_TRUE(Wolf(3)->IsDeath());
}

TEST_F(Spawner, TheLocalPlayerMayDieWhileTheMapLoads) {
    CPlayerObject* player = NewMainPlayer();
    // Out of the manager, the player can't be found by its id when its death arrives. The death
    // has to wait until AddActorObj puts the player back.
    CoreEntry::gActorMgr()->RemoveActor(player);
    Kill(player->serverID);
    Fire(GE_AFTER_LOADSCENE);
    CoreEntry::gActorMgr()->AddActorObj(player);
    Step(0.1);
    EXPECT_TRUE(player->IsDeath());
}

// Other players may fight against monsters that this client hasn't created yet.
TEST_F(Spawner, ADeathBeforeALostConnectionIsForgotten) {
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    // No frame passes between entering and dying, so the death is still waiting when GE_OBJ_CLEAR
    // comes. It must be dropped together with the wolf, or the wolf that enters next with this id
    // would die of it.
    Kill(1);
    Fire(GE_OBJ_CLEAR);
    EnterWolf(1);
    Step(0.1);
    ASSERT_TRUE(Wolf(1));
    EXPECT_FALSE(Wolf(1)->IsDeath()) << "it is alive again by now";
}

// Waiting messages must take effect in the order of their arrival. Both wolves enter dead (0 of
// 50), revive and get 40 health; then wolf 2 alone dies again. So wolf 1 ends alive with 40, wolf
// 2 dead with 0.
TEST_F(Spawner, ADeadActorMayReviveAndDieAgainBeforeItAppears) {
    for (const int id : {1, 2}) {
        EnterWolf(id, 0, 5, 0);
        Revive(id);
        auto health = std::make_shared<MsgData_sRoleAttrInfoNotify>();
        health->RoleID = id;
        health->AttrList = {std::make_shared<MsgData_sClientAttr>()};
        // Type 19 is the present health.
        health->AttrList[0]->AttrType = 19, health->AttrList[0]->AttrValue = 40;
        Fire(GE_SC_ATTRINFO, health);
    }
    Kill(2);
    Fire(GE_AFTER_LOADSCENE);
    Step();
    ASSERT_TRUE(Wolf(1) && Wolf(2));
    EXPECT_FALSE(Wolf(1)->IsDeath());
    EXPECT_EQ(Wolf(1)->curHp(), 40);
    EXPECT_TRUE(Wolf(2)->IsDeath());
    EXPECT_EQ(Wolf(2)->curHp(), 0);
}

TEST_F(Spawner, ScriptsLearnOfAKillerWhoAppearsTogetherWithItsVictim) {
    engine::Ref<engine::SceneObject> killer;
    CoreEntry::gEventMgr()->AddListener(GE_EVENT_KILL,
                                        [&](GameEvent, EventArg event) { killer = event->goParameter; });
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    EnterWolf(2);
    // The victim enters before its killer. If the death were applied as soon as the victim exists,
    // the killer could not be found yet and the event would carry no object.
    Kill(1, 2);
    Step();
    ASSERT_TRUE(Wolf(2));
    EXPECT_EQ(killer, Wolf(2)->object());
}

// While an actor is disabled, its messages have to wait and then run in order. For the wolf: set
// state 3, die, revive at 5, walk to 7. A lost or swapped message would show in the bit or in the
// final position.
TEST_F(Spawner, AnActorMissesNothingWhileAScriptHasTakenItOut) {
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    Step();
    CActorObject& wolf = *Wolf(1);
    // At speed 4 the way from 5 to 7 takes half a second, so the wolf has arrived after the
    // Step(1) below.
    wolf.m_BaseAttr->SetSpeed(4);
    wolf.DisableInWorld();
    Set(1, 3, true);
    Kill(1);
    Revive(1, 5);
    WalkTo(1, 7);
    // A frame passes while the wolf is out; the waiting messages must survive it.
    Step();
    wolf.EnableInWorld();
    Step(1);
    EXPECT_TRUE(wolf.m_BaseAttr->GetUnitBit(3));
    EXPECT_NEAR(wolf.GetPosition().x, 7, 0.1);

    CPlayerObject& player = *NewMainPlayer();
    player.SetMaxHp(50);
    // The player may die before it is taken out, or while it is out. In both orders the revival
    // arrives while it is out, and afterwards the player must be alive with its full 50 health
    // instead of the 20 it had.
    for (const bool diesBefore : {true, false}) {
        player.SetCurHp(20);
        if (diesBefore) Kill(player.serverID);
        player.DisableInWorld();
        if (!diesBefore) Kill(player.serverID);
        Revive(player.serverID);
        player.EnableInWorld();
        Step();
        EXPECT_FALSE(player.IsDeath());
        EXPECT_EQ(player.curHp(), 50) << diesBefore;
    }
    player.SetCurHp(20);
    player.DisableInWorld();
    Set(player.serverID, 3, true);
    player.EnableInWorld();
    // The player is back, but the state message sent meanwhile hasn't been applied yet. The
    // revival must still take effect: position 9, health 50.
    Revive(player.serverID, 9);  // while the state still waits
    Step();
    EXPECT_EQ(player.GetPosition().x, 9);
    EXPECT_EQ(player.curHp(), 50);
}

TEST_F(Spawner, AMessageCausedByAWaitingOneIsAppliedLast) {
    // The listener sends a new message in the middle of applying the waiting ones. Those are:
    // death, state 3 on, state 4 on. If the new "state 3 off" were applied at once, the waiting
    // "on" would follow it and bit 3 would stay set; it has to go to the end.
    CoreEntry::gEventMgr()->AddListener(GE_MONSTER_DEATH, [](GameEvent, EventArg) { Set(1, 3, false); });
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    Kill(1);
    Set(1, 3, true);
    Set(1, 4, true);
    Step();
    Step();
    ASSERT_TRUE(Wolf(1));
    EXPECT_FALSE(Wolf(1)->m_BaseAttr->GetUnitBit(3));
    EXPECT_TRUE(Wolf(1)->m_BaseAttr->GetUnitBit(4));
}

// Wolves 1 and 3 wait for the map, 2 and 4 for the countdown of a dungeon. What arrives during
// either wait has to be in the actor from its start: new health for 3 and 4, a new place for 2 and
// 4.
TEST_F(Spawner, MonstersAppearWithTheirPresentHealthAndPlace) {
    const auto hurt = [](std::int64_t id) {
        auto attributes = std::make_shared<MsgData_sRoleAttrInfoNotify>();
        attributes->RoleID = id;
        for (const auto& [type, value] : {std::pair(19, 20), {20, 60}, {35, 4}}) {  // health, its maximum, speed
            attributes->AttrList.push_back(std::make_shared<MsgData_sClientAttr>());
            attributes->AttrList.back()->AttrType = i8(type);
            attributes->AttrList.back()->AttrValue = value;
        }
        Fire(GE_SC_ATTRINFO, attributes);
    };
    EnterWolf(1);
    EnterWolf(3);
    hurt(3);
    Fire(GE_AFTER_LOADSCENE);
    Step();

    EnterDungeon();
    EnterWolf(2);
    const auto place = std::make_shared<MsgData_sChangePos>();
    place->RoleID = 2, place->PosX = 7;
    Fire(GE_CHANGE_POS, place);
    // Wolf 4 enters dead and then goes through a whole series while it is held: revival at 5,
    // health 20 of 60 and speed 4, state 3, a walk to 7. At that speed the 2 units take half a
    // second, less than the Step(1) below.
    EnterWolf(4, 0, 5, 0);
    Revive(4, 5);
    hurt(4);
    Set(4, 3, true);
    WalkTo(4, 7);
    // The repeated message must not add a third entry to the list, and it must not discard state 3
    // or the walk, both of which are checked in the end.
    EnterWolf(4, 0, 5, 20, 60);  // the server may send it again
    const auto held = FubenMsgMgr::Instance()->monsterList;
    ASSERT_EQ(held.size(), 2u);
    for (const auto& monster : held) CoreEntry::gSceneObjMgr()->CreateMonster(monster);
    Step(1);

    for (const int id : {1, 2, 3, 4}) {
        // Ids 3 and 4 were hurt: 20 of 60 instead of 50 of 50. Places go by parity instead: odd
        // ids stand at 5, even ones at 7.
        const bool isHurt = id > 2;
        ASSERT_TRUE(Wolf(id));
        EXPECT_EQ(Wolf(id)->curHp(), isHurt ? 20 : 50);
        EXPECT_EQ(Wolf(id)->maxHp(), isHurt ? 60 : 50);
        EXPECT_NEAR(Wolf(id)->GetPosition().x, id % 2 ? 5 : 7, 0.1);
        EXPECT_TRUE(CoreEntry::gSceneObjMgr()->GetEntityData(id)) << "a new body is created from it";
    }
    EXPECT_TRUE(Wolf(4)->m_BaseAttr->GetUnitBit(3));
}

// On a slow phone, a crowd appears over several frames.
TEST_F(Spawner, ACrowdDoesntStopTheGame) {
    // Lets each created monster cost 0.05 s of real time. Three of them, 0.15 s, end the work of a
    // frame, so 7 wolves need three frames: 3, 6, 7.
    CoreEntry::gEventMgr()->AddListener(
        GE_MONSTER_LOADED, EventMgr::EventFunction([this](GameEvent, EventArg) { realTime += 0.05; }));
    CPlayerObject* player = NewMainPlayer();
    CoreEntry::gActorMgr()->RemoveActor(player);
    Kill(player->serverID);  // while the map loads
    CoreEntry::gActorMgr()->AddActorObj(player);
    Fire(GE_AFTER_LOADSCENE);
    for (int id = 1; id <= 7; ++id) EnterWolf(id);
    for (const std::size_t wolves : {3, 6, 7}) {
        Step();
        EXPECT_EQ(CoreEntry::gActorMgr()->GetAllMonsterActors().size(), wolves);
        // Already true after the first frame: the player's own death must not queue behind the
        // crowd.
        EXPECT_TRUE(player->IsDeath());
    }
}

// The attributes arrive after the enter messages but before the first frame, so they must win over
// older values: speed 6 over the pet's 4000 thousandths, health 20 over the cart's 80 and over the
// 90 of its row.
TEST_F(Spawner, PetsAndCartsAppearWithTheirPresentSpeedAndHealth) {
    Row("GetHeroCfg", 7, "model = '2', scale = 1");
    LuaMgr::DoString("Rows.GetCommonCfg = {t_kuafubiaoche = {[6] = {model = 2, hp = 90}}}");
    Fire(GE_AFTER_LOADSCENE);
    MsgData_sSceneObjectEnterPet fox;
    fox.Guid = 1, fox.ObjType = int(EntityType::EnEntType_Pet), fox.ConfigID = 7, fox.Job = 1, fox.Speed = 4000;
    kit::EnterScene(fox);
    MsgData_sSceneObjectEnterBiaoChe cart;
    cart.Guid = 2, cart.ObjType = int(EntityType::EnEntType_BiaoChe), cart.DartID = 6, cart.HP = 80;
    kit::EnterScene(cart);
    auto level = std::make_shared<MsgData_sSceneObjHoneYanLevel>();
    level->RoleID = 1, level->Level = 8;
    Fire(GE_OBJ_HONGYAN_LEVEL, level);
    for (const int id : {1, 2}) {
        auto attributes = std::make_shared<MsgData_sRoleAttrInfoNotify>();
        attributes->RoleID = id;
        // 35 is the speed, 19 the health and 6 the level. The speed is in whole units here, unlike
        // in the enter message.
        for (const auto& [type, value] : {std::pair(35, 6), {19, 20}, {6, 30}}) {
            attributes->AttrList.push_back(std::make_shared<MsgData_sClientAttr>());
            attributes->AttrList.back()->AttrType = i8(type);
            attributes->AttrList.back()->AttrValue = value;
        }
        Fire(GE_SC_ATTRINFO, attributes);
    }
    Step();
    Step(1);  // a pet changes its speed smoothly
    for (const int id : {1, 2}) {
        ASSERT_TRUE(Wolf(id));
        EXPECT_FLOAT_EQ(Wolf(id)->GetSpeed(), 6);
    }
    EXPECT_EQ(dynamic_cast<CPetObject&>(*Wolf(1)).m_starlevel, 8);
    EXPECT_EQ(Wolf(2)->curHp(), 20);
    EXPECT_EQ(Wolf(2)->m_BaseAttr->Level(), 30);
}

// Runs twice with different waits: trap 1 and flag 2 come while the map loads, trap 3 and flag 4
// after it, when they just wait for the next frame. The trigger and the two changes of owner are
// sent before the first Step in both cases.
TEST_F(Spawner, MessagesMayArriveBeforeTheirThingExists) {
    ShipFile("Model/box.sceneobject", "{}");
    Row("GetTrapCfg", 7, "model = 'Model/box', faction_limit = '4'");  // hidden until it is triggered
    Row("GetCollectCfg", 7, "modelId = 2, scale = 1");
    for (const int id : {1, 3}) {
        if (id == 3) Fire(GE_AFTER_LOADSCENE);  // the first ones arrive while the map loads
        MsgData_sSceneObjectEnterTrap trap;
        trap.Guid = id, trap.ObjType = int(EntityType::EnEntType_Trap), trap.ConfigID = 7;
        kit::EnterScene(trap);
        auto trigger = std::make_shared<MsgData_sTriggerTrap>();
        trigger->TrapRoleID = std::uint64_t(id);
        Fire(GS_SC_TRIGGERTRAP, trigger);
        MsgData_sSceneObjectEnterCollection flag;
        flag.Guid = id + 1, flag.ObjType = int(EntityType::EnEntType_GatherObj), flag.ConfigID = 7;
        kit::EnterScene(flag);
        // Type 2 carries the id of the owner and type 3 its kind. They come as two messages, so
        // the second must not replace the first while both wait.
        for (const auto& [type, value] : {std::pair(2, 99), {3, int(Belong_Guild)}}) {
            auto conquest = std::make_shared<MsgData_sViewChangeInfoNotify>();
            conquest->RoleID = flag.Guid, conquest->ObjectType = i8(EntityType::EnEntType_GatherObj);
            conquest->AttrList = {std::make_shared<MsgData_sViewAttr>()};
            conquest->AttrList[0]->AttrType = type, conquest->AttrList[0]->AttrValue = value;
            Fire(GE_SC_VIEWCHANGE, conquest);
        }
    }
    Step();
    EntityMgr& things = *CoreEntry::gEntityMgr();
    for (const int id : {1, 3}) {
        ASSERT_TRUE(things.GetTrapByServerID(id) && things.GetCollectionByServerID(id + 1));
        // The trap starts hidden, so an active object proves that the early trigger was kept.
        EXPECT_TRUE(things.GetTrapByServerID(id)->object()->Active());
        const auto& flag = dynamic_cast<VRN_CCollectionObject&>(*things.GetCollectionByServerID(id + 1));
        EXPECT_EQ(flag.m_OwnID, 99);
        EXPECT_EQ(flag.m_OwnType, Belong_Guild);
    }
}

// Takes portals, traps and chests through the same cycle: enter, leave singly, return with the
// same id, leave together, and be cleared. Each pass has to end with no entities, because the next
// type uses ids 1 and 2 again.
TEST_F(Spawner, ThingsLeaveOneByOneAndCanReturn) {
    ShipFile("Model/box.sceneobject", "{}");
    Row("GetPortalCfg", 7, "modelId = 2");
    Row("GetTrapCfg", 7, "model = 'Model/box', caster = 'Model/box'");
    Row("GetCollectCfg", 7, "modelId = 2, scale = 1");
    Fire(GE_AFTER_LOADSCENE);
    const auto enter = [](auto thing, EntityType type, std::int64_t id) {
        thing.Guid = id, thing.ObjType = u8(type), thing.ConfigID = 7;
        kit::EnterScene(thing);
    };
    using Enters = std::function<void(std::int64_t id)>;
    const std::pair<EntityType, Enters> kThings[] = {
        {EntityType::EnEntType_StaticObj,
         [&](auto id) { enter(MsgData_sSceneObjectEnterStaticObj(), EntityType::EnEntType_StaticObj, id); }},
        {EntityType::EnEntType_Trap,
         [&](auto id) { enter(MsgData_sSceneObjectEnterTrap(), EntityType::EnEntType_Trap, id); }},
        {EntityType::EnEntType_GatherObj,
         [&](auto id) { enter(MsgData_sSceneObjectEnterCollection(), EntityType::EnEntType_GatherObj, id); }},
    };
    // Sorted, so that the comparisons don't depend on the order in which the manager keeps its
    // entities.
    const auto there = [] {
        std::vector<std::int64_t> ids;
        for (const auto& thing : CoreEntry::gEntityMgr()->GetAllEntities()) ids.push_back(thing->serverID);
        std::ranges::sort(ids);
        return ids;
    };
    using Ids = std::vector<std::int64_t>;
    for (const auto& [type, enters] : kThings) {
        SCOPED_TRACE(int(type));
        for (const int id : {1, 2}) enters(id);
        Step();
        EXPECT_EQ(there(), (Ids{1, 2}));
        // The check after Leave(1) relies on front() being thing 1, which entered first. Whether
        // its object is destroyed or merely inactive afterwards doesn't matter, so both pass.
        const engine::Ref<engine::SceneObject> model = CoreEntry::gEntityMgr()->GetAllEntities().front()->object();
        Leave(1, int(type));
        Step();
        EXPECT_EQ(there(), (Ids{2}));
        EXPECT_FALSE(model && model->Active());
        enters(1);
        Step();
        EXPECT_EQ(there(), (Ids{1, 2}));
        for (const int id : {1, 2}) Leave(id, int(type));
        Step();
        EXPECT_EQ(there(), Ids());
        enters(1);
        Step();
        const engine::Ref<engine::SceneObject> last = CoreEntry::gEntityMgr()->GetAllEntities().front()->object();
        Fire(GE_OBJ_CLEAR);  // the connection was lost: the server sends all objects again
        Step();
        EXPECT_EQ(there(), Ids());
        EXPECT_FALSE(last && last->Active());
    }
}

// A walk that arrives before the player's actor must be kept, but just for this stay in view and
// for one start. The first part checks that old walks are forgotten, the second that a current one
// is carried out once.
TEST_F(Spawner, APlayerWhoComesIntoViewMayBeWalking) {
    Row("GetEquipCfg", 10, "vmesh1 = 2");
    LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1");
    Fire(GE_AFTER_LOADSCENE);
    const auto enter = [] {
        MsgData_sSceneObjectEnterHuman player;
        player.Guid = 3;
        player.ObjType = 4;
        player.Prof = 1;
        player.Dress = 10;
        player.PosX = 5000;
        player.Speed = 4000;
        kit::EnterScene(player);
    };
    const auto walk = [] {
        auto move = std::make_shared<MsgData_sOtherMoveTo>();
        // From 5 to 9 at speed 4 takes one second, so after half a second the player is near 7;
        // the test below asks for more than 6.
        move->RoleID = 3, move->SrcX = 5000, move->DestX = 9000;
        Fire(GE_OTHER_MOVE_TO, move);
    };
    // The old walk ends either because the player leaves or because the map changes. If it were
    // kept, the player who enters again would set off from 5.
    for (const bool isNextMap : {false, true}) {
        enter();
        walk();
        if (isNextMap)
            Fire(GE_BEGIN_LOADSCENE), Fire(GE_AFTER_LOADSCENE);
        else
            Leave(3);
        enter();  // the walk before is over
        Step(0.5, 0.1);
        ASSERT_TRUE(Wolf(3));
        EXPECT_NEAR(Wolf(3)->GetPosition().x, 5, 1e-3);
        Leave(3);
    }
    enter();
    walk();
    Step(0.5, 0.1);
    ASSERT_TRUE(Wolf(3));
    const float halfway = Wolf(3)->GetPosition().x;
    EXPECT_GT(halfway, 6);
    // Stops the walk halfway. If the waiting message were applied again, the player would move on
    // in the next half second.
    Wolf(3)->StopMove(false);
    Step(0.5, 0.1);
    EXPECT_NEAR(Wolf(3)->GetPosition().x, halfway, 1e-3) << "the walk begins only once";
    Leave(3);
    enter();
    walk();
    auto place = std::make_shared<MsgData_sChangePos>();
    place->RoleID = 3, place->PosX = 7;
    // The later message wins: the player must stand at exactly 7, although the walk to 9 came
    // first and time passes.
    Fire(GE_CHANGE_POS, place);  // ends the walk
    Step(0.5, 0.1);
    ASSERT_TRUE(Wolf(3));
    EXPECT_EQ(Wolf(3)->GetPosition().x, 7);
}

// Entering with no health means that the death happened earlier, out of sight. The actor must lie
// there at once, and none of the six events for kills and deaths may be fired, or rewards and
// tasks would count an old death.
TEST_F(Spawner, ActorsWhoDiedBeforeLieThereWithoutANewDeath) {
    LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1");
    Fire(GE_AFTER_LOADSCENE);
    int told = 0;
    for (const GameEvent ge : {GE_MONSTER_DEATH, GE_TASK_KILL_MONSTER, GE_TASK_KILLNUM, GE_TASK_HERONUM,
                               GE_PLAYER_DEATH, GE_EVENT_KILL})
        CoreEntry::gEventMgr()->AddListener(ge, [&](GameEvent, EventArg) { ++told; });
    EnterWolf(1, 0, 5, 0);
    Kill(1);  // some servers repeat it
    EnterWolf(3, 0, 5, 1);
    MsgData_sSceneObjectEnterHuman human;
    // CurHp is left unset while MaxHp is 50, which makes this player a dead one.
    human.Guid = 2, human.ObjType = 4, human.MaxHp = 50;
    human.WeddingId = AT_REMOTE_PLAYER;  // the id of the model
    kit::EnterScene(human);
    Step();
    for (const std::int64_t id : {1, 2}) {
        ASSERT_TRUE(Wolf(id) && Wolf(id)->IsDeath()) << id;
        // No time left in the clip means that the body is already in its final pose and not
        // falling.
        EXPECT_FLOAT_EQ(Wolf(id)->GetLeftActionTime("die001"), 0) << "falls again";
        EXPECT_FALSE(Wolf(id)->m_audioSourceBody->IsPlaying());
    }
    EXPECT_FALSE(Wolf(3)->IsDeath()) << "one health point is left";
    Step(3);
    EXPECT_EQ(told, 0);
    // No frame follows before the check: a body that didn't die in view needs no death animation,
    // so it goes immediately.
    Leave(2);
    EXPECT_FALSE(Wolf(2)) << "the body of a player who has left";
}

TEST_F(Spawner, BodiesDisappearWhateverTheirModelsUsuallyShow) {
    LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1");
    Fire(GE_AFTER_LOADSCENE);
    // Tries the same monster with each model type in this range. What happens to its body must
    // depend on the actor, not on the type in the model's row. A body left over from one pass
    // would break the next, which uses the same id.
    for (int type = AT_NONE; type <= AT_ROBOT; ++type) {
        SCOPED_TRACE(type);
        Row("GetModel", 700, engine::Format("skl = 'Model/hero/hero', type = {0}", type));
        Row("GetMonsterCfg", kWolf, "modelId = 700, scale = 1");
        EnterWolf(1);
        Step();
        ASSERT_TRUE(Wolf(1));
        Kill(1);
        Step();
        Leave(1);
        Step(5);
        EXPECT_FALSE(Wolf(1));
    }
}

// Death switches off the collider and the shadow, and Revive must switch both on again without
// waiting for a frame.
TEST_F(Spawner, RevivedBossesAreAsBefore) {
    ShipFile("Effect/common/fx_shadow.sceneobject", "{}");
    SettingMgr::Instance()->SetPicSetting(2);  // with shadows
    Row("GetMonsterCfg", kWolf, "modelId = 2, scale = 1, hpCount = 3, hpNormal = 1");
    int bars = 0;  // requests for the small bar, which a boss always has
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE,
                                        [&](GameEvent, EventArg event) { bars += event->intParameter == 1; });
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    Step();
    Kill(1);
    ASSERT_TRUE(Wolf(1)->IsDeath());
    EXPECT_FALSE(Wolf(1)->m_allCollider.at(0)->enabled());
    EXPECT_FALSE(Wolf(1)->m_blodShadow->IsShown());
    Revive(1);
    EXPECT_FALSE(Wolf(1)->IsDeath());
    EXPECT_TRUE(Wolf(1)->m_allCollider.at(0)->enabled());
    EXPECT_TRUE(Wolf(1)->m_blodShadow->IsShown());
    // One request when the boss appears and one when it revives.
    EXPECT_EQ(bars, 2);
}

TEST_F(Spawner, RevivedPlayersHaveAHeadBar) {
    auto* player = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER);
    Kill(player->serverID);
    int bars = 0;
    // Registered after the death, so the count covers the revival alone.
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg) { ++bars; });
    Revive(player->serverID);
    EXPECT_EQ(bars, 1);
}

// The models are downloaded during play. Until then these actors have a default model.
TEST_F(Spawner, ActorsKeepTheirStateWhenTheirOwnModelsArrive) {
    // Model 900 has a row but its file isn't there yet, so the actors that use it start with model
    // 2, the default.
    Ship("", "IsTestMode = 1");  // without a list of the files on the server
    LuaMgr::DoString("Common.GetDefaultModelId = function() return 2 end");
    Row("GetModel", 900, "type = 2, skl = 'Model/late'");
    Row("GetMonsterCfg", kWolf, "modelId = 900, scale = 1");
    Row("GetHeroCfg", 7, "model = '900', scale = 1");
    Row("GetBuffTable", 50, "id = 50");
    CPlayerObject* me = NewMainPlayer();
    CoreEntry::gObjPoolMgr()->Lend(me->object(), 2);
    Fire(GE_AFTER_LOADSCENE);
    for (const std::int64_t id : {1, 3, 4, 5}) EnterWolf(id);
    MsgData_sSceneObjectEnterPet pet;
    pet.Guid = 2, pet.ObjType = 12, pet.ConfigID = 7, pet.Job = 1, pet.Level = 1;
    kit::EnterScene(pet);
    Step();
    // The name of the default body. Comparing with it later tells whether an actor has received
    // its own model.
    const std::string borrowed = Wolf(1)->object()->name;
    EXPECT_TRUE(Wolf(1)->IsPlayingAction("stand")) << "it plays the clips of the default model";
    // Gives wolf 1 and pet 2 a state that differs from what they entered with: health, level,
    // place and a buff. All of it must move to the new body, as must the pet's stars and the
    // player's selection of the wolf.
    for (const std::int64_t id : {1, 2}) {
        Wolf(id)->SetCurHp(30);
        Wolf(id)->m_BaseAttr->SetLevel(9);
        Wolf(id)->SetPosition({8, 0, 9});
        auto buff = std::make_shared<BuffData>();
        buff->BufferInstanceID = id, buff->buffType = 50;
        CoreEntry::gBuffMgr()->AddBuff(buff, Wolf(id));
    }
    me->SelectTarget(Wolf(1));
    auto stars = std::make_shared<MsgData_sSceneObjHoneYanLevel>();
    stars->RoleID = 2, stars->Level = 4;
    Fire(GE_OBJ_HONGYAN_LEVEL, stars);

    // A walk in progress has to survive the change of body too. From 5 to 15 at speed 4 takes 2.5
    // s, which the Step(4) near the end covers.
    WalkTo(5, 15);
    Wolf(5)->m_BaseAttr->SetSpeed(4);

    ShipFile("Model/late.sceneobject", "{}");
    Fire(GE_ASSET_DOWNLOAD_COMPLETE);
    Step();
    // The other actors get their bodies in the next frames. Meanwhile one leaves, and one dies.
    Leave(3);
    // Wolf 4 dies after the download but before its turn. It must keep the body it died with
    // during the following frames and get its own model after it has revived.
    Kill(4);
    const engine::Ref<CActorObject> dead = Wolf(4);
    for (int frame = 0; frame < 4; ++frame) {
        // The event comes again while bodies are still being replaced; this must not disturb the
        // replacement.
        Fire(GE_ASSET_DOWNLOAD_COMPLETE);  // of other models
        Step();
    }
    EXPECT_TRUE(dead && dead == Wolf(4));
    Revive(4);
    Step();
    EXPECT_NE(Wolf(4)->object()->name, borrowed);
    for (const std::int64_t id : {1, 2, 5}) {
        ASSERT_TRUE(Wolf(id));
        EXPECT_NE(Wolf(id)->object()->name, borrowed);
    }
    for (const std::int64_t id : {1, 2}) {
        EXPECT_EQ(Wolf(id)->curHp(), 30);
        EXPECT_EQ(Wolf(id)->m_BaseAttr->Level(), 9);
        EXPECT_EQ(Wolf(id)->GetPosition(), engine::Vec3(8, 0, 9));
        EXPECT_TRUE(Wolf(id)->GetBuff(id));
    }
    EXPECT_EQ(dynamic_cast<CPetObject&>(*Wolf(2)).m_starlevel, 4);
    // The player had selected the wolf while it had the default body, so the selection must point
    // to the actor that exists now.
    EXPECT_TRUE(me->m_SelectTargetObject == Wolf(1));
    Step(4);
    EXPECT_NEAR(Wolf(5)->GetPosition().x, 15, 0.01) << "it walks on";

    // A wolf to which the default model belongs gets no other body after the next download.
    Row("GetMonsterCfg", kWolf, "modelId = 2, scale = 1");
    EnterWolf(6);
    Step();
    const engine::Ref<CActorObject> body = Wolf(6);
    ASSERT_TRUE(body);
    EXPECT_EQ(body->object()->name, borrowed);
    Fire(GE_ASSET_DOWNLOAD_COMPLETE);
    Step();
    Step();
    // Model 2 is this wolf's own model here, so there is nothing to replace: the actor must be the
    // very same one after two more frames.
    EXPECT_TRUE(body == Wolf(6));
}

// Leaving has two outcomes. The living wolf 2 goes at once and is reported once. Wolf 1 has just
// died, so its body stays after Leave until the animation is over, well within the 10 s (100 steps
// of 0.1) played here.
TEST_F(Spawner, DyingActorsDisappearAfterTheirDeathAnimation) {
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    EnterWolf(2);
    Step();
    int removed = 0;
    CoreEntry::gEventMgr()->AddListener(GE_ACTOR_REMOVE, [&](GameEvent, EventArg) { ++removed; });
    Leave(2);
    EXPECT_FALSE(Wolf(2));
    EXPECT_EQ(removed, 1);
    Kill(1);
    Leave(1);
    Step();
    EXPECT_TRUE(Wolf(1));
    for (int i = 0; i < 100; ++i) Step(0.1);
    EXPECT_FALSE(Wolf(1));
}

// Model objects are used again. The wolf's death disabled its collider, and if the object were
// handed on in that condition, the chest could not be hit by a tap.
TEST_F(Spawner, AChestWithTheModelOfADeadMonsterCanBeTapped) {
    Row("GetCollectCfg", 7, "modelId = 2, scale = 1");
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    Step();
    const engine::Ref<engine::SceneObject> model = Wolf(1)->object();
    Kill(1);
    Leave(1);
    for (int i = 0; i < 100; ++i) Step(0.1);
    MsgData_sSceneObjectEnterCollection chest;
    chest.Guid = 2, chest.ObjType = int(EntityType::EnEntType_GatherObj), chest.ConfigID = 7;
    kit::EnterScene(chest);
    Step();
    const CEntity* thing = CoreEntry::gEntityMgr()->GetCollectionByServerID(2);
    // Makes sure that the chest really got the wolf's old object; with a different one the
    // collider check below would prove nothing.
    ASSERT_TRUE(thing && thing->object() == model.Get());
    EXPECT_TRUE(model->Get<engine::Collider>()->enabled());
}

TEST_F(Spawner, ClearingRemovesAllActorsButTheMainPlayer) {
    CPlayerObject* player = NewMainPlayer();
    Fire(GE_AFTER_LOADSCENE);
    EnterWolf(1);
    Step();
    // Wolf 1 already exists and wolf 2 still waits for its frame. Clearing must remove the one and
    // forget the other, or wolf 2 would appear in the Step that follows.
    EnterWolf(2);
    Fire(GE_OBJ_CLEAR);
    Step();
    EXPECT_FALSE(Wolf(1) || Wolf(2));
    EXPECT_EQ(CoreEntry::gActorMgr()->GetPlayerActorByServerID(player->serverID), player);
    EXPECT_TRUE(player->object()->Active());
}

// After a lost connection the server sends all objects again.
TEST_F(Spawner, TheTargetStaysSelectedWhenItReturnsSoon) {
    CPlayerObject* player = NewMainPlayer();
    player->m_CancelMonsterTargetDis = 50;
    Fire(GE_AFTER_LOADSCENE);
    // Each case says how wolf 1 returns. It is selected again if it comes back soon and isn't
    // dead; 0 of 0 health doesn't count as dead. A target chosen in the meantime keeps its place.
    const struct {
        const char* name;
        double after;
        double hp, maxHp;
        std::int64_t chosen;  // selected meanwhile; 0: nothing
        std::int64_t expected;
    } cases[] = {{"soon", 1, 50, 50, 0, 1},
                 {"dead", 1, 0, 50, 0, 0},
                 {"without health", 1, 0, 0, 0, 1},
                 {"late", 6, 50, 50, 0, 0},
                 {"another", 1, 50, 50, 2, 2}};
    // Ten rounds for five cases: 0 to 4 on an ordinary map, 5 to 9 in the dungeon. Round 7, for
    // example, is case 2, "without health".
    for (int round = 0; round < 2 * int(std::size(cases)); ++round) {
        if (round == int(std::size(cases))) {  // the second half is played in a dungeon, after the countdown
            EnterDungeon();
            engine::NewObject("timer")->Add<FubenTimeDown>()->bStart = true;
        }
        const auto& c = cases[std::size_t(round) % std::size(cases)];
        SCOPED_TRACE(engine::Format("{0}, round {1}", c.name, round));
        EnterWolf(1);
        Step();
        player->SelectTarget(Wolf(1));
        // The second clear finds nothing selected and must not erase the memory of wolf 1. The two
        // halves of a second add to c.after, so "soon" returns about 2 s after the first break and
        // "late" about 7 s after it.
        for (int links = 0; links < 2; ++links) {  // the next connection breaks at once, too
            Fire(GE_OBJ_CLEAR);
            EXPECT_FALSE(player->m_SelectTargetObject);
            Step(0.5);
        }
        // Present in all cases, though just "another" selects it, so a selection that jumps to
        // some nearby wolf would be noticed.
        EnterWolf(2);
        Step(c.after);
        if (c.chosen) player->SelectTarget(Wolf(c.chosen));
        EnterWolf(1, 0, 5, c.hp, c.maxHp);
        Step();
        const CActorObject* target = player->m_SelectTargetObject.Get();
        EXPECT_EQ(target ? target->serverID : 0, c.expected);
        // Ends the round. A new main player is made afterwards, so the old pointer must be
        // replaced before the next one.
        Fire(GE_OBJ_CLEAR_ALL);
        player = NewMainPlayer();
        player->m_CancelMonsterTargetDis = 50;
    }
}

// Sends random messages. In the end exactly those wolves must exist that have entered and not left.
TEST_F(Spawner, RandomMessagesLeaveExactlyTheExpectedActors) {
    constexpr int kIds = 50, kRounds = 40, kSteps = 250;
    Row("GetSkillTable", 7, "showtype = 1");
    std::map<std::int64_t, bool> there;  // id of each wolf that should exist; true while it is alive
    Fire(GE_AFTER_LOADSCENE);
    // Fixes the random sequence, so that a failure occurs again in the same round and step.
    engine::Random::Lock(7);
    for (int round = 0; round < kRounds; ++round) {
        for (int step = 0; step < kSteps; ++step) {
            const std::int64_t id = engine::Random::Int(1, kIds + 1), other = engine::Random::Int(1, kIds + 1);
            switch (engine::Random::Int(0, 7)) {
                case 0:
                case 1:
                    // emplace refuses an id that is already there, so a wolf enters just when it
                    // is expected to be absent. Its old body may still be dying at that moment,
                    // and the new wolf must be alive all the same.
                    if (there.emplace(id, true).second) EnterWolf(id, 0, float(id));
                    break;
                case 2:
                    if (there.erase(id)) Leave(id);
                    break;
                case 3:
                    // contains comes first because there[id] would insert a missing id. exchange
                    // returns the old value, so a death is sent once for each life.
                    if (there.contains(id) && std::exchange(there[id], false)) Kill(id);
                    break;
                // Hits and walks are sent without looking at the map: caster, target or walker may
                // be absent, waiting or dead. None of this may create or remove a wolf, so the map
                // stays unchanged.
                case 4: {
                    auto hit = std::make_shared<MsgData_sCastEffect>();
                    hit->CasterID = id, hit->TargetID = other, hit->SkillID = 7, hit->Damage = 3;
                    Fire(GE_SC_SKILLEFFECT, hit);
                    break;
                }
                case 5: {
                    auto move = std::make_shared<MsgData_sMonsterMoveTo>();
                    move->RoleID = id, move->DestX = int(other) * 1000, move->DestY = 3000;
                    Fire(GE_MONSTER_MOVE_TO, move);
                    break;
                }
                default:
                    // Frames pass just now and then, so several messages for the same wolf can
                    // pile up between two of them.
                    Step(0.05);
            }
        }
        // Happens in rounds 4, 9 and so on up to 39. Wolves, waiting messages and dying bodies of
        // the old map must all be gone, so the expectation starts empty.
        if (round % 5 == 4) {  // changes the map
            Fire(GE_OBJ_CLEAR);
            Fire(GE_BEGIN_LOADSCENE);
            there.clear();
            Fire(GE_AFTER_LOADSCENE);
        }
        // 60 steps of 0.25 give 15 s, enough for bodies whose wolves have left to disappear;
        // before that they would still be found by their ids.
        for (int i = 0; i < 60; ++i) Step(0.25);  // until all deaths have been played
        for (std::int64_t id = 1; id <= kIds; ++id) {
            const CActorObject* wolf = Wolf(id);
            ASSERT_EQ(wolf != nullptr, there.contains(id)) << id << " in round " << round;
            // The stored enter data must live exactly as long as the wolf is in the scene: also
            // while it lies there dead, and no longer once it has left.
            ASSERT_EQ(CoreEntry::gSceneObjMgr()->GetEntityData(id) != nullptr, there.contains(id));
            ASSERT_EQ(wolf && !wolf->IsDeath(), there.contains(id) && there[id]) << id << " in round " << round;
        }
        ASSERT_EQ(CoreEntry::gActorMgr()->GetAllMonsterActors().size(), there.size());
    }
    engine::Random::Unlock();
    std::size_t active = 0;
    // Looks through the components themselves instead of asking the manager, which can't report
    // actors it has lost track of. The last round, 39, changes the map, so the expected number
    // here is 0.
    engine::EachComponent([&](engine::Component& c) { active += dynamic_cast<CActorObject*>(&c) != nullptr; });
    EXPECT_EQ(active, there.size()) << "some models are active without an actor";
}

}  // namespace
