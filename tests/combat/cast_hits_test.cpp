// Whom casts hit, and how often.
#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/kinds/other_player.h"
#include "actor/numbers.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "casts.h"
#include "combat/cells/move_cells.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/objects/scene.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/social/team_data.h"
#include "messages/skills.h"
#include "navigation/maps/map_mgr.h"
#include "world/things/broken_object.h"

namespace {

using engine::Vec3;
using Times = std::vector<double>;

TEST_F(Casts, HitOnlyEnemiesThatTheSkillCanReach) {
    const std::string again = R"(<repeate value="true" diff="0.2" keep="1"/>)";
    Skill(1, Damage(R"(hitTime="0.1")", again));
    Skill(2, Damage(R"(hitTime="0.1")"), "effect_1 = 2");
    Row("GetEffectTable", 2, "range = 1, distance = 3");  // hits the selected target only
    Fighter *wolf = NewFighter(1, {}), *near = NewFighter(2, {2, 0, 0}), *far = NewFighter(2, {9, 0, 0}),
            *friendly = NewFighter(1, {1, 0, 0});
    Cast(*wolf, 1, {near, far, friendly});
    Run(1.3);
    EXPECT_EQ(HitTimes(), (Times{0.1, 0.1, 0.3, 0.3}));
    for (const Hit& hit : hits) EXPECT_NE(hit.target, friendly);

    const struct {
        CActorObject* selected;
        std::size_t struck;
    } cases[] = {{near, 1}, {far, 0}, {friendly, 0}};
    for (const auto& c : cases) {
        hits.clear();
        Cast(*wolf, 2, {c.selected, near});
        Run(1.3);
        EXPECT_EQ(hits.size(), c.struck) << c.selected->GetPosition().x;
    }
}

TEST_F(Casts, ProjectilesFlyAndStrike) {
    Skill(1, Shots(R"(flyTime="2")", R"(angle="20")"));
    Skill(2, Shots(R"(flyTime="2" projectile="60")", R"(angle="20" bTraceTarget="1")"));
    Skill(3, Shots(R"(flyTime="2" TanTanLeCount="3" TanTanLeDis="4")", R"(prefab="Skill/VRN_TanTanLe")"));
    Skill(4, Shots(R"(flyTime="2")", R"(angle="20" num="3")"));
    Fighter *archer = NewFighter(1, {}, AT_BOSS), *first = NewFighter(2, {5, 0, 0}),
            *second = NewFighter(2, {5, 0, 3});

    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        hits.clear();
        Cast(*archer, skill, {first});
        Run(1.4);
        ASSERT_EQ(hits.size(), 1u);
        EXPECT_EQ(hits[0].target, first);
    }
    Fighter* third = NewFighter(2, first->GetPosition());  // but each shot hits only one of the two
    hits.clear();
    Cast(*archer, 1, {first});
    Run(1.4);
    EXPECT_EQ(hits.size(), 1u);
    hits.clear();
    Cast(*archer, 3, {first});  // hits the first, the second, and the first again
    Run(0.8);
    EXPECT_EQ(hits.size(), 1u);
    ASSERT_TRUE(engine::FindTagged("bullet"));
    EXPECT_TRUE(engine::FindTagged("bullet")->node()->ChildAt(0)->Owner()->Active()) << "its effect";
    Run(1.7);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(hits[1].target, second);
    EXPECT_EQ(hits[2].target, first);
    auto stun = std::make_shared<VRN_DizzyParam>();
    stun->keepTime = 9000;
    for (Fighter* stunned : {first, third}) stunned->OnEnterDizzy(stun);
    hits.clear();
    Cast(*archer, 3, {second});  // leaps to a stunned one only when there is nobody else
    Run(2.5);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_NE(hits[1].target, second);
    EXPECT_EQ(hits[2].target, second);

    Cast(*archer, 4);
    Run(0.16);
    std::multiset<int> yaws;
    for (const auto& bullet : engine::FindAllTagged("bullet"))
        yaws.insert(int(std::round(std::remainder(bullet->node()->eulerAngles().y, 360))));
    EXPECT_EQ(yaws, (std::multiset{-20, 10, 30}));
    Run(3);
    EXPECT_TRUE(engine::FindAllTagged("bullet").empty());
    EXPECT_EQ(Out(), "");
}

