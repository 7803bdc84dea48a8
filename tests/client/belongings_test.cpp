// What the player has and does on the way: the bag, the mount, dungeons and bounties.
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "client/company.h"
#include "combat/skill_cast_mgr.h"
#include "core/common_setting.h"
#include "core/game_event.h"
#include "core/module_mgr.h"
#include "engine/interface/widgets.h"
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/items.h"
#include "messages/quests.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "net/manager.h"
#include "script/bag_data_lua.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

// Plays one client against a sample server and checks that both agree about what the player has
// and does. A test either hands packed messages straight to the client's network thread object or
// changes the server's world inside world.With, then waits with Until or Wait for the change to
// arrive. Me() is read for the server's side and Player() and the managers for the client's, so
// expectations after a change have to leave time for messages to travel.
constexpr int kWhirlwind = 10201, kWolf = 2001, kChief = 2003, kPotion = 10001;

TEST_F(Company, SellsHundredsOfPiecesAtOnce) {
    // 300 pieces are sold, but each bag gets 301, so that one is left in bag 0 for the second half
    // of the test.
    constexpr int kSword = 20001, kPieces = 300, kBags[] = {0, 2, 18, 19};
    EquipDataMgr& equipment = *EquipDataMgr::Instance();
    // Skips the server: the record is packed and handled by the client at once, so no waiting is
    // needed between a message and its check.
    const auto tell = [&](const auto& record) {
        CoreEntry::netMgr()->Reconnect()->netClientThread->Handle(record.kRawId, sample::Pack(record));
    };
    for (const int bag : kBags) {
        MsgData_sQueryItemResult list;
        list.Bag = bag, list.Size = list.ItemCount = kPieces + 1;
        for (int i = 0; i <= kPieces; ++i) {
            const auto& item = list.ItemInfoList.emplace_back(std::make_shared<MsgData_sItemInfo>());
            // UIDs must differ across bags. Bag 0 gets 1000 to 1300 and bag 2 gets 3000 to 3300;
            // the ranges can't meet while a bag holds fewer than 1000 pieces.
            item->UID = 1000 * (bag + 1) + i, item->ID = kSword, item->Count = 1, item->Bag = bag, item->Pos = i;
            // Asks for the attributes of each piece up front, as the checks below are about
            // whether the equipment manager still has them after a removal.
            equipment.GetEquipAttrInfo(item->UID);
        }
        tell(list);
    }
    // Sets only the slot. The bag keeps the message's default value.
    const auto remove = [&](int pos) {
        MsgData_sItemDel gone;
        gone.Pos = pos;
        tell(gone);
    };
    const double begin = ThreadSeconds();
    for (int pos = 0; pos < kPieces; ++pos) remove(pos);
    // The limit is a multiple of a reference duration and not a fixed number of seconds, so it
    // doesn't depend on one machine's speed.
    EXPECT_LT(ThreadSeconds() - begin, 10 * SecondsOfSameWork());
    EXPECT_FALSE(equipment.EquipAttrInfo(1000));

    // For a moment the same UID, 1300, is in two slots. Removing the old slot must not take the
    // attributes along, because the piece still exists in the new one.
    MsgData_sItemAdd moved;  // the last piece, into another slot, before it leaves the old one
    moved.UID = 1000 + kPieces, moved.ID = kSword, moved.Count = 1;
    tell(moved);
    LuaMgr::DoString("ModelManager.BagDataModel:GetItemInfoByUID(-1)");  // searches all bags
    remove(kPieces);
    EXPECT_TRUE(equipment.EquipAttrInfo(moved.UID));
}

// Some servers do what the sample server doesn't: they grant slots and teach active skills, and each kind of
// potion has a waiting time of its own.
TEST_F(Company, UsesWhatOtherServersGive) {
    // Taken out of the shared waiting time, potion 10002 can be used while 10001 still waits.
    LuaMgr::DoString("ConfigData.Table 't_item'[10002].groupcd = 0");
    world.With([id = Me().id](sample::GameWorld& w) {
        const sample::GamePlayer& me = w.players.at(id);
        // Two of each, because the loop below uses 10001 twice.
        for (const int potion : {kPotion, 10002}) w.Give(w.players.at(id), potion, 2);
        MsgData_sExpandBagResult slots;
        slots.NewSize = 70;
        w.server.SendTo(me.connection, 8025, slots);
        MsgData_sSkillLearnResult skill;
        skill.ID = kWhirlwind;
        w.Tell(me, skill);
    });
    Wait(1);
    EXPECT_EQ(BagData::Instance()->GetBagInfo(0)->Size, 70);
    EXPECT_TRUE(Told("Learns: whirlwind")) << Lines();
    // The first use makes 10001 wait, so 10002 is next half a second later. After another half
    // second, 10001 is expected again.
    for (const int next : {kPotion, 10002, kPotion}) {
        const LuaTable potion = PlayerData::Instance()->BagDataLua().GetPotion();
        EXPECT_EQ(potion.GetOr<int>("ID"), next);
        PlayerData::Instance()->BagDataLua().SendUseItemRequest(0, potion.GetOr<int>("Pos"), 1, 0);
        Wait(0.5);
    }
}

