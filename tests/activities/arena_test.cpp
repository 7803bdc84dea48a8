#include <random>

#include "activities.h"
#include "activities/arena/arena_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/other_player.h"
#include "actor/role_data.h"
#include "combat/combat_records.h"
#include "core/game_event.h"
#include "engine/services/math.h"
#include "kit/map_actors.h"
#include "messages/dungeons.h"
#include "navigation/agents/pet_agent.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "platform/event_logger_mgr.h"
#include "ui/panels/panel_mgr.h"

using engine::Vec2;
using engine::Vec3;

namespace {

std::shared_ptr<MsgData_sResArenaMemVo> Fighter(i64 id, double hp = 1000) {
    auto fighter = std::make_shared<MsgData_sResArenaMemVo>();
    fighter->RoleID = id;
    fighter->Job = 1;
    fighter->Level = 10;
    fighter->HP = hp;
    fighter->Atk = 100;
    return fighter;
}

// ---- the rules

struct ArenaRules : Client {
    void SetUp() override {
        Client::SetUp();
        ShipScript(kit::kRowScripts);
        kit::Row("GetConsts", 3, "param = '1,1'");
        kit::Row("GetLevelUpInfoCfg", 10, "lv_pvesubdamage = 10");
        fight.Begin({a, b}, 0, 1);
        fight.isOver = false;
    }
    std::shared_ptr<MsgData_sResArenaMemVo> a = Fighter(1), b = Fighter(2);
    ArenaFight fight;
};

TEST_F(ArenaRules, DecideTheDamageOfAHit) {
    // The expected values use the default coefficients.
    a->AbsAtk = 7;
    const double reduction = double(0.8f) / (10 * 10 + 1);  // the defence is at least 1
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, (1 - reduction) * 100 + 7);
    EXPECT_FALSE(fight.Strike(0).isCritical);  // a critical chance of 0 / 0 counts as 0
    b->Def = 300;
    a->SubDef = 200;
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, (1 - double(0.8f) * 100 / (100 + 100)) * 100 + 7);
    a->DmgAdd = 100;
    b->DmgSub = 50;
    const double both = (1 + 100 * double(0.01f)) * (1 - 50 * double(0.01f));
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, ((1 - double(0.8f) * 100 / 200) * 100 + 7) * both);

    kit::Row("GetConsts", 3, "param = '2,2'");
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, ((1 - double(0.8f) * 100 / 200) * 200 + 7) * both);
    kit::Row("GetConsts", 3, "param = '1,1'");
    kit::Row("GetConsts", 61, "param = '9,9#0,0#1,1,0#0.5'");  // the last group is incomplete and ignored
    a->Cri = 1;
    a->DmgAdd = b->DmgSub = 0;
    a->CriValue = 2;
    const ArenaFight::Blow critical = fight.Strike(0);
    EXPECT_TRUE(critical.isCritical);
    EXPECT_DOUBLE_EQ(critical.damage, 107 * (2 + 0.5 + 1));
    kit::Row("GetConsts", 61, "param = '9,9#0,0#0.5,0,0'");
    int criticals = 0;
    for (int i = 0; i < 200; ++i) criticals += fight.Strike(0).isCritical;
    EXPECT_TRUE(criticals > 0 && criticals < 200) << "one hit in two";
    kit::Row("GetConsts", 61, "param = '9,9#0,0#1,1,0#0.5'");
    b->SubCri = 9;
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, 107 * (double(0.2f) + 1));
    kit::Row("GetConsts", 61, "param = '#0,x#0,0,0#0.5,0.2'");
    a->Atk = a->AbsAtk = 0;
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, 5);  // at least half the level
    a->Level = 2;
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, 100);  // damage of 1 or less becomes 100
    a->Level = 3;
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, 1.5);
    a->DmgAdd = std::numeric_limits<double>::quiet_NaN();
    EXPECT_DOUBLE_EQ(fight.Strike(0).damage, 100);
}

TEST_F(ArenaRules, NeverKillTheWinnerThatTheServerChose) {
    EXPECT_EQ(fight.Take(0, 1001), std::nullopt);  // refused: this hit would kill the winner
    EXPECT_EQ(fight.Take(0, 400.9), 400);
    EXPECT_EQ(fight.hp[0], 600);
    EXPECT_EQ(fight.Take(0, 600), 600);
    kit::Row("GetConsts", 3, "fval = 0.5");
    EXPECT_EQ(fight.Take(1, 100.6), 100);
    kit::Row("GetConsts", 3, "fval = 2");
    EXPECT_EQ(fight.Take(1, 100.6), 201);
    EXPECT_EQ(fight.Take(1, 1e300), 699);  // no more than the remaining HP
    EXPECT_EQ(fight.hp[1], 0);
    fight.isOver = true;
    EXPECT_EQ(fight.Take(0, 1), std::nullopt);
}

