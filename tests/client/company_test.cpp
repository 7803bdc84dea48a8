// What the sample game server tells a player about the others, and after a lost connection.
#include "activities/dungeons/fuben_msg_mgr.h"
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "activities/quests/tong_ji_mgr.h"
#include "client/play.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_data.h"
#include "combat/skill_effect_show.h"
#include "core/common_setting.h"
#include "core/game_event.h"
#include "core/module_mgr.h"
#include "core/ui_tips.h"
#include "engine/interface/widgets.h"
#include "engine/show/mesh.h"
#include "engine/show/renderer.h"
#include "features/growth/function_data.h"
#include "features/growth/magic_key_data_mgr.h"
#include "features/growth/ride_data.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/bag_data.h"
#include "features/items/equip_data_mgr.h"
#include "features/items/numbers.h"
#include "features/social/chat_data.h"
#include "features/social/friend_data.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/numbers.h"
#include "features/social/team_data.h"
#include "handlers/ask.h"
#include "handlers/net_logic_game.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/friends.h"
#include "messages/items.h"
#include "messages/quests.h"
#include "messages/teams.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "net/manager.h"
#include "script/bag_data_lua.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

constexpr int kWhirlwind = 10201, kWolf = 2001, kChief = 2003, kPotion = 10001;

// The local player does nothing by itself. Another player has no client: the test moves it on the server.
class Company : public Play {
protected:
    explicit Company(const fs::path& game = kit::ProjectFile("resources")) : Play(game) {}
    void SetUp() override {
        Play::SetUp();
        Rest();
    }
    template <class F>
    void Change(F&& change) {
        world.With([&](sample::GameWorld& w) { change(w, w.players[kOther], w.objects[kOther]); });
    }
    static std::string NoteOn(const char* panel) {  // "" while the panel is closed
        const PanelBase* shown = MainPanelMgr::Instance()->GetLoadedPanel(panel);
        return shown && shown->IsShown() ? shown->node()->DeepFindChild("Note")->Get<engine::Text>()->text : "";
    }
    void Join(int map, engine::Vec2 at) {
        Change([&](sample::GameWorld& w, sample::GamePlayer& other, GameObject& body) {
            other.id = body.id = kOther;
            other.loads = false;
            body.type = GameObject::Player;
            body.kind = 1;
            body.map = map;
            body.at = body.goal = at;
            body.speed = 5;
            w.SetStrength(other, body);
        });
    }
    // Returns how far the client's actor is from its place on the server.
    float Astray(i64 id) {
        const engine::Vec2 real = world.With([&](sample::GameWorld& w) { return w.objects.at(id).at; });
        const engine::Vec3 seen = Seen(id)->GetPosition();
        return glm::distance(real, engine::Vec2(seen.x, seen.z));
    }
    static CActorObject* Seen(i64 id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }
    static bool IsRunning(i64 id) {
        const ACTOR_STATE state = Seen(id)->curActorState();
        return state == AS_RUN || state == AS_RUN_ATTACK;
    }

    static constexpr i64 kOther = 77;
};

TEST_F(Company, IsSeenWhereItIsAndWhatItDoes) {
    Join(kQingyun, {50, 40});
    Change([](sample::GameWorld& w, auto&, GameObject& body) { w.GoTo(body, {20, 40}); });
    ASSERT_TRUE(Until([] { return Seen(kOther); }, 5));
    for (int i = 0; i < 20; ++i) {
        Wait(0.2);
        EXPECT_LT(Astray(kOther), 1);
        EXPECT_TRUE(IsRunning(kOther));
    }

    Change([](sample::GameWorld& w, sample::GamePlayer& other, GameObject& body) {
        other.name = {'A', '#', '5', ',', '9', '{', '2', '}'};
        w.Gain(other, 100);
        body.hp -= 10;
        w.TellAttributes(other);
        EXPECT_GT(other.level, 1);
    });
    Wait(0.3);
    Change([](auto&, const sample::GamePlayer& other, const GameObject& body) {
        EXPECT_EQ(Seen(kOther)->m_BaseAttr->Level(), other.level);
        EXPECT_EQ(Seen(kOther)->curHp(), i64(body.hp));
        EXPECT_EQ(Seen(kOther)->maxHp(), i64(body.maxHp));
    });
    EXPECT_TRUE(IsInChat("A＃5，9｛2｝ has reached level 2")) << Lines();
}

TEST_F(Company, IsSeenAttacking) {
    Join(kQingyun, {16, 42});
    ASSERT_TRUE(Until([] { return Seen(kOther); }, 5));
    const auto cast = [&] {
        Change([](sample::GameWorld& w, auto&, GameObject& body) { w.Cast(body, kWhirlwind, 0, body.at); });
        return Until([] { return Seen(kOther)->curActorState() == AS_ATTACK; }, 1);
    };
    ASSERT_TRUE(cast());
    Wait(1);
    EXPECT_EQ(Seen(kOther)->curActorState(), AS_ATTACK);
    EXPECT_TRUE(Until([] { return Seen(kOther)->curActorState() != AS_ATTACK; }, 2));

    ASSERT_TRUE(cast());
    Wait(1.3);  // players can't run earlier: the skill's stiff_time
    Change([](sample::GameWorld& w, auto&, GameObject& body) { w.GoTo(body, {16, 60}); });
    ASSERT_TRUE(Until([] { return IsRunning(kOther); }, 1));
    for (int i = 0; i < 25; ++i) {
        Wait(0.1);
        EXPECT_TRUE(IsRunning(kOther));
    }
}