TEST_F(Company, RidesOnAfterAFightOnTheWay) {
    const i64 wolf = world.With([id = Me().id](sample::GameWorld& w) {
        w.Gain(w.players.at(id), 1500);
        GameObject& prey = w.Add(GameObject::Monster, kWolf, kQingyun, {34, 42});
        // With so much health the wolf outlives the fight, which has to go on while the player
        // wants to travel.
        prey.hp = 1e6;
        prey.casts = 1, prey.strikes = 1e9;  // a cast that never hits: the wolf stays where it is
        return prey.id;
    });
    const auto travel = [] { PlayerData::Instance()->MoveToPos({10, 0, 10}, kRidge, 0); };
    travel();
    // The wolf stands at x = 34, so the player is stopped just before it, already riding.
    ASSERT_TRUE(Until([&] { return Player()->IsRiding() && Player()->GetPosition().x > 32; }, 10));
    Player()->SelectTarget(Seen(wolf));
    VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(10101);
    // Waits for both sides: the client attacks, and the server has taken the mount away.
    ASSERT_TRUE(Until([&] { return Player()->curActorState() == AS_ATTACK && !Me().mount; }, 3));
    // Earlier riding may have asked too, so the later count is compared with this one and not with
    // zero.
    const int asked = world.server.Count(MsgData_cChangeRideState::kId);
    travel();
    Wait(4);
    // During the fight the client must not ask for the mount, even though it has been told to
    // travel. Only afterwards, within three more seconds, does it ride again.
    EXPECT_EQ(world.server.Count(MsgData_cChangeRideState::kId), asked);
    EXPECT_TRUE(Until([] { return Player()->IsRiding(); }, 3));
}

// The player leaves it by a button, and returns after another player's victory.
TEST_F(Company, LeavesTheDungeon) {
    // Finds the button anew at each use, so that no pointer to it is kept while maps and panels
    // change.
    const auto button = [] {
        return MainPanelMgr::Instance()->GetPanel("UIMain")->node()->DeepFindChild("Exit")->Get<engine::Button>();
    };
    world.With([id = Me().id](sample::GameWorld& w) { w.players.at(id).dungeon = &w.content.quests.at(4); });
    // The first round leaves by the button and the second by victory. Both start outside the
    // dungeon, where the button is hidden.
    for (const bool wins : {false, true}) {
        EXPECT_FALSE(button()->object()->Active());
        FubenMsgMgr::Instance()->Send_CS_EnterDungeonQuest(1, 1);
        ASSERT_TRUE(Until([&] { return IsInMap(kCamp) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 30))
            << Lines();
        EXPECT_TRUE(button()->object()->Active());
        CoreEntry::gAutoAIMgr()->StartByItself();  // an attack or a pause does this
        if (wins) {
            Join(kCamp, {10, 10});
            // Proves that leaving by the button has earned nothing, so experience found after this
            // round comes from the victory.
            ASSERT_EQ(Me().exp, 0);
            Change([](sample::GameWorld& w, auto&, GameObject& body) {
                body.attack = 1e6;
                // Returning right after the hit ends the loop, which therefore never steps on
                // through objects that the hit may have changed.
                for (auto& [id, object] : w.objects)
                    if (object.kind == kChief && object.map == kCamp) return w.Hit(body, object, 0);
            });
        } else {
            button()->Click();
        }
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 30))
            << wins << " " << Lines();
        EXPECT_EQ(Me().exp > 0, wins);
        // Auto-fight that was started in the dungeon must not go on outside, whichever way the
        // player left.
        EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    }
    EXPECT_EQ(FubenMsgMgr::Instance()->questRsp->state, 0);
}

// Auto-fight asks the server where monsters are.
TEST_F(Company, FindsDistantMonstersInADungeon) {
    // With a radius of 10 in place of 100, the client's own search is too short, and the monsters
    // have to be found through the server.
    Replace("Data/CommonSetting.text", "MAP_SEARCH_RADIUS = 100", "MAP_SEARCH_RADIUS = 10");
    // The client has read its settings before, so the changed file has no effect until it is
    // loaded again.
    CommonSetting::Instance()->ReLoadClientSettingData();
    Send(kCamp);
    ASSERT_TRUE(Until([&] { return IsInMap(kCamp); }, 30)) << Lines();
    bool hasKilled = false;
    // Declared after hasKilled and so destroyed before it, as the handler refers to that variable.
    Listeners events;
    events.On(GE_MONSTER_DEATH, [&](GameEvent, EventArg) { hasKilled = true; });
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    EXPECT_TRUE(Until([&] { return hasKilled; }, 40)) << Lines();
}

TEST_F(Company, GetsFiveBountiesEachDay) {
    world.With([id = Me().id](sample::GameWorld& w) { w.Gain(w.players.at(id), 1500); });
    TongJiMgr& bounties = *TongJiMgr::Instance();
    // An id of 0 means that no bounty has been offered yet.
    ASSERT_TRUE(Until([&] { return bounties.info->id != 0; }, 5));
    // Each round takes one bounty through its states: 1 once accepted, 2 once the target is dead,
    // and then the reward raises finishCount. Each step waits for the client to hear of the last
    // one.
    for (int done = 1; done <= 5; ++done) {
        const int id = bounties.info->id;
        bounties.Send_CS_AcceptTongJi(id);
        ASSERT_TRUE(Until([&] { return bounties.info->state == 1; }, 5));
        world.With([&, me = Me().id](sample::GameWorld& w) {
            GameObject& prey = w.Add(GameObject::Monster, w.content.bounties.at(id).target, kQingyun, {50, 50});
            // A copy, so the huge attack counts for this one hit and the player in the world stays
            // as weak as before.
            GameObject hunter = w.objects.at(me);
            hunter.attack = 1e6;
            w.Hit(hunter, prey, 0);
        });
        ASSERT_TRUE(Until([&] { return bounties.info->state == 2; }, 5));
        bounties.Send_CS_GetTongJiReward(id, 1);
        ASSERT_TRUE(Until([&] { return bounties.info->finishCount == done; }, 5));
    }
    // A whole day, 86400 seconds, passes midnight whatever the time was before.
    world.Advance(24 * 60 * 60);
    EXPECT_TRUE(Until([&] { return bounties.info->finishCount == 0; }, 5));
}

}  // namespace