TEST_F(ArenaRules, EndAThousandFightsAsTheServerDecided) {
    std::mt19937 random(5);
    const double kOdd[] = {0, -1, 1e9, 1e300, -1e300, std::numeric_limits<double>::quiet_NaN(), 3.5};
    kit::Row("GetConsts", 3, "param = '0.9,1.1', fval = 1.5");
    for (int n = 0; n < 1000; ++n) {
        for (const auto& f : {a, b}) {
            f->HP = double(random() % 20000);
            MsgData_sResArenaMemVo::fields(*f, [&](std::string_view, auto& field) {
                if constexpr (std::is_same_v<decltype(field), double&>)
                    if (&field != &f->HP) field = random() % 20 ? double(random() % 3000) : kOdd[random() % 7];
            });
        }
        fight.Begin({a, b}, int(random() % 2), random() % 2 + 1);
        fight.isOver = false;
        int hits = 0;
        while (fight.hp[fight.Loser()] > 0 && ++hits < 200000) {
            const int attacker = int(random() % 2);
            fight.Take(1 - attacker, fight.Strike(attacker).damage);
        }
        ASSERT_EQ(fight.hp[fight.Loser()], 0) << n;
        ASSERT_GE(fight.hp[1 - fight.Loser()], 0) << n;
    }
}

TEST_F(ArenaRules, ChooseTheReadySkillWithTheHighestPriority) {
    kit::Row("GetSkillTable", 5, "priority = 1, cd = 1000");
    kit::Row("GetSkillTable", 6, "priority = 3, cd = 2000");
    kit::Row("GetSkillTable", 7, "priority = 3, cd = 0");
    kit::Row("GetSkillTable", 8, "priority = 0");
    a->SkillIDs = {0, 5, 9, 6, 7, 8};
    EXPECT_EQ(fight.ChooseSkill(1, 10), 6);  // the first of two skills with equal priority
    EXPECT_EQ(fight.ChooseSkill(1, 10), 7);
    EXPECT_EQ(fight.ChooseSkill(1, 10), 5);
    EXPECT_EQ(fight.ChooseSkill(1, 10), -1);
    EXPECT_EQ(fight.ChooseSkill(1, 11), 7);
    EXPECT_TRUE(fight.IsInCooldown(1, 6, 12));
    EXPECT_EQ(fight.ChooseSkill(1, 12.5f), 6);
    EXPECT_EQ(fight.ChooseSkill(2, 10), -1);
    fight.Begin({a, b}, 0, 1);
    EXPECT_FALSE(fight.IsInCooldown(1, 6, 12.5f));
}

// ---- two actors

struct Arena : MapActors {
    ArenaMgr& arena = *ArenaMgr::Instance();
    std::vector<std::pair<GameEvent, EventParameter>> events;

    void SetUp() override {
        MapActors::SetUp();
        LuaMgr::DoString("ConfigData.ItemConfig.BagInitSize = 1 ConfigData.ItemConfig.StorageInitSize = 1");
        Row("GetConsts", 3, "param = '1,1'");
        Row("GetConsts", 399, "param = '3,4#8,9'");
        Row("GetLevelUpInfoCfg", 10, "lv_pvesubdamage = 10");
        Row("GetEquipCfg", 70, engine::Format("vmesh1 = {0}", int(AT_REMOTE_PLAYER)));
        Row("GetNewWingCfg", 1006, engine::Format("modelID = {0}", int(AT_MONSTER)));
        Row("GetEquipstarupCfg", 1, "model1 = 9");  // no such model: the server doesn't send an opponent's stars
        RoleData::Instance()->serverID = player->serverID;
        player->object()->Add<PlayerAgent>()->SetEnabled(false);
        arena.ResigtNetMsg();
        for (const GameEvent ge : {GE_SC_ARENA_ENTER, GE_AREAN_SHOW_FIGHT, GE_ARENA_HP_REFRESH, GE_FLYTEXT})
            CoreEntry::gEventMgr()->AddListener(ge, [this](GameEvent heard, EventArg p) {
                events.emplace_back(heard, p ? *p : EventParameter());
            });
    }
    int Count(GameEvent ge) {
        return int(std::ranges::count(events, ge, [](const auto& e) { return e.first; }));
    }
    void GoTo(int map) {
        MapMgr::Instance()->EnterMapUId = map;
        Fire(GE_BEGIN_LOADSCENE);
    }
    void Enter(int result, double hp = 1000, bool critical = false) {
        MsgData_sResEnterArena enter;
        enter.Result = result;
        enter.List = {Fighter(77, hp), Fighter(player->serverID, hp)};
        enter.List[0]->Dress = 70;
        enter.List[0]->Wing = 6;
        std::ranges::copy(std::string("Rival"), enter.List[0]->Name.begin());
        for (const auto& fighter : enter.List) fighter->Cri = critical;
        arena.OnEnterArena(enter);
    }
    CActorObject* Opponent() { return CoreEntry::gActorMgr()->GetPlayerActorByServerID(77); }
    void Hit(CActorObject* attacker, CActorObject* target) {
        auto damage = std::make_shared<VRN_DamageParam>();
        damage->attackActor = attacker;
        damage->behitActor = target;
        arena.OnSkillDamage(damage);
    }
};