// The next cast uses the same objects of the pool.
TEST_F(Casts, TheShotsThatTheyCarryEndWithThem) {
    constexpr int kBreakable = 1, kUnbreakable = 2;
    for (const int skill : {kBreakable, kUnbreakable})
        Skill(skill, Shots(R"(flyTime="9" bThroughFlag="1" flySpeed="0")", R"(num="2" bAttachToSkill="1")"),
              skill == kUnbreakable ? "skill_end = 300, subtype = 6" : "skill_end = 300, stop_casting = true");
    Fighter* wolf = NewFighter(1, {});
    const auto shots = [] { return engine::FindAllTagged("bullet").size(); };
    for (const auto& [skill, broken] :
         {std::pair(kBreakable, false), {kBreakable, true}, {kUnbreakable, false}, {kBreakable, false}}) {
        SCOPED_TRACE(testing::Message() << skill << " " << broken);
        Cast(*wolf, skill);
        Run(0.06);
        EXPECT_EQ(shots(), 0u);
        Run(0.14);
        EXPECT_EQ(shots(), 2u);
        EXPECT_EQ(engine::FindTagged("bullet")->node()->localPosition(), Vec3(0));
        if (broken) wolf->RequestChangeState(NewState(AS_BEHIT));
        Run(1.5);
        EXPECT_EQ(shots(), 0u);
    }
}

TEST_F(Casts, AShotLeapsBetweenEnemiesWhoStandTogether) {
    Skill(1, Shots(R"(flyTime="2" TanTanLeCount="4" TanTanLeDis="3")", R"(prefab="Skill/VRN_TanTanLe")"));
    Fighter *archer = NewFighter(1, {}, AT_BOSS), *first = NewFighter(2, {5, 0, 0}),
            *second = NewFighter(2, {5, 0, 0.3f});
    Cast(*archer, 1, {first});
    Run(2.5);
    std::vector<CActorObject*> struck;
    for (const Hit& hit : hits) struck.push_back(hit.target);
    EXPECT_EQ(struck, (std::vector<CActorObject*>{first, second, first, second}));
}

TEST_F(Casts, AreRefusedInSafeAreasWhenTheirRowSaysSo) {
    Row("GetMapCfg", 1, "safearea = '0,0,0,0,10,10,10,10,0'");
    MapMgr::Instance()->EnterMapId = 1;
    Skill(1, "");
    Skill(2, "", "target_cast = 5");
    Fighter *caster = NewFighter(1, {5, 0, 5}), *target = NewFighter(2, {20, 0, 5});
    caster->m_SelectTargetObject = target;
    EXPECT_EQ(caster->CheckSkillTarget(1), 0);
    EXPECT_EQ(caster->CheckSkillTarget(2), -7);
    caster->SetPosition({15, 0, 5});
    EXPECT_EQ(caster->CheckSkillTarget(2), 0);
}

TEST_F(Casts, RepeatedHitsKeepTheirTargetsDuringTheNextCast) {
    Skill(1, Damage(R"(hitTime="0.1")", R"(<repeate value="true" diff="0.2" keep="4"/>)"), "subtype = 6");
    Skill(2, Damage(R"(hitTime="0.1")"));
    Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {2, 0, 0}), *goat = NewFighter(2, {0, 0, 2});
    Cast(*wolf, 1, {sheep});
    Run(0.4);
    Cast(*wolf, 2, {goat});
    Run(0.4);
    sheep->mFaction = 1;  // no enemy any more
    Run(1);
    std::multiset<std::pair<int, CActorObject*>> struck;
    for (const Hit& hit : hits) struck.emplace(hit.skill, hit.target);
    EXPECT_EQ(struck, (std::multiset<std::pair<int, CActorObject*>>{
                          {1, sheep}, {1, sheep}, {1, sheep}, {1, sheep}, {2, goat}}));
}