TEST_F(Company, IsInvisibleDuringAnArenaFight) {
    Join(kQingyun, {16, 42});
    for (const bool fights : {false, true, false}) {
        Change([&](auto&, sample::GamePlayer& other, auto&) { other.playsAlone = fights; });
        EXPECT_TRUE(Until([&] { return !Seen(kOther) == fights; }, 5)) << fights;
    }
}

// The hit stops the monster on the client.
TEST_F(Company, SeesWhereAWalkingMonsterGoesAfterAHit) {
    Join(kQingyun, {34, 58});
    i64 wolf = 0;
    const auto hit = [&](sample::GameWorld& w, auto&, GameObject& body) {
        w.Hit(body, w.objects.at(wolf), 10101);
    };
    Change([&](sample::GameWorld& w, auto&, GameObject&) {
        wolf = w.Add(GameObject::Monster, kWolf, kQingyun, {34, 38}).id;
        w.objects.at(wolf).hp = 1e6;
    });
    ASSERT_TRUE(Until([&] { return Seen(wolf); }, 5));
    Change(hit);  // the wolf begins to hunt the player
    Wait(1.5);
    EXPECT_GT(Seen(wolf)->GetPosition().z, 42);
    Change(hit);
    Wait(0.3);
    EXPECT_EQ(Seen(wolf)->curActorState(), AS_BEHIT);
    Wait(0.7);
    EXPECT_TRUE(IsRunning(wolf));
}

// Some servers introduce the player again after a lost connection.
TEST_F(Company, IntroducesThePlayerAgainWithoutGainsButWithNewLooks) {
    constexpr int kWing = 1;
    int changes = 0;
    CoreEntry::gEventMgr()->AddListener(GE_FLY_ATTR, [&](GameEvent, EventArg event) {
        changes += event->objParameter.As<std::vector<double>>() != event->objParameter1.As<std::vector<double>>();
    });
    for (const int wing : {kWing, 0}) {
        world.With([id = Me().id, wing](sample::GameWorld& w) {
            const sample::GamePlayer& self = w.players.at(id);
            MsgData_sMeInfo me;
            me.RoleID = id;
            me.RoleName = self.name;
            me.Job = self.job;
            me.Weapon = self.weapon;
            me.Wing = wing;
            w.Tell(self, me);
            w.TellAttributes(self);
        });
        EXPECT_TRUE(Until([&] { return Player()->mWing.Alive() == (wing != 0); }, 2)) << wing;
        Wait(0.2);
        EXPECT_EQ(changes, 0);
    }
}

// The server accepts the report of a cutscene, but no impossible walk. The player walks on from where it puts
// them.
TEST_F(Company, AgreesWhereTheLocalPlayerIs) {
    const engine::Vec2 place{34, 58};
    const i64 id = Me().id;
    const auto expectAt = [&](engine::Vec2 goal) {
        const auto agrees = [&] { return glm::distance(Body().at, goal) < 0.1f && Astray(id) < 0.1f; };
        EXPECT_TRUE(Until(agrees, 20));
        Wait(0.5);
        EXPECT_TRUE(agrees());
    };
    Player()->SetPosition(place.x, place.y);
    NetLogicGame::Instance()->SendReqMoveTo(33000, 57000, 34000, 58000);
    expectAt(place);
    EXPECT_EQ(world.corrections, 0);
    Player()->SetPosition(12, 40);
    Player()->MoveToPos({16, 0, 40}, true);
    expectAt({16, 40});
    EXPECT_EQ(world.corrections, 1);
    Player()->MoveToPos({44, 0, 58}, true);
    Wait(1);
    Change([&](sample::GameWorld& w, auto&, auto&) { w.PutAt(w.objects.at(id), place); });
    expectAt({44, 58});
    for (int i = 0; i < 10; ++i) Player()->MoveToDir(engine::kRight), Wait(0.05);
    Play::Change(true);  // the new shape stands still until it is steered, too
    Wait(2);
    EXPECT_LT(Astray(id), 0.1f);
}

TEST_F(Company, GathersNothingAfterItsDeath) {
    for (const bool dies : {true, false}) {
        const i64 plant = world.With([id = Me().id](sample::GameWorld& w) {
            const GameObject& herb = w.Add(GameObject::Collection, 4001, kQingyun, w.objects.at(id).at);
            w.players.at(id).gathers = herb.id;
            w.players.at(id).gathered = w.now + 1;
            return herb.id;
        });
        if (dies) Kill();
        Wait(1.5);
        EXPECT_EQ(world.With([&](sample::GameWorld& w) { return w.objects.at(plant).There(); }), dies);
        Until([] { return Player() && !Player()->IsDeath(); }, 30);
    }
}

TEST_F(Company, CanInviteThePlayerWhomNobodyControls) {
    std::atomic<int> answer = 0;
    world.server.Handle(MsgData_cTeamInviteApprove::kId, [&](const sample::GameRequest& request) {
        answer = sample::Unpack<MsgData_cTeamInviteApprove>(request.body).Operate;
    });
    world.With([id = Me().id](sample::GameWorld& w) { w.Tell(w.players.at(id), MsgData_sTeamInviteRequest()); });
    EXPECT_TRUE(Until([&] { return answer == 1; }, 3)) << Lines();
}