TEST_F(Arena, DoesNothingBeforeTheFirstFight) {
    EXPECT_EQ(arena.GetAttackID(5), 0);
    EXPECT_EQ(arena.ChooseSkillID(player), -1);
    EXPECT_EQ(arena.ChooseSkillID(nullptr), -1);
    Hit(player, player);
    arena.DoFight();
    arena.DoSkipFight();
    arena.OnFightUILoaded();
    EXPECT_TRUE(events.empty());
    EXPECT_FALSE(arena.IsArenaFight());
}

TEST_F(Arena, PlacesTheOpponentAsTheTableSays) {
    Enter(0);
    EXPECT_TRUE(arena.IsArenaFight());
    EXPECT_EQ(MapMgr::Instance()->PlayerInitPos, Vec2(8, 9));
    auto* opponent = dynamic_cast<VRN_COtherPlayer*>(Opponent());
    ASSERT_TRUE(opponent);
    EXPECT_EQ(opponent->GetPosition(), Vec3(3, 0, 4));
    EXPECT_EQ(opponent->m_ActorType, AT_PVP_PLAYER);
    EXPECT_EQ(opponent->mFaction, 1);
    EXPECT_EQ(opponent->mCurWing, AT_MONSTER);
    const BaseAttr& attr = *opponent->m_BaseAttr;
    EXPECT_EQ(std::tuple(attr.Name, attr.Prof(), attr.Level(), attr.MaxHP(), attr.CurHP(), opponent->m_curHP),
              std::tuple("Rival", 1, 10, 1000, 1000, 1000));
    EXPECT_EQ(arena.GetAttackID(77), player->serverID);
    EXPECT_EQ(player->GetSelTarget(), opponent);
    EXPECT_EQ(Count(GE_AREAN_SHOW_FIGHT), 0);
    Fire(GE_FRIST_UI_LOADED);
    EXPECT_EQ(Count(GE_AREAN_SHOW_FIGHT), 1);
    EXPECT_TRUE(TriedToOpen("UIArenaFight", log));
    EXPECT_EQ(Opponent(), opponent);

    // A second fight replaces the opponent.
    opponent->node()->SetEulerAngles({0, 90, 0});
    opponent->node()->SetLocalScale({2, 2, 2});
    Enter(0);
    EXPECT_EQ(std::pair(Opponent()->node()->eulerAngles(), Opponent()->node()->localScale()),
              std::pair(Vec3(0), Vec3(1)));
    EXPECT_EQ(CoreEntry::gActorMgr()->GetAllPlayerActors().size(), 2u);
    int bodies = 0;
    engine::EachComponent([&](engine::Component& component) {
        bodies += dynamic_cast<VRN_COtherPlayer*>(&component) && component.object()->Active();
    });
    EXPECT_EQ(bodies, 1);
    EXPECT_EQ(Count(GE_AREAN_SHOW_FIGHT), 2);
    // When a map change has removed the opponent, it is created again.
    CoreEntry::gActorMgr()->RemoveActorByServerID(77);
    Fire(GE_FRIST_UI_LOADED);
    EXPECT_TRUE(Opponent());

    Fire(GE_CLEANUP_USER_DATA);
    EXPECT_FALSE(arena.IsArenaFight());

    // The fight's panel would cover the role selection.
    MapMgr::Instance()->EnterRoleSelectScene();
    ExpectErrors(1);  // the test has no scene for the role selection
    events.clear();
    Enter(0);
    EXPECT_EQ(Count(GE_SC_ARENA_ENTER), 1);
    EXPECT_EQ(Count(GE_AREAN_SHOW_FIGHT), 0);
}