// The target of a homing shot dies, or the shot only heals it.
TEST_F(Casts, HomingShotsDontStayInABody) {
    int skill = 0;
    for (const int arc : {0, 60})
        for (const bool heals : {false, true}) {
            SCOPED_TRACE(engine::Format("arc {0}, heals {1}", arc, heals));
            Skill(++skill, Shots(engine::Format(R"(flyTime="3" projectile="{0}")", arc), R"(bTraceTarget="1")"),
                  heals ? "faction_limit = 2" : "");
            Fighter *archer = NewFighter(1, {}, AT_BOSS), *target = NewFighter(heals ? 1 : 2, {0, 0, 8});
            Cast(*archer, skill, {target});
            Run(0.3);
            if (!heals) target->ChangeState(AS_DEATH);
            Run(1.2);
            for (const auto& shot : engine::FindAllTagged("bullet"))
                EXPECT_GT(engine::Distance(shot->node()->position(), {0, 0, 8}), 2);
            EXPECT_TRUE(hits.empty());
            Run(2);
            archer->RecycleObj();
        }
}

// The bullets fly through the target, which steps aside in some cases.
TEST_F(Casts, ProjectilesFollowTheirDescription) {
    const struct {
        const char* flags;
        bool stepsAside;
        float flyTime;
        int end;  // end of the cast, in milliseconds
        std::size_t hits;
        bool flies;  // bullets still fly when the cast is over
    } cases[] = {
        {"", false, 2, 700, 1, true},
        {"", false, 2, 150, 1, true},  // they arrive after the end of the cast
        {R"(bAttackMoreThanOnce="1")", false, 2, 700, 2, true},
        {"", true, 2, 700, 0, true},
        {R"(bTraceTarget="1")", true, 2, 700, 1, true},
        {R"(bAttachToSkill="1")", false, 2, 700, 1, false},
        {R"(bEndTheSkillWhenDisappear="1")", false, 0.6f, 3000, 1, false},
    };
    ShipFile("Effect/cast.sceneobject", R"({"pos": [0, 9, 0], "rot": [0, 90, 0]})");
    NewFighter(2, {0, 0, 10});  // behind the archer
    int skill = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(engine::Format("{0} {1}", c.flags, c.stepsAside));
        Skill(++skill,
              Shots(engine::Format(R"(flyTime="{0}" bThroughFlag="1")", c.flyTime),
                    std::string(R"(num="2" )") + c.flags),
              engine::Format("skill_end = {0}", c.end));
        Fighter *archer = NewFighter(1, {0, 0, 20}, AT_BOSS), *target = NewFighter(2, {0, 0, 24});
        hits.clear();
        Cast(*archer, skill, {target});
        Run(0.2);
        for (const auto& shot : engine::FindAllTagged("bullet")) {
            ASSERT_EQ(shot->node()->ChildCount(), 1u) << "the effect of the skill";
            EXPECT_EQ(shot->node()->ChildAt(0)->localPosition(), Vec3(0));
            EXPECT_EQ(shot->node()->ChildAt(0)->localRotation(), engine::Quat(1, 0, 0, 0));
        }
        if (c.stepsAside) target->SetPosition({3, 0, 24});
        Run(0.8);
        EXPECT_EQ(hits.size(), c.hits);
        EXPECT_EQ(!engine::FindAllTagged("bullet").empty(), c.flies);
        EXPECT_EQ(archer->curActorState(), AS_STAND);
        Run(3);
        engine::DestroyNow(archer->object());
        engine::DestroyNow(target->object());
    }
}

TEST_F(Casts, OfTheLocalPlayerHitThosePlayersWhomThePKModeAllows) {
    Skill(1, Damage(R"(hitTime="0.1")"));
    Skill(2, Shots());
    player->mFaction = 1;
    auto* rival = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 4});
    for (const int mode : {PKModeType::PK_MODE_ALL, PKModeType::PK_MODE_PEACE})
        for (const int camp : {1, 2})
            for (const int skill : {1, 2}) {
                SCOPED_TRACE(engine::Format("mode {0}, camp {1}, skill {2}", mode, camp, skill));
                PlayerData::Instance()->CurPKMode = mode;
                rival->mFaction = camp;
                rival->m_curHP = 0;
                hits.clear();
                Cast(*player, skill, {rival});
                Run(1.5);
                EXPECT_EQ(hits.size(), mode == PKModeType::PK_MODE_ALL ? 1u : 0u);
            }
}