TEST_F(Company, BringsAPetThatTheStoryDoesNotTakeForThePlayersOwn) {
    const engine::Vec3 here = Player()->GetPosition();
    Join(kQingyun, {here.x + 1, here.z});
    Change([](sample::GameWorld& w, sample::GamePlayer& other, auto&) { w.Gain(other, 1500); });
    ASSERT_TRUE(Until([] { return !CoreEntry::gActorMgr()->GetAllPetActors().empty(); }, 5));
    Wait(0.2);
    EXPECT_FALSE(Told("Is joined by")) << Lines();
}

TEST_F(Company, SeesTheSameRobotAfterTheCaptainHasBecomeStronger) {
    const auto& team = PlayerData::Instance()->TeamData();
    const auto robotsLevel = [&] { return team.Members.size() == 2 ? team.Members.back()->Level : 0; };
    Ask<MsgData_cTeamCreate>(0, 0);
    ASSERT_TRUE(Until([&] { return robotsLevel() == 1; }, 6));
    world.With([id = Me().id](sample::GameWorld& w) { w.Gain(w.players.at(id), 1500); });
    Wait(0.3);
    EXPECT_EQ(robotsLevel(), 1);
    Ask<MsgData_cTeamInfo>(0);  // a member who joins now gets the same answer
    Wait(0.3);
    EXPECT_EQ(robotsLevel(), 1);
}

// The other players have no client: the test sends their requests.
TEST_F(Company, FillsTheTeamInPlaceOfTheRobotAndKeepsTheSeatOfWhoeverLeavesTheGame) {
    constexpr int kBo = -1, kLin = -2;  // connections
    const auto request = [&](int connection, const auto& record) {
        world.server.Answer({.connection = connection, .cmd = record.kId, .body = sample::Pack(record)});
    };
    const auto& team = PlayerData::Instance()->TeamData();
    const auto members = [&] {
        std::string names;
        for (const auto& member : team.Members) {
            if (member->RoleID == Me().id) continue;
            names += reinterpret_cast<const char*>(member->RoleName.data());
            names += member->Online ? " " : "? ";
        }
        return names;
    };
    const auto becomes = [&](std::string_view expected, double seconds = 2) {
        EXPECT_TRUE(Until([&] { return members() == expected; }, seconds)) << members();
    };
    world.With([&, at = Body().at](sample::GameWorld& w) {
        for (const auto& [name, connection] : {std::pair("Bo", kBo), std::pair("Lin", kLin)}) {
            sample::GamePlayer& player = w.AddPlayer(name, kQingyun, at);
            player.connection = connection;
            player.lost = w.now + 1000;  // the server waits for the connection
        }
    });
    Ask<MsgData_cTeamCreate>(0, 0);
    becomes("Yun (robot) ", 6);
    MsgData_cTeamInviteApprove joins;
    joins.TeamID = team.TeamID;
    request(kBo, joins);
    Wait(0.3);
    EXPECT_EQ(NoteOn("UIHint"), "Bo doesn't join your team");
    joins.Operate = 1;
    request(kBo, joins);
    becomes("Yun (robot) Bo ");
    EXPECT_EQ(NoteOn("UIHint"), "Bo joins the team");
    request(kLin, joins);
    becomes("Bo Lin ");
    request(kBo, MsgData_cLeaveGame());
    becomes("Bo? Lin ");
    Wait(50);
    becomes("Bo? Lin ");
    becomes("Lin ", 15);
    EXPECT_EQ(NoteOn("UIHint"), "Bo leaves the team");
    becomes("Lin Yun (robot) ", 5);
}

TEST_F(Company, GetsAfterALostConnectionWhatCameMeanwhile) {
    constexpr int kMounts = 5;
    const auto& team = PlayerData::Instance()->TeamData();
    const auto potions = [] {
        return LuaMgr::DoString("return ModelManager.BagDataModel:GetItemNumber(0, 10001)")[0].As<int>();
    };
    ASSERT_EQ(potions(), 0);
    Ask<MsgData_cTeamCreate>(0, 0);
    ASSERT_TRUE(Until([&] { return team.Members.size() == 1; }, 2));
    world.With([id = Me().id](sample::GameWorld& w) { w.objects.at(id).speed = 1; });
    Player()->MoveToPos({30, 0, 40}, true);
    Wait(1);
    world.server.Cut();
    Player()->StopMove(true);  // the server doesn't learn this
    world.With([id = Me().id](sample::GameWorld& w) {
        w.Gain(w.players.at(id), 1500);
        w.Give(w.players.at(id), kPotion, 3);
    });
    world.Advance(5);  // a robot joins the team
    const auto& mails = MailDataMgr::Instance()->Mail;
    const auto hasAll = [&] { return potions() == 3 && team.Members.size() == 2 && !mails.empty(); };
    ASSERT_TRUE(Until(hasAll, 60)) << Lines();
    EXPECT_TRUE(PlayerData::Instance()->FuncData().IsFunctionOpen(kMounts));
    EXPECT_EQ(PlayerData::Instance()->RideData().Stage, 1);
    Wait(2);
    EXPECT_LT(Astray(Me().id), 0.1f);
    ExpectErrorsOfLostLinks();
}