// The server may announce the fight before the player changes to the arena's map, or afterwards.
TEST_F(Arena, EndsWhenThePlayerLeavesItsMap) {
    constexpr int kHome = 1, kArena = 2;
    for (const bool comesFirst : {true, false, true}) {
        GoTo(kHome);
        arena.SendReqChallenge(3);
        if (comesFirst) Enter(0);
        GoTo(kArena);
        if (!comesFirst) Enter(0);
        EXPECT_TRUE(arena.IsArenaFight());
        GoTo(kArena);  // after a lost connection
        EXPECT_TRUE(arena.IsArenaFight());
        GoTo(kHome);
        EXPECT_FALSE(arena.IsArenaFight());
        events.clear();
        Fire(GE_FRIST_UI_LOADED);
        EXPECT_EQ(Count(GE_AREAN_SHOW_FIGHT), 0);
    }
}

// After a resumed login, the server sends all actors of the map again, but it doesn't know the opponent.
TEST_F(Arena, GoesOnAfterALostConnection) {
    MapMgr::Instance()->EnterMapUId = 5;
    Enter(0);
    arena.DoFight();
    CoreEntry::gActorMgr()->RemoveActorByServerID(77);
    Fire(GE_OBJ_CLEAR);
    Step();
    ASSERT_TRUE(Opponent());
    EXPECT_TRUE(Opponent()->Get<PlayerAgent>()->enabled());
}

TEST_F(Arena, NeedsTwoStartPositions) {
    for (const char* places : {"param = '3,4#8'", "param = '3,4#8,9,1'", ""}) {
        Row("GetConsts", 399, places);
        Enter(0);
        EXPECT_FALSE(arena.IsArenaFight()) << places;
        EXPECT_FALSE(Opponent()) << places;
    }
    ExpectErrors(3);
    EXPECT_EQ(Count(GE_SC_ARENA_ENTER), 3);
}

TEST_F(Arena, ReplacesAMissingModelOfTheOpponent) {
    LogMgr::EnableLog = true;
    Row("GetPlayerInfoCfg", 1, "dress = 9");
    Row("GetEquipCfg", 70, "vmesh1 = 12345");
    Row("GetEquipCfg", 200000002, "vmesh1 = 12346");
    Row("GetModel", 30001, engine::Format("id = {0}", int(AT_REMOTE_PLAYER)));
    Enter(0);
    EXPECT_TRUE(Opponent());
    std::string lines;
    for (const auto& entry : log)
        if (entry.text.starts_with("ArenaMgr.Load")) lines += entry.text.substr(28) + "\n";
    EXPECT_EQ(lines,
              "createSceneObject error, roleId:77 roleName:Rival fashionDress:0 dress:70 job:1 modelId:\n"
              "EquipConfig EquipId:9 cfg not exist\nModelConfig ModelId:12346 cfg not exist\n");
    ExpectErrors(5);  // also the rows of the actor's own model and weapon are missing
}

TEST_F(Arena, FightsUntilOneFighterIsDead) {
    for (const int result : {0, 1}) {
        Enter(result, 150);
        CActorObject* opponent = Opponent();
        auto* agent = opponent->object()->GetOrAdd<PlayerAgent>();
        Hit(player, opponent);  // before the fight begins
        EXPECT_EQ(Count(GE_FLYTEXT), 0);
        arena.DoFight();
        EXPECT_TRUE(agent->enabled());
        EXPECT_TRUE(player->PlayerAgent()->enabled());
        EXPECT_TRUE(player->m_bAutoMove);
        for (int i = 0; i < 3; ++i) {
            Hit(player, opponent);
            Hit(opponent, player);
        }
        CActorObject *winner = result == 0 ? player : opponent, *loser = result == 0 ? opponent : player;
        EXPECT_TRUE(loser->IsDeath());
        EXPECT_FALSE(winner->IsDeath());
        EXPECT_FALSE(agent->enabled());
        EXPECT_FALSE(player->PlayerAgent()->enabled());
        EXPECT_EQ(arena.CurHP()[result == 0 ? 0 : 1], 0);
        EXPECT_GT(arena.CurHP()[result == 0 ? 1 : 0], 0);
        const EventParameter first =
            std::ranges::find(events, GE_FLYTEXT, [](const auto& e) { return e.first; })->second;
        EXPECT_EQ(first.goParameter, opponent->object());
        EXPECT_EQ(first.intParameter, 0);
        EXPECT_EQ(first.longParameter, 99);
        EXPECT_TRUE(TriedToOpen(result == 0 ? "UIArenaSuccess" : "UIArenaFail", log));
        EXPECT_FALSE(TriedToOpen(result == 0 ? "UIArenaFail" : "UIArenaSuccess", log));
        events.clear();
        Hit(winner, loser);  // a late shot
        EXPECT_TRUE(events.empty());
        log.clear();
    }
}