// The local player's cast shows the hits on its own targets, and the server's report shows all others.
TEST_F(Casts, EachPlayerWhomTheLocalPlayerStrikesShowsTheHitOnce) {
    ShipFile("Effect/hurt.sceneobject", "{}");
    Skill(1, Damage(R"(hitTime="0.1")", R"(<repeate value="true" diff="0.3" keep="4"/>)"),
          "subtype = 6, pfx_hurt = 'Effect/hurt', behitEfxPos = 1");
    Skill(2, Damage(R"(hitTime="0.1")"), "pfx_hurt = 'Effect/hurt', behitEfxPos = 1");
    PlayerData::Instance()->CurPKMode = PKModeType::PK_MODE_ALL;
    auto* first = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {51, 0, 0});
    auto* second = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 1});
    const auto shown = [](const CActorObject* actor) {
        return actor->node()->DeepFindChild("E_Root")->Children().size();
    };
    const auto showsReport = [&](int skill, const CActorObject* target) {
        const std::size_t before = shown(target);
        auto report = std::make_shared<MsgData_sCastEffect>();
        report->CasterID = player->serverID, report->TargetID = target->serverID, report->SkillID = skill;
        Fire(GE_SC_SKILLEFFECT, report);
        return shown(target) > before;
    };
    Step();  // the manager listens from now on
    const auto cast = [&](int skill, CActorObject* target) {
        player->SelectTarget(target);
        player->OnCastSkill(skill);
    };
    cast(1, first);
    EXPECT_FALSE(showsReport(1, first)) << "the answer comes before the next frame";
    Run(0.2);
    EXPECT_EQ(shown(first), 1u);
    EXPECT_FALSE(showsReport(1, first));
    EXPECT_TRUE(showsReport(1, second));
    cast(2, second);  // while the first cast goes on
    Run(0.3);
    EXPECT_EQ(shown(first), 2u);
    EXPECT_EQ(shown(second), 2u);
    EXPECT_FALSE(showsReport(1, first));
    EXPECT_TRUE(showsReport(1, second));
    EXPECT_FALSE(showsReport(2, second));
    EXPECT_TRUE(showsReport(2, player));  // a skill on the player itself has no target
}

// The server has accepted the target of another player's cast, by PK modes that this client doesn't know.
TEST_F(Casts, ProjectilesOfOtherPlayersStrikeTheTargetWhomTheServerNames) {
    Skill(1, Shots());
    auto* archer = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 8});
    auto* friendly = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 4});  // stands in between
    for (CActorObject* actor : {static_cast<CActorObject*>(player), static_cast<CActorObject*>(friendly)}) {
        actor->mFaction = 1;
        actor->m_curHP = 0;
    }
    archer->mFaction = 1;
    archer->OnCastSkill(1, archer->serverID, player->serverID, 50000, 0);
    Run(1.5);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0].target, player);
}

TEST_F(Casts, OfTheLocalPlayerGoToThoseWhomTheSkillIsFor) {
    Row("GetCampCfg", 1, "faction2 = 2, faction3 = 1");
    Skill(1, Damage(R"(hitTime="0.1")"), "min_dispk = 9");
    Skill(2, Damage(R"(hitTime="0.1")"), "min_dispk = 2, faction_limit = 2");
    player->mFaction = 1;
    player->m_SkillSelectDis = 10;
    auto* stranger = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 12});
    auto* friendly = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, -1.5f});
    Fighter* wolf = NewFighter(2, {53, 0, 0});
    stranger->mFaction = 1, friendly->mFaction = 3;
    const auto member = std::make_shared<MsgData_sTeamRole>();
    member->RoleID = friendly->serverID;
    TeamData::Instance()->Members = {member};
    Step();
    enum { Attack = 1, Heal = 2 };
    struct {
        const char* name;
        int skill;
        CActorObject *selected, *selectedThen, *struck;
        int mode = PKModeType::PK_MODE_PEACE;
        int team = 0;
    } const cases[] = {
        {"an attack, but the selected player is no enemy", Attack, stranger, wolf, wolf},
        {"a heal for a friend", Heal, friendly, friendly, friendly},
        {"a heal while an enemy is selected", Heal, wolf, wolf, nullptr},
        {"a heal without a selected actor", Heal, nullptr, nullptr, nullptr},
        {"a heal while a player is selected who may be attacked", Heal, friendly, friendly, nullptr,
         PKModeType::PK_MODE_ALL},
        {"a heal for a member of the own team who may be attacked", Heal, friendly, friendly, friendly,
         PKModeType::PK_MODE_ALL, 1},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        PlayerData::Instance()->CurPKMode = c.mode;
        TeamData::Instance()->TeamID = c.team;
        player->SelectTarget(c.selected);
        hits.clear();
        friendly->m_curHP = wolf->m_curHP = 0;
        Fire(GE_NOTIFY_CAST_SKILL,
             [&](EventParameter& p) { p.intParameter = c.skill, p.goParameter = player->object(); });
        EXPECT_EQ(player->curActorState(), AS_ATTACK);
        EXPECT_EQ(player->m_SelectTargetObject.Get(), c.selectedThen);
        Run(1.5);
        ASSERT_EQ(hits.size(), c.struck ? 1u : 0u);
        if (!hits.empty()) {
            EXPECT_EQ(hits[0].target, c.struck);
        }
    }
}