TEST_F(Company, KnowsItsSkillsLooksAndBuffsAfterALostConnectionAndOnTheNextMap) {
    constexpr int kCharge = 10301, kSteelSword = 20002, kEnraged = 503, kLarger = 511;
    const i64 id = Me().id;
    const auto change = [&](auto&& f) {
        world.With([&](sample::GameWorld& w) { f(w, w.players.at(id), w.objects.at(id)); });
    };
    const auto loseConnection = [&](auto&& meanwhile) {
        const int before = world.server.Count(MsgData_cReconnect::kId);
        world.server.Cut();
        change(meanwhile);
        ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) > before; }, 60)) << Lines();
        Wait(1);
    };
    change([&](sample::GameWorld& w, sample::GamePlayer& self, GameObject&) {
        w.Gain(self, 1500);
        w.EachPart([&](sample::GamePart& part) { part.OnUse(self, {.buff = kEnraged}); });
    });
    Ask<MsgData_cChangeRideState>(1);
    ASSERT_TRUE(Until([] { return Player()->IsRiding() && Player()->GetBuffWithCfgId(kEnraged); }, 5));

    loseConnection([&](sample::GameWorld& w, sample::GamePlayer& self, GameObject& body) {
        self.mount = 0;
        self.weapon = kSteelSword;
        self.ready[kCharge] = w.now + 100;
        body.buffs = {{.id = 77, .row = kLarger, .kind = &w.content.buffs.at(kLarger), .ends = w.now + 1000}};
    });
    EXPECT_FALSE(Player()->IsRiding());
    EXPECT_EQ(Player()->m_BaseAttr->Weapon, kSteelSword);
    EXPECT_GT(PlayerData::Instance()->SkillData().GetSkillCD(kCharge), 0);
    EXPECT_FALSE(Player()->GetBuffWithCfgId(kEnraged));
    EXPECT_TRUE(Player()->GetBuffWithCfgId(kLarger));

    SendToTheOtherMap();
    EXPECT_TRUE(Until([&] { return IsInMap(kRidge) && Player()->GetBuffWithCfgId(kLarger); }, 20)) << Lines();
    ExpectErrorsOfLostLinks();
}

// The connection is lost while the server answers.
TEST_F(Company, LearnsAfterALostConnectionWhatItsActionsLedTo) {
    constexpr int kHerb = 4001, kSteelSword = 20002;
    const auto& quests = TaskMgr::Instance()->questList;
    const auto answersInVain = [&](i16 answer, auto&& act) {
        world.server.Disturb([=, isDue = std::make_shared<std::atomic<bool>>(true)](i16 cmd) {
            using Fate = sample::GameServer::Fate;
            return cmd == answer && isDue->exchange(false) ? Fate::EndsTheLink : Fate::Arrives;
        });
        const int before = world.server.Count(MsgData_cReconnect::kId);
        act();
        for (int i = 0; i < 2; ++i) {  // the client notices the loss when it sends something
            Wait(0.5);
            Ask<MsgData_cTeamInfo>(0);
        }
        ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) > before; }, 60)) << Lines();
        Wait(1);
    };
    const auto gather = [&] {
        world.With([id = Me().id](sample::GameWorld& w) {
            const GameObject& herb = w.Add(GameObject::Collection, kHerb, kQingyun, {90, 90});
            w.EachPart([&](sample::GamePart& part) { part.OnGather(w.players.at(id), herb); });
        });
    };
    TaskMgr::Instance()->Send_CS_AcceptQuest(1);
    ASSERT_TRUE(Until([&] { return TaskMgr::Instance()->GetCurTaskMsg(1)->state == 1; }, 5));
    gather();
    ASSERT_TRUE(Until([] { return CoreEntry::gMorphMgr()->IsMorphing(); }, 5));
    ASSERT_TRUE(Until([] { return !CoreEntry::gMorphMgr()->IsMorphing(); }, 20));
    answersInVain(MsgData_sChangeBegin::kId, gather);
    EXPECT_TRUE(CoreEntry::gMorphMgr()->IsMorphing());
    EXPECT_TRUE(Until([] { return !CoreEntry::gMorphMgr()->IsMorphing(); }, 10));

    ASSERT_EQ(TaskMgr::Instance()->GetCurTaskMsg(1)->state, 2);
    answersInVain(MsgData_sFinishQuestResult::kId, [] { TaskMgr::Instance()->Send_CS_FinishQuest(1, 1, 1); });
    EXPECT_FALSE(quests.contains(1));
    EXPECT_TRUE(quests.contains(2));

    answersInVain(MsgData_sRoleAttrInfoNotify::kId, [&] {
        world.With([id = Me().id](sample::GameWorld& w) {
            GameObject hero = w.objects.at(id);
            hero.attack = 1e6;
            w.Hit(hero, w.Add(GameObject::Monster, kChief, kQingyun, {90, 90}), 0);
        });
        world.Advance(7);
    });
    EXPECT_EQ(PlayerData::Instance()->BagData().GetItemNumber(BagType::ITEM_BAG_TYPE_COMMON, kSteelSword), 1);
    ExpectErrorsOfLostLinks();
}