TEST_F(Arena, APlayerWhoIsRunningTurnsToTheOpponent) {
    Row("GetConsts", 399, "param = '3,18#3,6'");
    Enter(0);
    player->SetPosition({3, 0, 6});
    player->MoveToPos({8, 0, 6}, true);
    arena.DoFight();
    Step(1, 0.05);
    EXPECT_GT(player->GetPosition().z, 8);
}

TEST_F(Arena, ShowsTheDamageOfEachHit) {
    Row("GetConsts", 61, "param = '##1,1,0'");
    for (const bool critical : {false, true}) {
        Enter(0, 1000, critical);
        events.clear();
        Hit(player, Opponent());
        EXPECT_EQ(Count(GE_FLYTEXT), 0) << "the second fight hasn't begun";
        arena.DoFight();
        Hit(player, Opponent());
        EXPECT_LT(Opponent()->m_curHP, 1000);
        Hit(Opponent(), player);
        std::vector<std::pair<engine::SceneObject*, int>> texts;
        for (const auto& [ge, text] : events)
            if (ge == GE_FLYTEXT) texts.emplace_back(text.goParameter.Get(), text.intParameter);
        EXPECT_EQ(texts, (std::vector{std::pair(Opponent()->object(), critical ? 2 : 0),
                                      std::pair(player->object(), critical ? 2 : 1)}));
    }
}

TEST_F(Arena, CountsNoHitsOfPets) {
    Enter(0);
    arena.DoFight();
    CActorObject* pet = NewActor(AT_PET, player->GetPosition());
    pet->object()->Add<VRN_PetAgent>();
    const auto hp = arena.CurHP();
    for (CActorObject* target : {Opponent(), static_cast<CActorObject*>(player)}) Hit(pet, target);
    Step(1);
    EXPECT_EQ(arena.CurHP(), hp);
    EXPECT_NE(pet->curActorState(), AS_ATTACK);
}

TEST_F(Arena, LetsARemovedOpponentLose) {
    Enter(0, 150);
    arena.DoFight();
    auto damage = std::make_shared<VRN_DamageParam>();
    damage->attackActor = player;
    damage->behitActor = Opponent();
    CoreEntry::gActorMgr()->RemoveActorByServerID(77);
    damage->behitActor = nullptr;
    arena.OnSkillDamage(damage);
    EXPECT_EQ(arena.CurHP()[0], 51);
    // A listener may skip the rest of the fight. The fight then ends only once.
    CoreEntry::gEventMgr()->AddListener(GE_ARENA_HP_REFRESH, [&, done = false](GameEvent, EventArg) mutable {
        if (!std::exchange(done, true)) arena.DoSkipFight();
    });
    events.clear();
    arena.OnSkillDamage(damage);
    EXPECT_EQ(Count(GE_ARENA_HP_REFRESH), 2);

    Enter(0, 100);
    arena.DoFight();
    Hit(player, Opponent());
    EXPECT_EQ(arena.CurHP()[0], 1);
    EXPECT_FALSE(Opponent()->IsDeath());

    // A skipped fight ends as the server has decided.
    Enter(1);
    arena.DoFight();
    arena.DoSkipFight();
    EXPECT_EQ(arena.CurHP()[1], 0);
    EXPECT_TRUE(player->IsDeath());
}

// ---- ranks

struct ArenaRanks : Activities {
    ArenaMgr& arena = *ArenaMgr::Instance();
};