// Other clients learn the target from the server.
TEST_F(Casts, LookTheSameOnTheScreensOfTheCasterAndOfOthers) {
    Row("GetModel", 900, "skl = 'Model/hero/hero', type = 2");
    Skill(1, Shots("", R"(angle="90" num="2" bTraceTarget="1")") + R"(
                <summonCell prefabPath="Skill/Cell/VRN_SummonCell" posType="6">
                    <npc npcID="900" count="1" dis="1" killBefore="0" lifeTime="0.5"/></summonCell>
                <positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="0" attachToActor="1"/>)",
          "min_dispk = 20");
    player->mFaction = 1;
    auto* other = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {50, 0, 0});
    for (CActorObject* caster : std::initializer_list<CActorObject*>{player, other}) {
        SCOPED_TRACE(caster == player ? "own cast" : "reported cast");
        Fighter* target = NewFighter(2, {50, 0, 8});
        hits.clear();
        if (caster == player) {
            player->SelectTarget(target);
            player->OnRunToAttack(1);
        } else {
            other->OnCastSkill(1, other->serverID, target->serverID, 50000, 8000);
        }
        Run(0.06);
        const Vec3 place = target->GetPosition();
        EXPECT_EQ(caster->State<AttackState>()->m_curSkillBase->node()->position(), place);
        EXPECT_EQ(std::ranges::count_if(CoreEntry::gActorMgr()->GetAllMonsterActors(),
                                        [&](const auto& actor) { return actor && actor->m_bSummonMonster; }),
                  1)
            << "allies who appear at the target";
        target->SetPosition({56, 0, 3});  // the projectiles follow it
        Run(1.5);
        ASSERT_FALSE(hits.empty());
        EXPECT_EQ(hits[0].target, target);
        target->RecycleObj();
    }
}

TEST_F(Casts, BreakOnlyThePropsThatTheyReach) {
    Skill(1, Shots());
    Skill(2, R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell"><curve offsetAngle="0" length="2">
                    <damageCell hitTime="0.2" width="2" length="6"/></curve></curveDamage>)");
    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        engine::RigidBody* pieces[2];
        for (int i = 0; i < 2; ++i) {
            engine::SceneObject* crate = engine::NewObject("crate");
            crate->Add<CBrokenObject>();
            crate->node()->SetPosition({50 + 20 * i, 1, 5});
            engine::SceneObject* piece = engine::NewObject("piece", crate->node());
            piece->Add<engine::BoxCollider>()->size = Vec3(2);
            pieces[i] = piece->Add<engine::RigidBody>();
        }
        Run(0.1);
        Cast(*player, skill);
        Run(1.5);
        EXPECT_FALSE(pieces[0]->isKinematic);
        EXPECT_TRUE(pieces[1]->isKinematic);
        engine::DestroyNow(pieces[0]->node()->Parent()->Owner());
    }
}

TEST_F(Casts, ProjectilesHitEachActorOnTheirWayOnceInLongFrames) {
    Skill(1, Shots(R"(flyTime="2" bThroughFlag="1" bAttackMoreThanOnce="1" flySpeed="2.5")"));
    Fighter* archer = NewFighter(1, {}, AT_BOSS);
    for (float distance = 8; distance < 14; distance += 0.6f) {
        Fighter *target = NewFighter(2, {0, 0, distance}), *grazed = NewFighter(2, {0.6f, 0, distance - 2});
        hits.clear();
        Cast(*archer, 1, {target});
        Step(2, 0.2);
        ASSERT_EQ(hits.size(), 2u) << distance;
        EXPECT_EQ(hits[0].target, grazed);
        EXPECT_EQ(hits[1].target, target);
        target->RecycleObj();
        grazed->RecycleObj();
    }
}

