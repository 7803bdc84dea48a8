// What the sample game server tells a player about the others, and after a lost connection.
#include "client/company.h"
#include "activities/quests/task_mgr.h"
#include "combat/skill_data.h"
#include "core/game_event.h"
#include "engine/show/mesh.h"
#include "engine/show/renderer.h"
#include "features/growth/function_data.h"
#include "features/growth/ride_data.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/bag_data.h"
#include "features/items/numbers.h"
#include "features/social/mail_data_mgr.h"
#include "features/social/team_data.h"
#include "handlers/ask.h"
#include "handlers/net_logic_game.h"
#include "messages/appearance.h"
#include "messages/quests.h"
#include "messages/teams.h"
#include "script/lua_mgr.h"

namespace {

constexpr int kWhirlwind = 10201, kWolf = 2001, kChief = 2003, kPotion = 10001;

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

// A server that has hung may read an older connection's request last.
TEST_F(Company, StaysOnItsNewestConnection) {
    world.server.Cut();
    ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cReconnect::kId) == 1; }, 60)) << Lines();
    Wait(1);
    const int link = Me().connection;
    auto old = world.server.Requests();
    std::erase_if(old, [](const auto& request) { return request.cmd != MsgData_cReconnect::kId; });
    old.front().connection = link - 1;
    world.OnReconnect(old.front());
    EXPECT_EQ(Me().connection, link);
    ExpectErrorsOfLostLinks();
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

}  // namespace