TEST_F(Company, SellsHundredsOfPiecesAtOnce) {
    constexpr int kSword = 20001, kPieces = 300, kBags[] = {0, 2, 18, 19};
    EquipDataMgr& equipment = *EquipDataMgr::Instance();
    const auto tell = [&](const auto& record) {
        CoreEntry::netMgr()->Reconnect()->netClientThread->Handle(record.kRawId, sample::Pack(record));
    };
    for (const int bag : kBags) {
        MsgData_sQueryItemResult list;
        list.Bag = bag, list.Size = list.ItemCount = kPieces + 1;
        for (int i = 0; i <= kPieces; ++i) {
            const auto& item = list.ItemInfoList.emplace_back(std::make_shared<MsgData_sItemInfo>());
            item->UID = 1000 * (bag + 1) + i, item->ID = kSword, item->Count = 1, item->Bag = bag, item->Pos = i;
            equipment.GetEquipAttrInfo(item->UID);
        }
        tell(list);
    }
    const auto remove = [&](int pos) {
        MsgData_sItemDel gone;
        gone.Pos = pos;
        tell(gone);
    };
    const double begin = ThreadSeconds();
    for (int pos = 0; pos < kPieces; ++pos) remove(pos);
    EXPECT_LT(ThreadSeconds() - begin, 10 * SecondsOfSameWork());
    EXPECT_FALSE(equipment.EquipAttrInfo(1000));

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
    LuaMgr::DoString("ConfigData.Table 't_item'[10002].groupcd = 0");
    world.With([id = Me().id](sample::GameWorld& w) {
        const sample::GamePlayer& me = w.players.at(id);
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
    for (const int next : {kPotion, 10002, kPotion}) {
        const LuaTable potion = PlayerData::Instance()->BagDataLua().GetPotion();
        EXPECT_EQ(potion.GetOr<int>("ID"), next);
        PlayerData::Instance()->BagDataLua().SendUseItemRequest(0, potion.GetOr<int>("Pos"), 1, 0);
        Wait(0.5);
    }
}

TEST_F(Company, LiesWhereItDied) {
    Join(kQingyun, {16, 44});
    ASSERT_TRUE(Until([] { return Seen(kOther); }, 5));
    Change([](sample::GameWorld& w, auto&, GameObject& body) { w.GoTo(body, {40, 44}); });
    Player()->MoveToPos({40, 0, 40}, true);
    Wait(1);
    for (const i64 id : {kOther, Me().id}) Kill(id);
    Wait(0.5);
    for (const i64 id : {kOther, Me().id}) {
        EXPECT_TRUE(Seen(id)->IsDeath());
        EXPECT_LT(Astray(id), 0.01f);
    }
}

TEST_F(Company, MayRunWhileTheNetworkStalls) {
    world.With([](sample::GameWorld& w) {  // without the monsters, which would attack the player on the way
        std::erase_if(w.objects, [](const auto& object) { return object.second.type == GameObject::Monster; });
    });
    Player()->MoveToPos({40, 0, 40}, true);
    Wait(1);
    world.server.Stall(true);
    Wait(1);
    Player()->MoveToPos({12, 0, 40}, true);  // the server still lets the player run ahead
    Wait(3);
    world.server.Stall(false);
    EXPECT_TRUE(Until([&] { return Body().at.x == 12 && Astray(Me().id) < 0.1f; }, 20));
    EXPECT_EQ(world.corrections, 0);
}

// A phone that sleeps reads nothing. The server must not wait for it.
TEST_F(Company, GoesOnAfterThePhoneHasSlept) {
    const int link = Me().connection;
    const sample::Bytes message = sample::GameServer::Packet(MsgData_sSkillCDList::kId, sample::Bytes(1000));
    const auto sleep = [&](int messages) {
        for (; messages > 0 && world.server.IsOpen(link); --messages) world.server.SendTo(link, message);
    };
    sleep(3000);  // some minutes
    Wait(10);
    EXPECT_TRUE(world.server.IsOpen(link));
    sleep(1'000'000);
    EXPECT_FALSE(world.server.IsOpen(link));
    EXPECT_TRUE(Until([&] { return world.server.IsOpen(Me().connection) && IsInMap(kQingyun); }, 120)) << Lines();
    ExpectErrorsOfLostLinks();
}

TEST_F(Company, ReadsWhatOperatorsAnnounce) {
    const std::string text = "All get a {2,10001}";
    MsgData_sNotice notice;
    notice.ID = ChatData::SpecialNoticeID;
    notice.Param.assign(text.begin(), text.end());
    notice.ParamSize = u32(text.size());
    for (const auto& [places, panel] : {std::pair("14", "UINotice"), {"5", "UIHint"}}) {
        LuaMgr::DoString(engine::Format("ConfigData.Table 't_notice'[10000].pos = '{0}'", places));
        Tell(notice);
        EXPECT_TRUE(Until([&] { return NoteOn(panel) == "All get a Small potion"; }, 2)) << places;
        EXPECT_TRUE(Until([&] { return NoteOn(panel).empty(); }, 5));
    }
}

// Neither tips nor other panels, loads or further announcements hide an announcement too early.
TEST_F(Company, HasTimeToReadEachAnnouncement) {
    std::map<std::string, int> frames;  // by the announcement that they show
    const auto watch = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.05) {
            Wait(0.05);
            ++frames[NoteOn("UINotice")];
        }
    };
    UITips::ShowNotice("closes", false, 0);
    watch(0.3);
    UITips::ShowTips("a tip");
    watch(0.3);
    MainPanelMgr::Instance()->HideAllDialog();  // opening another panel does the same
    watch(0.3);
    SendToTheOtherMap();
    watch(5);
    EXPECT_NEAR(frames["closes"], 60, 5);
    for (const char* text : {"a", "b", "c", "d"}) UITips::ShowNotice(text, false, 0);
    LuaMgr::DoString("ModelManager:Reset()");  // the player takes another role
    watch(8);
    for (const auto& [text, expected] : {std::pair("a", 20), {"b", 20}, {"c", 30}, {"d", 60}})
        EXPECT_NEAR(frames[text], expected, 3) << text;
    EXPECT_EQ(NoteOn("UINotice"), "");

    UITips::ShowNotice(
        "The server closes in 5 minutes for an update. Please leave all dungeons before, or you lose "
        "what you have found in them. We are back tomorrow morning",
        false, 0);
    Wait(0.1);
    const engine::Node* strip = MainPanelMgr::Instance()->GetPanel("UINotice")->node()->Child("Strip");
    EXPECT_LT(strip->Child("Note")->Get<engine::Text>()->preferredHeight(), strip->AsRect()->size().y);
}