TEST_F(Casts, RollingEffectsTurnBackFromActorsAlsoInLongFrames) {
    Pooled("Skill/Cell/VRN_PositionCell", R"({"class": "VRN_PositionCell"},
        {"class": "SphereCollider", "fields": {"radius": 0.3, "isTrigger": true}})");
    Skill(1, R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="30"><point/>
                    <point z="9" skipWhenTouch="1"/><point z="2" skipWhenTouch="1"/></positionCell>)");
    for (const double frame : {0.02, 0.25})
        for (const float distance : {4.0f, 5.0f, 7.0f, 9.0f, 9.5f}) {
            SCOPED_TRACE(engine::Format("{0} {1}", frame, distance));
            Fighter *wolf = NewFighter(1, {}), *sheep = NewFighter(2, {0, 0, distance - 1.5f});
            sheep->object()->GetBelow<engine::CapsuleCollider>()->center.z = 1.5f;  // as on models of long animals
            Cast(*wolf, 1);
            const auto place = [] {
                const auto* cell = engine::FindAny<VRN_PositionCell>();
                return cell ? cell->node()->position().z : 0;
            };
            float farthest = 0, last = 0;
            for (double time = 0; time < 1; time += frame) {
                Step(frame, frame);
                farthest = std::max(farthest, place());
                if (place() < last) {
                    EXPECT_LT(engine::FindAny<VRN_PositionCell>()->node()->forward().z, 0) << "it rolls ahead";
                }
                last = place();
            }
            EXPECT_LT(farthest, distance + 0.6f);
            EXPECT_NEAR(place(), 2, 0.1f);
            wolf->RecycleObj();
            sheep->RecycleObj();
        }
}

// The cast ends on time, and a projectile may jump over its target in each frame.
TEST_F(Casts, HitAsOftenInLongFrames) {
    const std::string repeats = R"(hitTime="0.1"><repeate value="true" diff="0.1" keep="8"/></damage>)";
    const auto shot = [](const char* kind, const char* attributes, const char* bullet) {
        return Shots(std::string(R"(fireTime="0" flyTime="3" neerDistance="20" )") + attributes,
                     engine::Format(R"(prefab="Skill/{0}" {1})", kind, bullet));
    };
    const std::string carries = R"(<positionCell prefabPath="Skill/Cell/VRN_PositionCell" speed="20"
        delayMovingTime="0"><point/><point z="12"/></positionCell>)";
    const struct {
        std::string cells;
        int near, far;  // hits
    } cases[] = {
        {R"(<damage prefabPath="Skill/Cell/VRN_DamageCell" type="1" )" + repeats, 9, 9},
        {R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" )" + repeats, 9, 9},
        {shot("VRN_TanTanLe", R"(bThroughFlag="0" flySpeed="2" TanTanLeCount="5" TanTanLeDis="9")", ""), 3, 2},
        {shot("VRN_Bullet", R"(bThroughFlag="1" flySpeed="2")", R"(bTraceTarget="1")"), 1, 1},
        {shot("VRN_Bullet", R"(bThroughFlag="1" flySpeed="2")", R"(bTraceTarget="1" bAttackMoreThanOnce="1")"), 1,
         0},
        {shot("VRN_Bullet", R"(bThroughFlag="0" flySpeed="2" projectile="60")", R"(bTraceTarget="1")"), 1, 0},
        {shot("VRN_Bullet", R"(bThroughFlag="0" flySpeed="2" projectile="60")", ""), 1, 0},
        {shot("VRN_Bullet", R"(bThroughFlag="1" flySpeed="0")", R"(bAttachToSkill="1" bAttackMoreThanOnce="1")") +
             carries,
         1, 1},
    };
    Fighter *wizard = NewFighter(1, {}, AT_BOSS), *near = NewFighter(2, {0, 0, 5}),
            *far = NewFighter(2, {0, 0, 8});
    int skill = 0;
    for (const auto& c : cases) {
        Skill(++skill, c.cells, "skill_end = 2000");
        for (const double frame : {0.02, 0.1, 0.2, 0.33}) {
            hits.clear();
            Cast(*wizard, skill, {near, far});
            if (frame > 0.3) {  // a single long frame during the flight
                Step(0.1, 0.02);
                Step(frame, frame);
            }
            Step(4, frame > 0.3 ? 0.02 : frame);
            EXPECT_EQ(std::ranges::count(hits, near, &Hit::target), c.near) << skill << ", frames of " << frame;
            EXPECT_EQ(std::ranges::count(hits, far, &Hit::target), c.far) << skill << ", frames of " << frame;
        }
    }
}