TEST_F(ArenaRanks, AreSorted) {
    MsgData_sResArenaList list;
    list.Type = 3;
    for (const int rank : {5, 2, 9}) {
        list.List.push_back(std::make_shared<MsgData_sResArenaRoleVo>());
        list.List.back()->Rank = rank;
        ++list.Size;
    }
    Receive(list);
    EXPECT_EQ(arena.mChallengeList.at(0)->Rank, 2);
    EXPECT_EQ(Told(GE_SC_ARENA_LIST).at(0).intParameter, 3);

    MsgData_sResArenaRecord history;
    for (const auto& [id, time] : {std::pair(1, 5), {2, 9}, {3, 5}}) {
        auto item = std::make_shared<MsgData_sResArenaRecordItem>();
        item->ID = id, item->Time = time;
        item->Param[0] = 'W', item->Param[3] = 'u';
        history.List.push_back(std::move(item));
        ++history.Size;
    }
    Receive(history);
    Receive(history);  // the player opens the panel again
    EXPECT_EQ(Eval<std::string>("(function() local text = '' for _, line in pairs(ArenaMgr.Instance.Records) do "
                                "text = text .. line.ID .. line.Name end return text end)()"),
              "2Wu1Wu3Wu");
    EXPECT_EQ(Told(GE_SC_ARENA_RECORD).size(), 2u);
}

TEST_F(ArenaRanks, UpdateThePlayersRecord) {
    const auto buy = [&](int result) {
        MsgData_sResBuyArenaTimes times;
        times.Result = result, times.Times = 8;
        Receive(times);
        MsgData_sResBuyArenaCD cd;
        cd.Result = result, cd.CD = 9;
        Receive(cd);
    };
    buy(0);
    EXPECT_EQ(Told(GE_SC_ARENA_BUY_TIMES).at(0).intParameter1, 8);
    EXPECT_EQ(Told(GE_SC_ARENA_BUY_CD).at(0).intParameter1, 9);
    EXPECT_FALSE(arena.MeArenaInfo());
    Receive(MsgData_sResMeArenaInfo());
    EXPECT_EQ(Told(GE_SC_ARENA_INFO).size(), 1u);
    buy(1);
    EXPECT_EQ(std::pair(arena.MeArenaInfo()->CD, arena.MeArenaInfo()->MaxChallengeTimes), std::pair(0, 0));
    EXPECT_EQ(Eval<int>("ArenaMgr.Instance.MeInfoTime.year"), 2022) << "the test's clock";
    buy(0);
    EXPECT_EQ(arena.MeArenaInfo()->CD, 9);
    EXPECT_EQ(arena.MeArenaInfo()->MaxChallengeTimes, 8);

    arena.IsRankClick = true;
    MsgData_sResArenaRankChange change;
    Receive(change);
    EXPECT_TRUE(arena.isRankChange);
    EXPECT_FALSE(arena.IsRankClick);
    change.Flag = 1;
    Receive(change);
    EXPECT_FALSE(arena.isRankChange);
    EXPECT_EQ(Told(GE_SC_ARENA_RANK_CHANGE).size(), 1u);
    MsgData_sResArenaReward reward;
    reward.Result = 3;
    Receive(reward);
    EXPECT_EQ(Told(GE_SC_ARENA_REWARD_RESULT).at(0).intParameter, 3);
    const auto reports = Listen();
    Receive(MsgData_sResArenaChallenge());
    EXPECT_EQ(reports->lines, "AreaChange : accountId:0;  level:0;  Result:0;  Rank:0;  ChallengeTimes:0\n");
    EXPECT_EQ(Told(GE_SC_ARENA_CHALLENGE_RESULT).at(0).msgParameter, arena.mChallengeResult);
}

TEST_F(ArenaRanks, SendRequests) {
    const struct {
        const char* call;
        i16 id;
        sample::Bytes body;
    } kCases[] = {
        {"SendReqArenaInfo()", 2100, {}},
        {"SendReqArenaList(2)", 2101, kit::Body(2)},
        {"SendReqChallenge(3)", 2102, kit::Body(3)},
        {"SendReqReward()", 2103, {}},
        {"SendReqRecord()", 2104, {}},
        {"SendReqBuyTimes()", 2105, {}},
        {"SendReqBuyCD()", 2106, {}},
        {"SendReqExitArena()", 3192, {}},
    };
    for (const auto& c : kCases) {
        LuaMgr::DoString(std::string("ArenaMgr.Instance:") + c.call);
        const sample::GameRequest request = Next();
        EXPECT_EQ(request.cmd, c.id) << c.call;
        EXPECT_EQ(request.body, c.body) << c.call;
    }
}

}  // namespace