// The time to show a line must only grow with its length, or one player could stop the game of all others.
TEST_F(Company, ReadsStrangeChatQuickly) {
    const auto repeat = [](std::string_view part, int count) {
        std::string text;
        for (int i = 0; i < count; ++i) text += part;
        return text;
    };
    for (const std::string& text :
         {"<" + repeat("a", 20'000), repeat("<image name=", 300), "<href param=101>" + repeat("<", 60'000)}) {
        MsgData_sChat line;
        line.SenderID = kOther;
        line.Channel = ChatChannel::CHAT_CHANNEL_WORLD;
        line.Text.assign(text.begin(), text.end());
        line.TextSize = u32(text.size());
        for (int i = 0; i < 10; ++i) Tell(line);
        const double begin = ThreadSeconds();
        Wait(1);
        MainPanelMgr::Instance()->ShowPanel("UIRole");
        Wait(0.5);
        MainPanelMgr::Instance()->ShowPanel("UIMain");
        EXPECT_LT(ThreadSeconds() - begin, 3) << text.substr(0, 20);
    }
}

TEST_F(Company, MayHaveHundredsOfFriends) {
    MsgData_sRelationList list;
    for (i64 id = 1; id <= 800; ++id) {
        list.RelationList.push_back(std::make_shared<MsgData_sRelationVO>());
        list.RelationList.back()->RoleID = id;
        list.RelationList.back()->RelationFlag = 1;
        ++list.RelationCount;
    }
    Tell(list);
    const auto& friends = PlayerData::Instance()->FriendData();
    EXPECT_TRUE(
        Until([&] { return friends.GetRelationList(RelationType::RELATION_TYPE_FRIEND).size() == 800; }, 5));
}

TEST_F(Company, RidesOnAfterAFightOnTheWay) {
    const i64 wolf = world.With([id = Me().id](sample::GameWorld& w) {
        w.Gain(w.players.at(id), 1500);
        GameObject& prey = w.Add(GameObject::Monster, kWolf, kQingyun, {34, 42});
        prey.hp = 1e6;
        prey.casts = 1, prey.strikes = 1e9;  // a cast that never hits: the wolf stays where it is
        return prey.id;
    });
    const auto travel = [] { PlayerData::Instance()->MoveToPos({10, 0, 10}, kRidge, 0); };
    travel();
    ASSERT_TRUE(Until([&] { return Player()->IsRiding() && Player()->GetPosition().x > 32; }, 10));
    Player()->SelectTarget(Seen(wolf));
    VRN_ModuleMgr::MM()->GSkillCastMgr->CastSkill(10101);
    ASSERT_TRUE(Until([&] { return Player()->curActorState() == AS_ATTACK && !Me().mount; }, 3));
    const int asked = world.server.Count(MsgData_cChangeRideState::kId);
    travel();
    Wait(4);
    EXPECT_EQ(world.server.Count(MsgData_cChangeRideState::kId), asked);
    EXPECT_TRUE(Until([] { return Player()->IsRiding(); }, 3));
}