// The target is recycled during the flight, and another actor gets its model.
TEST_F(Casts, ProjectilesForgetARecycledTarget) {
    Skill(1, Shots(R"(flyTime="3")", R"(bTraceTarget="1")"));
    Skill(2, Shots(R"(flyTime="3" TanTanLeCount="3" TanTanLeDis="4")", R"(prefab="Skill/VRN_TanTanLe")"));
    Fighter* archer = NewFighter(1, {}, AT_BOSS);
    for (const int skill : {1, 2}) {
        SCOPED_TRACE(skill);
        Fighter* target = NewFighter(2, {0, 0, 8});
        const engine::Ref<engine::SceneObject> model = target->object();
        Cast(*archer, skill, {target});
        Run(0.3);
        ASSERT_EQ(engine::FindAllTagged("bullet").size(), 1u);
        target->RecycleObj();
        Fighter* next = NewFighter(2, {9, 0, -5});
        ASSERT_EQ(next->object(), model.Get());
        Run(4);
        EXPECT_TRUE(hits.empty());
        EXPECT_TRUE(engine::FindAllTagged("bullet").empty());
        next->RecycleObj();
    }
}

TEST_F(Casts, LightningLeapsFromEnemyToEnemy) {
    Skill(1, R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" hitTime="0.1">
                    <dizzyState keepTime="300"/></damage>)",
          "effect_1 = 2");
    Row("GetEffectTable", 2, "range = 2, distance = 3");
    Fighter* wizard = NewFighter(1, {});
    Fighter *b = NewFighter(2, {6, 0, 0}), *a = NewFighter(2, {3, 0, 0});
    NewFighter(2, {20, 0, 0});
    NewFighter(2, {4, 0, 0})->ChangeState(AS_DEATH);
    Cast(*wizard, 1);
    Run(0.3);
    EXPECT_EQ(a->curActorState(), AS_DIZZY);
    EXPECT_TRUE(std::ranges::any_of(a->Get<engine::ClipPlayer>()->Each(),
                                    [](const auto& clip) { return clip->speed == 1.5f; }));
    EXPECT_NE(b->curActorState(), AS_DIZZY);
    Run(2.7);
    EXPECT_EQ(HitTimes(), (Times{0.1, 0.4}));
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].target, a);
    EXPECT_EQ(hits[1].target, b);
    b->RecycleObj();
    hits.clear();
    Cast(*wizard, 1);
    Run(3);
    EXPECT_EQ(hits.size(), 1u);
    EXPECT_EQ(Out(), "");
}

TEST_F(Casts, LightningIsShownAtItsActorsOnly) {
    Skill(1, R"(<damage prefabPath="Skill/Cell/VRN_LightningChainCell" type="1" hitTime="0.1"/>)", "effect_1 = 2");
    Row("GetEffectTable", 2, "range = 2, distance = 3");
    Pooled("Effect/scence/fx_shandian", R"({"class": "LineRenderer"})");
    const struct {
        int disappears;  // the enemy that disappears between the two leaps
        std::set<int> leaps;
    } cases[] = {{-1, {10, 13}}, {0, {16}}, {1, {10}}};
    for (const bool hasChest : {true, false})
        for (const auto& c : cases) {
            SCOPED_TRACE(testing::Message() << hasChest << " " << c.disappears);
            Fighter* actors[] = {NewFighter(2, {13, 0, 0}), NewFighter(2, {16, 0, 0}), NewFighter(1, {10, 0, 0})};
            for (const Fighter* actor : actors)
                if (engine::Node* chest = hasChest ? nullptr : actor->GetChestSocket())
                    engine::DestroyNow(chest->Owner());
            Cast(*actors[2], 1);
            Run(0.2);
            if (c.disappears >= 0) actors[c.disappears]->RecycleObj();
            actors[2]->OnStealthState(true, true);
            Run(0.4);
            std::set<int> leaps;
            for (const auto& object : engine::FindAllTagged("pooled"))
                if (object->name == "fx_shandian(Clone)") {
                    leaps.insert(int(object->node()->position().x));
                    EXPECT_GE(object->node()->position().y, 1) << "at the feet of an invisible actor";
                    EXPECT_EQ(object->node()->rotation(), engine::Quat(1, 0, 0, 0));  // of the line's own points
                    EXPECT_EQ(object->Get<engine::LineRenderer>()->positions,
                              (std::vector{Vec3(0), Vec3(c.disappears == 0 ? 0 : 3, 0, 0)}));
                }
            EXPECT_EQ(leaps, c.leaps);
            Run(3);
            for (int i = 0; i < 3; ++i)
                if (i != c.disappears) actors[i]->RecycleObj();
        }
}

TEST_F(Casts, ACurveStrikesOneRectangleAfterTheOther) {
    const std::string segment =
        R"(<curve offsetAngle="0" length="2"><damageCell hitTime="0.25" width="2" length="1.5"/></curve>)";
    Skill(1,
          R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell">)" + segment + segment + "</curveDamage>");
    Fighter* wolf = NewFighter(1, {}, AT_BOSS);
    Fighter *near = NewFighter(2, {0, 0, 1}), *far = NewFighter(2, {0, 0, 3});
    NewFighter(2, {0, 0, -0.5f});
    NewFighter(1, {0, 0, 1});
    Cast(*wolf, 1);
    Run(1.5);
    EXPECT_EQ(HitTimes(), (Times{0.3, 0.6}));
    ASSERT_EQ(hits.size(), 2u);
    EXPECT_EQ(hits[0].target, near);
    EXPECT_EQ(hits[1].target, far);
}

TEST_F(Casts, TheHitsOfACurveOutliveTheCastUnlessItIsBrokenOff) {
    const std::string segment =
        R"(<curve offsetAngle="0" length="0"><damageCell hitTime="0.28" width="2" length="2"/></curve>)";
    Skill(1,
          R"(<curveDamage prefabPath="Skill/Cell/VRN_CurveDamageCell">)" + segment + segment + segment +
              "</curveDamage>",
          "skill_end = 200");
    NewFighter(2, {0, 0, 1});
    const struct {
        const char* name;
        std::function<void(Fighter&)> act;
        Times hits;
    } cases[] = {
        {"the end", [](Fighter&) {}, {0.3, 0.6, 0.9}},
        {"the end that the server reports",
         [](Fighter& chief) {
             auto end = std::make_shared<MsgData_sCastEnd>();
             end->CasterID = chief.serverID, end->SkillID = 1;
             Fire(GE_SC_OTHER_CASTSKILL_END, end);
             EXPECT_EQ(chief.curActorState(), AS_STAND);
         },
         {0.3, 0.6, 0.9}},
        {"the caster's death", [](Fighter& chief) { chief.ChangeState(AS_DEATH); }, {0.3}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        hits.clear();
        Fighter* chief = NewFighter(1, {}, AT_BOSS);
        Cast(*chief, 1);
        Run(0.36);
        c.act(*chief);
        Run(1.2);
        EXPECT_EQ(HitTimes(), c.hits);
        EXPECT_EQ(Out(), "");
    }
}

TEST_F(Casts, HitAnEnemyOnceInEachCastWhenTheCasterRunsIntoIt) {
    Skill(1, R"(<colliderDamage prefabPath="Skill/Cell/VRN_CollideDamageCell"/>)");
    Fighter *wolf = NewFighter(1, {}), *boss = NewFighter(2, {}, AT_BOSS);
    const auto collide = [&] {
        Fire(GE_MOVE_COLLIDE_TARGET, [&](EventParameter& p) { p.goParameter = boss->object(); });
    };
    for (int cast = 0; cast < 2; ++cast) {
        Cast(*wolf, 1);
        Run(0.1);
        collide();
        collide();
        EXPECT_EQ(hits.size(), cast + 1u);
        Run(1.5);
    }
    NewFighter(2, {}, AT_BOSS);
    collide();
    EXPECT_EQ(hits.size(), 2u);
}

}  // namespace