// The player leaves it by a button, and returns after another player's victory.
TEST_F(Company, LeavesTheDungeon) {
    const auto button = [] {
        return MainPanelMgr::Instance()->GetPanel("UIMain")->node()->DeepFindChild("Exit")->Get<engine::Button>();
    };
    world.With([id = Me().id](sample::GameWorld& w) { w.players.at(id).dungeon = &w.content.quests.at(4); });
    for (const bool wins : {false, true}) {
        EXPECT_FALSE(button()->object()->Active());
        FubenMsgMgr::Instance()->Send_CS_EnterDungeonQuest(1, 1);
        ASSERT_TRUE(Until([&] { return IsInMap(kCamp) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 30))
            << Lines();
        EXPECT_TRUE(button()->object()->Active());
        CoreEntry::gAutoAIMgr()->StartByItself();  // an attack or a pause does this
        if (wins) {
            Join(kCamp, {10, 10});
            ASSERT_EQ(Me().exp, 0);
            Change([](sample::GameWorld& w, auto&, GameObject& body) {
                body.attack = 1e6;
                for (auto& [id, object] : w.objects)
                    if (object.kind == kChief && object.map == kCamp) return w.Hit(body, object, 0);
            });
        } else {
            button()->Click();
        }
        ASSERT_TRUE(Until([&] { return IsInMap(kQingyun) && MainPanelMgr::Instance()->IsShow("UIMain"); }, 30))
            << wins << " " << Lines();
        EXPECT_EQ(Me().exp > 0, wins);
        EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    }
    EXPECT_EQ(FubenMsgMgr::Instance()->questRsp->state, 0);
}

// Auto-fight asks the server where monsters are.
TEST_F(Company, FindsDistantMonstersInADungeon) {
    Replace("Data/CommonSetting.text", "MAP_SEARCH_RADIUS = 100", "MAP_SEARCH_RADIUS = 10");
    CommonSetting::Instance()->ReLoadClientSettingData();
    Send(kCamp);
    ASSERT_TRUE(Until([&] { return IsInMap(kCamp); }, 30)) << Lines();
    bool hasKilled = false;
    Listeners events;
    events.On(GE_MONSTER_DEATH, [&](GameEvent, EventArg) { hasKilled = true; });
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    EXPECT_TRUE(Until([&] { return hasKilled; }, 40)) << Lines();
}

TEST_F(Company, GetsFiveBountiesEachDay) {
    world.With([id = Me().id](sample::GameWorld& w) { w.Gain(w.players.at(id), 1500); });
    TongJiMgr& bounties = *TongJiMgr::Instance();
    ASSERT_TRUE(Until([&] { return bounties.info->id != 0; }, 5));
    for (int done = 1; done <= 5; ++done) {
        const int id = bounties.info->id;
        bounties.Send_CS_AcceptTongJi(id);
        ASSERT_TRUE(Until([&] { return bounties.info->state == 1; }, 5));
        world.With([&, me = Me().id](sample::GameWorld& w) {
            GameObject& prey = w.Add(GameObject::Monster, w.content.bounties.at(id).target, kQingyun, {50, 50});
            GameObject hunter = w.objects.at(me);
            hunter.attack = 1e6;
            w.Hit(hunter, prey, 0);
        });
        ASSERT_TRUE(Until([&] { return bounties.info->state == 2; }, 5));
        bounties.Send_CS_GetTongJiReward(id, 1);
        ASSERT_TRUE(Until([&] { return bounties.info->finishCount == done; }, 5));
    }
    world.Advance(24 * 60 * 60);
    EXPECT_TRUE(Until([&] { return bounties.info->finishCount == 0; }, 5));
}

struct SecondCoat : GameCopy {
    SecondCoat() {
        Edit("Lua/Config/t_equip.lua", {{"    [20101] =",
                                         "    [20102] = {id = 20102, name = 'Red coat', pos = 1, quality = 1, "
                                         "vmesh1 = 103},\n    [20101] ="}});
    }
};
struct Coats : SecondCoat, Company {
    Coats() : Company(game.Path()) {}
    bool Wears(i64 id, const char* mesh) {
        const auto worn = CoreEntry::gResLoader()->Load<engine::Mesh>(mesh);
        return Until([&] { return Seen(id)->object()->GetBelow<engine::SkinnedRenderer>()->mesh == worn; }, 3);
    }
    static constexpr int kLinen = 20101, kFestive = 20102;
    static constexpr const char *kPlain = "Model/player/body", *kRed = "Model/player/festive_body";
};

TEST_F(Coats, AreSeenByEverybody) {
    const i64 me = Me().id;
    const auto change = [&](auto&& f) { world.With([&](sample::GameWorld& w) { f(w, w.players.at(me)); }); };
    Change([](auto&, sample::GamePlayer& other, auto&) { other.coat = kFestive; });
    Join(kQingyun, Body().at + engine::Vec2(2, 0));
    ASSERT_TRUE(Until([] { return Seen(kOther); }, 5));
    EXPECT_TRUE(Wears(kOther, kRed));

    change([](sample::GameWorld& w, sample::GamePlayer& self) { w.Give(self, kFestive, 1); });
    Ask<MsgData_cSwapItem>(0, 1, 0, 1);  // puts it on
    EXPECT_TRUE(Wears(me, kRed));
    Send(kRidge);
    ASSERT_TRUE(Until([&] { return IsInMap(kRidge); }, 20)) << Lines();
    EXPECT_TRUE(Wears(me, kRed));
    Ask<MsgData_cSwapItem>(1, 0, 1, 5);  // takes it off
    EXPECT_TRUE(Wears(me, kPlain));
    EXPECT_EQ(Me().coat, 0);

    world.server.Cut();
    change([](auto&, sample::GamePlayer& self) { self.coat = kFestive; });
    ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) > 0; }, 60)) << Lines();
    EXPECT_TRUE(Wears(me, kRed));
    ExpectErrorsOfLostLinks();
}

// Two magic keys, of which one has a short range, and a map where players may fight each other.
struct KeysAndRivals : GameCopy {
    KeysAndRivals() {
        Edit("Lua/Config/t_skill.lua", {{"    [20041] =", R"(
            [10801] = Skill {id = 10801, showtype = 63, name = "Lantern", cd = 20000, min_dis = 20, effect_1 = 4},
            [10802] = Skill {id = 10802, showtype = 63, name = "Candle", cd = 20000, min_dis = 2, effect_1 = 4, priority = 9},
            [20041] =)"}});
        Edit("Lua/Config/t_skillaction.lua", {{"    [20011] =", R"([10801] = Action(10801, "", "fx_whirl", 1),
            [10802] = Action(10802, "", "fx_whirl", 1), [20011] =)"}});
        Edit("Lua/Config/t_monster.lua", {{"hit_turn = 1,", "hit_turn = 0,"}});  // else no magic key casts
        Edit("Lua/Config/t_map.lua", {{"qingyun.sound_id, ", "ridge.can_changePK = '0,5'\nqingyun.sound_id, "}});
    }
};
struct Fights : KeysAndRivals, Company {
    Fights() : Company(game.Path()) {}
    bool HasCast(int skill) { return Me().ready[skill] > 0; }
    static constexpr int kBlow = 10101, kLight = 10401, kLantern = 10801, kCandle = 10802, kStun = 501,
                         kHaste = 502;
};

// Magic keys cast by themselves when their owner hits somebody.
TEST_F(Fights, MagicKeysLetTheirOwnersWalkOn) {
    for (const int skill : {kLantern, kCandle}) {
        auto& key = PlayerData::Instance()->MagicKeyDataMgr().MagicKeyInfo[skill];
        key = std::make_shared<cMagickeyinfo>();
        key->activeSkillID = skill;
    }
    LuaMgr::DoString(R"(
        local bags, worn = ModelManager.BagDataModel, BagType.TIEM_BAG_TYPE_MAGICKEY
        local In, keys = bags.In, {Clear = function() end}
        function keys:GetItemInfo(key) return {UID = key, Bag = worn, Pos = key} end
        function bags:In(bag) return bag == worn and keys or In(self, bag) end
        for _, key in pairs {10801, 10802} do bags.found[key] = {Bag = worn, Pos = key} end)");
    i64 wolf = 0;
    Join(kQingyun, {60, 40});
    Change([&, me = Me().id](sample::GameWorld& w, auto&, GameObject&) {
        w.PutAt(w.objects.at(me), {50, 40});
        std::erase_if(w.objects, [](const auto& entry) { return entry.second.type == GameObject::Monster; });
        wolf = w.Add(GameObject::Monster, kWolf, kQingyun, {50, 47}).id;
        w.objects.at(me).hp = w.objects.at(wolf).hp = 1e6;
        w.objects.at(wolf).speed = 0;  // it stays out of the candle's reach, and can't bite
        w.players.at(me).level = 60;   // for the mount
    });
    ASSERT_TRUE(Until([&] { return Seen(wolf) && Seen(kOther) && Player()->GetPosition().x > 49; }, 5));

    Player()->SelectTarget(Seen(wolf));
    VRN_SkillCastMgr& casts = *VRN_ModuleMgr::MM()->GSkillCastMgr;
    casts.CastSkill(kLight);
    Wait(0.45);
    PlayerData::Instance()->RideData().SendChangeRideStateRequest(1);
    Wait(1.5);  // the shot hits meanwhile
    EXPECT_TRUE(Player()->IsRiding());
    EXPECT_FALSE(HasCast(kLantern));

    Until([&] { return !casts.InCDCoolState(kLight); }, 20);
    casts.CastSkill(kLight);
    Wait(0.45);
    Player()->MoveToPos({50, 0, 20}, true);
    EXPECT_FALSE(HasCast(kLantern));
    EXPECT_TRUE(Until([&] { return HasCast(kLantern); }, 2));  // the shot hits meanwhile
    EXPECT_TRUE(Until([] { return engine::Distance(Player()->GetPosition(), {50, 0, 20}) < 1; }, 6));
    EXPECT_LT(glm::distance(Body().at, engine::Vec2(50, 20)), 2);
    EXPECT_FALSE(HasCast(kCandle));  // it would hit nobody

    Change([&](sample::GameWorld& w, auto&, GameObject& body) { w.GoTo(body, {60, 10}); });
    Wait(1);
    Change([&](sample::GameWorld& w, auto&, GameObject& body) { w.Cast(body, kLantern, wolf, body.at); });
    Wait(0.3);
    EXPECT_TRUE(Seen(kOther)->object()->GetBelow<VRN_SkillEffectShow>());
    for (int i = 0; i < 10; ++i) {
        Wait(0.2);
        EXPECT_TRUE(IsRunning(kOther));
        EXPECT_LT(Astray(kOther), 1);
    }
}

// Only the second map allows fights between players.
TEST_F(Fights, BetweenPlayersHaveTheirOwnRules) {
    for (const int map : {kQingyun, kRidge}) {
        SCOPED_TRACE(map);
        Send(map);
        ASSERT_TRUE(Until([&] { return IsInMap(map); }, 30)) << Lines();
        Join(map, Body().at + engine::Vec2(2, 0));
        ASSERT_TRUE(Until([] { return Seen(kOther); }, 5));
        for (const int buff : {kStun, kHaste}) {
            MsgData_sAddBuffer added;
            added.TargetID = kOther, added.BufferInstanceID = added.BufferTemplateID = buff, added.Life = 5000;
            Tell(added);
        }
        PlayerData::LastNoteSwitchPKTime = 0;  // at most one hint in a minute
        Change([&, me = Me().id](sample::GameWorld& w, auto&, GameObject& body) {
            w.Hit(body, w.objects.at(me), kBlow);
        });
        Wait(0.5);
        const engine::Node& body = *Seen(kOther)->node();
        EXPECT_TRUE(body.DeepFindChild("fx_stun(Clone)"));
        EXPECT_EQ(body.DeepFindChild("fx_haste(Clone)") != nullptr, map == kQingyun);  // it helps
        const PanelBase* hint = MainPanelMgr::Instance()->GetPanel("TipSwitchPKNote");
        EXPECT_EQ(hint && hint->IsShown(), map == kRidge);
    }
}

}  // namespace
