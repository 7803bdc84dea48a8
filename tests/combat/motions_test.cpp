// How hits move actors: along the curves of a clip, through the air, and over the ground.
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/states/states_behit.h"
#include "combat/air_motion.h"
#include "combat/combat_records.h"
#include "combat/curve_motion.h"
#include "combat/tween_position_y.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/physics/nav_agent.h"
#include "engine/physics/physics.h"
#include "engine/show/clip_player.h"
#include "field.h"
#include "kit/gait_watch.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/movers/server_player_move.h"
#include "world/things/elevator.h"

namespace {

using engine::Distance;
using engine::Vec3;

// ---- the curves of a clip as a path in the world

CurveData Clip(const std::vector<Vec3>& points, int keyIndex = 0) {
    constexpr const char* kNames[] = {"m_LocalPosition.x", "m_LocalPosition.y", "m_LocalPosition.z"};
    CurveData clip;
    clip.keyIndex = keyIndex;
    for (int axis = 0; axis < 3; ++axis) {
        auto curve = std::make_shared<OneCurveData>();
        curve->propertyName = kNames[axis];
        for (std::size_t i = 0; i < points.size(); ++i) curve->curve.Add(float(i), points[i][axis]);
        clip.curve.push_back(curve);
    }
    return clip;
}

std::vector<Vec3> Points(const RootPath& path) {
    std::vector<Vec3> points;
    for (std::size_t i = 0; i < path[0].Keys().size(); ++i)
        points.push_back({path[0].Keys()[i].value, path[1].Keys()[i].value, path[2].Keys()[i].value});
    return points;
}

TEST(RootPaths, AreTurnedAndStretchedTowardsTheirEnd) {
    const Vec3 from{10, 0, 10};
    const std::vector<Vec3> leap{{0, 0, 0}, {0, 1, 2}, {0, 0, 4}};
    struct Case {
        const char* name;
        std::vector<Vec3> clip;
        int keyIndex;
        Vec3 way;
        std::vector<Vec3> expected;  // relative to the start
    };
    const Case cases[] = {
        {"as authored", leap, 0, {0, 0, 4}, leap},
        {"twice as far, as high as before", leap, 0, {0, 0, 8}, {{0, 0, 0}, {0, 1, 4}, {0, 0, 8}}},
        {"to the right", leap, 0, {4, 0, 0}, {{0, 0, 0}, {2, 1, 0}, {4, 0, 0}}},
        {"a key at the end splits nothing", leap, 2, {0, 0, 8}, {{0, 0, 0}, {0, 1, 4}, {0, 0, 8}}},
        {"the wind-up keeps its size",
         {{0, 0, 0}, {0, 0, 0}, {0, 0, 4}},
         1,
         {0, 0, 8},
         {{0, 0, 0}, {0, 0, 0}, {0, 0, 8}}},
        {"the stretched rest ends at the goal",
         {{0, 0, 0}, {0, 0, 1}, {0, 0, 4}},
         1,
         {0, 0, 7},
         {{0, 0, 0}, {0, 0, 1}, {0, 0, 7}}},
        {"nearer than the lead", leap, 1, {0, 0, 1}, {{0, 0, 0}, {0, 1, 0.5f}, {0, 0, 1}}},
        {"goes nowhere", {{0, 0, 0}, {0, 1, 0}, {0, 0, 0}}, 0, {0, 0, 5}, {{0, 0, 0}, {0, 1, 0}, {0, 0, 0}}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto path = BuildRootPath(Clip(c.clip, c.keyIndex), from, engine::Quat(1, 0, 0, 0), from + c.way);
        ASSERT_TRUE(path);
        const auto points = Points(*path);
        ASSERT_EQ(points.size(), c.expected.size());
        for (std::size_t i = 0; i < points.size(); ++i)
            EXPECT_LT(Distance(points[i] - from, c.expected[i]), 0.001f);
    }
}

// The clip accelerates towards its end. One of the resting axes has stepped keys.
TEST(RootPaths, AreTheSameInEachDirection) {
    CurveData clip = Clip({{0, 0, 0}, {0, 0, 5}});
    constexpr float kStep = std::numeric_limits<float>::infinity();
    clip.curve[0]->curve = engine::Curve({{0, 0, kStep, kStep}, {1, 0, kStep, kStep}});
    clip.curve[2]->curve = engine::Curve({{0, 0, 0, 0}, {1, 5, 8, 0}});
    for (int yaw = 0; yaw < 360; yaw += 45)
        for (const float distance : {5.0f, 10.0f}) {
            SCOPED_TRACE(testing::Message() << yaw << " degrees, " << distance);
            const Vec3 ahead = engine::FromEuler({0, yaw, 0}) * engine::kForward;
            const auto path = BuildRootPath(clip, Vec3(0), engine::FromEuler({0, 30, 0}), ahead * distance);
            ASSERT_TRUE(path);
            for (const float time : {0.25f, 0.5f, 0.75f, 1.0f}) {
                const Vec3 at{(*path)[0].At(time), (*path)[1].At(time), (*path)[2].At(time)};
                EXPECT_LT(Distance(at, ahead * (clip.curve[2]->curve.At(time) * distance / 5)), 0.001f) << time;
            }
        }
}

TEST(RootPaths, NeedTheSameKeysOnEachAxis) {
    CurveData clip = Clip({{0, 0, 0}, {0, 0, 4}});
    clip.curve.erase(clip.curve.begin() + 1);
    EXPECT_FALSE(BuildRootPath(clip, Vec3(0), engine::Quat(1, 0, 0, 0), {0, 0, 4}));
    clip.curve.clear();
    EXPECT_FALSE(BuildRootPath(clip, Vec3(0), engine::Quat(1, 0, 0, 0), {0, 0, 4}));
}

// ---- moving along a path

struct Motions : Field {
    static constexpr int kSkill = 5;
    Fighter* actor = nullptr;
    void SetUp() override {
        Field::SetUp();
        Row("GetSkillTable", kSkill, "faction_limit = 4");
        actor = NewActor(AT_MONSTER, kHere);
        Step();
    }
    VRN_GravityMotionBase& air() { return *actor->m_gravityMotionBase; }
    // How far the actor is from its first position.
    Vec3 Way() const { return actor->GetPosition() - kHere; }
    void Strike(int weight, Fighter* attacker = nullptr) {
        auto damage = std::make_shared<VRN_DamageParam>();
        damage->skillID = kSkill;
        damage->weight = weight;
        actor->m_behitParam = std::make_shared<VRN_BehitParam>();
        actor->m_behitParam->damgageInfo = damage;
        const StateRequest hit = NewState(AS_BEHIT, kSkill);
        hit->AttackActor = attacker;
        actor->RequestChangeState(hit);
    }
};

TEST_F(Motions, ADashEndsAtItsGoal) {
    const int dash = actor->UseCurveData3("dash", kHere + Vec3(0, 0, 8), nullptr);
    Step(0.26);
    EXPECT_NEAR(Way().z, 4, 0.5f);
    actor->ExitAnimationCurveMove(dash - 1);  // the number of another move
    Step(0.5);
    EXPECT_LT(Distance(Way(), {0, 0, 8}), 0.01f);
    EXPECT_FALSE(actor->m_animationCurveBase->IsMoving());

    // Where a dash has ended, moves without a number begin as elsewhere.
    for (const float back : {0.0f, 2.0f}) {
        actor->UseCurveData3("dash", kHere + Vec3(0, 0, 8), nullptr);
        Step(0.7);
        if (back > 0)
            actor->UseCurveData1("dash", back, false);  // a knock-back
        else
            actor->UseCurveData("dash", kHere + Vec3(0, 0, 6));
        Step(0.7);
        EXPECT_NEAR(Way().z, 6, 0.01f);
    }
    actor->SetPosition(kHere + Vec3(0, 0, 8));

    // An actor that is pushed during the move ends beside the goal.
    actor->UseCurveData3("dash", kHere, nullptr);
    Step(0.1);
    actor->SetPosition(actor->GetPosition() + Vec3(1, 0, 0));
    Step(0.6);
    EXPECT_LT(Distance(Way(), {1, 0, 0}), 0.01f);
    actor->ExitAnimationCurveMove(actor->m_useCurveMoveUUID);

    // A move that is cut short jumps to its end. A move that is ended by its number stops where it is.
    actor->SetPosition(kHere);
    actor->UseCurveData3("dash", Vec3(0), nullptr);
    actor->ExitAnimationCurveMove();
    Step();
    EXPECT_LT(Distance(Way(), {0, 0, 4}), 0.01f);
    actor->ExitAnimationCurveMove(actor->UseCurveData3("dash", kHere, nullptr));
    Step(1);
    EXPECT_LT(Distance(Way(), {0, 0, 4}), 0.01f);
}

TEST_F(Motions, StayBelowTheRaisedFloorOfAnElevator) {
    engine::SceneObject* floor = engine::NewObject("floor", engine::NewObject("elevator")->node());
    floor->node()->Parent()->Owner()->Add<VRN_CElevatorObject>();
    floor->layer = engine::LayerOf("ground");
    floor->Add<engine::BoxCollider>()->size = {6, 0.2f, 6};
    floor->node()->SetPosition(kHere + Vec3(0, 5, 5));
    const auto highest = [&](double seconds) {
        float height = 0;
        for (double left = seconds; left > 0; left -= 0.02) {
            Step();
            height = std::max(height, Way().y);
        }
        return height;
    };
    actor->UseCurveData1("dash", -3, false);  // a knock-back
    EXPECT_LT(highest(0.7), 0.01f);
    EXPECT_NEAR(Way().z, 3, 0.01f);
    actor->UseCurveData3("dash", Vec3(0), nullptr);
    EXPECT_LT(highest(0.7), 0.01f);
    EXPECT_NEAR(Way().z, 7, 0.01f);
    EXPECT_FALSE(actor->m_animationCurveBase->IsMoving());
    // The server reports where the actor casts, and where its dash ends.
    VRN_IMoveBase::On<ServerPlayerMove>(*actor->object())->SetServerPosition({20000, 24000});
    EXPECT_LT(Distance(Way(), {0, 0, 4}), 0.01f);
    Row("GetSkillTable", kSkill, "skill_action = '6'");
    Row("GetSkillActionTable", 6, "animation = 'dash'");
    auto dash = std::make_shared<MsgData_sCastMoveEffect>();
    dash->caseterID = actor->serverID, dash->skillID = kSkill;
    dash->posX = 20, dash->posY = 26;
    Fire(GE_SC_CAST_MOVE_EFFECRT, dash);
    EXPECT_LT(highest(0.7), 0.01f);
    EXPECT_NEAR(Way().z, 6, 0.01f);
    EXPECT_FALSE(actor->m_animationCurveBase->IsMoving());
    actor->DobehitedFly(0.5f, 2, nullptr);
    EXPECT_LT(highest(0.7), 0.01f);
    EXPECT_NEAR(Way().z, 4, 0.3f) << "a knock-down";

    actor->SetPosition(kHere + Vec3(0, 5.1f, 4));
    actor->UseCurveData3("dash", kHere + Vec3(0, 5.1f, 7), nullptr);
    Step(0.7);
    EXPECT_LT(Distance(Way(), {0, 5.1f, 7}), 0.01f) << "a dash on the raised floor";
}

TEST_F(Motions, ClipsWithoutCurvesMoveNobody) {
    actor->UseCurveData3("stand", kHere + Vec3(0, 0, 4), nullptr);
    EXPECT_EQ(actor->GetAnimationCurveLength("stand"), 0);
    Step(1);
    EXPECT_EQ(Way(), Vec3(0));
    actor->CanotCurveMove();
    EXPECT_EQ(actor->UseCurveData3("dash", kHere + Vec3(0, 0, 4), nullptr), -1);
}

// ---- through the air

TEST_F(Motions, AKnockUpRisesFallsAndLands) {
    actor->UseCurveData1("dash", 2, false);                  // this move would keep the actor on the ground
    auto* agent = actor->object()->Add<engine::NavAgent>();  // and so would its navigation agent
    Strike(4);
    EXPECT_TRUE(air().isUseGravityState());
    EXPECT_FALSE(agent->enabled());
    EXPECT_TRUE(actor->IsPlayingAction("hit010"));
    float highest = 0, top = 0, landed = 0;
    for (float time = 0.02f; time < 2 && !landed; time += 0.02f) {
        Step();
        if (Way().y > highest) highest = Way().y, top = time;
        if (!air().isUseGravityState()) landed = time;
    }
    EXPECT_NEAR(highest, 1.46f, 0.01f);
    EXPECT_NEAR(top, 0.6f, 0.04f);
    EXPECT_NEAR(landed - top, 0.68f, 0.05f);
    EXPECT_TRUE(agent->enabled());
    EXPECT_TRUE(actor->IsPlayingAction("hit012"));
    EXPECT_TRUE(actor->IsHitDownState());
    EXPECT_FALSE(actor->ChangeState(AS_RUN));
    EXPECT_TRUE(actor->CanChangeState(NewState(AS_BEHIT)));
    Step(0.6);
    EXPECT_EQ(actor->curActorState(), AS_STAND);
    EXPECT_LT(Way().y, 0.02f);
}

// The actor then slides to where its attacker looks.
TEST_F(Motions, TheFourthHitInTheAirEndsTheFlight) {
    CurveData slide = Clip({{0, 0, 0}, {0, 0, 1}});
    slide.strAnimationName = "hit006";
    actor->object()->Get<AnimationCurveData>()->AddCurveData(std::make_shared<CurveData>(slide));
    Fighter* attacker = NewActor(AT_PVP_PLAYER, kHere - Vec3(0, 0, 2));
    attacker->FaceTo(attacker->GetPosition() + Vec3(1, 0, 0));
    Strike(4, attacker);
    Row("GetSkillTable", kSkill, "faction_limit = 4, skillweight = 1");
    for (int hit = 0; hit < 3; ++hit) {
        Step(0.3);
        const float height = Way().y;
        Strike(0);  // the weight that the skill's row says
        Step(0.1);
        EXPECT_GT(Way().y, height);
        EXPECT_TRUE(actor->IsPlayingAction("hit013"));
    }
    Strike(1);
    EXPECT_TRUE(actor->IsPlayingAction("hit006"));
    EXPECT_FALSE(air().isUseGravityState());
    Step(0.02);
    EXPECT_LT(Way().y, 0.02f);
    Step(1.1);
    EXPECT_EQ(actor->curActorState(), AS_STAND);
    EXPECT_LT(Distance(Way(), {2.5f, 0, 0}), 0.02f);

    // The hits of the next flight are counted from 0 again. A heavy hit ends the flight at once.
    Strike(4);
    Step(0.3);
    Strike(1);
    EXPECT_TRUE(air().isUseGravityState());
    Strike(3);
    EXPECT_FALSE(air().isUseGravityState());
    EXPECT_LT(Way().y, 0.02f);
}

// A hit in the air raises the actor again, how far depends on the hit's kind.
TEST_F(Motions, HitsKeepAnActorInTheAir) {
    ShipFile("Data/skill/SkillBehitDisplayDesc.xml", R"(<root>
        <r weight="1" body="0" isNonControl="true"><behit type="1"/></r>
        <r weight="2" body="0" isNonControl="true"><behit type="2"><action name="dash"/></behit></r>
        <r weight="3" body="0" isNonControl="true"><behit type="2"><action name="stand"/></behit></r>
        <r weight="4" body="0" isNonControl="true"><behit type="4"/></r>
        <r weight="5" body="0" isNonControl="true"><behit type="9"/></r></root>)");
    CoreEntry::gGameDBMgr()->loadDatas(0);
    for (const auto& [weight, rise] :
         {std::pair(1, 0.525f), {2, 0.525f}, {3, 0.0625f}, {4, 0}, {5, 0.0625f}, {9, 0}}) {
        SCOPED_TRACE(weight);
        Strike(4);
        Step(0.8);  // it falls by now
        const float height = Way().y;
        Strike(weight);
        EXPECT_FALSE(actor->ChangeState(AS_RUN));
        float highest = height;
        for (int frame = 0; frame < 30; ++frame) {
            Step();
            highest = std::max(highest, Way().y);
        }
        EXPECT_NEAR(highest - height, rise, 0.01f);
        Step(3);
        EXPECT_EQ(actor->curActorState(), AS_STAND);
    }
}

TEST_F(Motions, AKnockBackFollowsTheGround) {
    auto* slope = engine::NewObject("slope")->Add<engine::HeightCollider>();
    slope->object()->layer = engine::LayerOf("ground");
    slope->node()->SetPosition(kHere);
    slope->columns = 2, slope->cell = 10, slope->heights = {0, 0, 5, 5};
    actor->OnHitBack(actor, 10, kHere.x + 1, kHere.z + 4, 0.4f);
    Step(1.5);
    EXPECT_GT(Way().z, 3);
    EXPECT_NEAR(Way().y, Way().z / 2, 0.1f);
}

// One skill can throw its target up and push it back. The server has it at the end of the push.
TEST_F(Motions, AKnockBackAlsoMovesAnActorInTheAir) {
    for (const double wait : {0.0, 0.3, 0.7}) {
        SCOPED_TRACE(wait);
        actor->SetPosition(kHere);
        Strike(4);
        Step(wait);
        actor->OnHitBack(actor, 10, kHere.x, kHere.z + 4, 0.4f);
        Step(0.2);
        EXPECT_NEAR(Way().z, 2, 0.3f);
        EXPECT_GT(Way().y, 0.5f) << "the push doesn't end the flight";
        Step(3);
        EXPECT_LT(Distance(Way(), {0, 0, 3.6f}), 0.1f);
        EXPECT_EQ(actor->curActorState(), AS_STAND);
    }
}

TEST_F(Motions, NobodyStaysInTheAir) {
    // An actor that is stunned in the air still comes down.
    Strike(4);
    Step(0.3);
    auto stun = std::make_shared<VRN_DizzyParam>();
    stun->keepTime = 5000;
    actor->OnEnterDizzy(stun);
    Step(2);
    EXPECT_LT(Way().y, 0.02f);
    EXPECT_EQ(actor->curActorState(), AS_DIZZY);
    Step(5);
    EXPECT_EQ(actor->curActorState(), AS_STAND);

    // The next actor on the model starts on the ground, and the old landing doesn't affect it.
    Strike(4);
    Step(0.3);
    actor = NextOn(*actor, kHere);
    EXPECT_FALSE(air().isUseGravityState());
    actor->ChangeState(AS_RUN);
    Step(3);
    EXPECT_EQ(actor->curActorState(), AS_RUN);

    // An actor can also start to fall when it isn't reacting to a hit.
    Strike(1);
    Step(2);
    actor->SetPosition(kHere + Vec3(0, 3, 0));
    actor->FallDown();
    Step(2);
    EXPECT_LT(Way().y, 0.02f);
}

TEST_F(Motions, ScriptsCanLetAnActorFloat) {
    Strike(4);
    Step(0.4);
    air().MoveDistanceEnd();
    const float height = Way().y;
    Step(2);
    EXPECT_GT(height, 1);
    EXPECT_EQ(Way().y, height);
    air().AutoCancelStatic();
    EXPECT_TRUE(actor->IsPlayingAction("hit011"));
    Step(0.2);
    EXPECT_GT(Way().y, 0.5f);  // it falls, and doesn't jump to the ground
    air().MoveDistanceEnd();
    Strike(3);  // a heavy hit ends the floating
    EXPECT_EQ(actor->Get<engine::ClipPlayer>()->Find("hit001")->speed, 1);
    Strike(4);
    Step(2);
    EXPECT_LT(Way().y, 0.02f);
    EXPECT_EQ(actor->curActorState(), AS_STAND);
}

TEST_F(Motions, ScriptsSeeWhichHitsKnockAnActorDown) {
    Row("GetSkillTable", kSkill, "faction_limit = 4, skillweight = 3");  // applies to hits without a weight
    for (const auto& [weight, isDown] : {std::pair(3, true), {1, false}, {0, true}}) {
        Strike(weight);
        EXPECT_EQ(actor->IsHitDownState(), isDown);
        EXPECT_TRUE(actor->CanChangeState(NewState(AS_BEHIT, kSkill))) << "it flinches at the next hit, too";
        Step(2);
        EXPECT_FALSE(actor->IsHitDownState());
    }
}

TEST_F(Motions, AStunnedActorFlinchesAtHitsAndDoesntFreeze) {
    for (const int extra : {1000, 0}) {  // milliseconds after the hit clip in which no other hit is shown
        SCOPED_TRACE(extra);
        ShipFile("Data/skill/SkillBehitDisplayDesc.xml",
                 engine::Format(R"(<root><r weight="1" body="0" isNonControl="true">
            <behit type="1"><nonControlTime value="{0}" reset="true"/></behit></r></root>)",
                                extra));
        CoreEntry::gGameDBMgr()->loadDatas(0);
        Step(0.2);
        auto stun = std::make_shared<VRN_DizzyParam>();
        stun->keepTime = 5000;
        actor->OnEnterDizzy(stun);
        for (int hit = 0; hit < 2; ++hit) {
            Strike(1);
            EXPECT_TRUE(actor->IsPlayingAction("hit001"));
            Step(0.9);
            EXPECT_TRUE(actor->IsPlayingAction("hit001"));
            Step(0.2);
            EXPECT_TRUE(actor->IsPlayingAction("hit014"));
            Step(1);  // until the next hit is shown
        }
        Strike(1);
        Step(2);  // the stun ends during the reaction to this hit
    }
}

TEST_F(Motions, WhoeverDiesInTheAirLiesOnTheGround) {
    const std::function<void()> before[] = {[] {}, [&] { Strike(3); },
                                            [&] {
                                                actor->DobehitedFly(0.5f, 2, nullptr);
                                                Step(0.1);
                                                EXPECT_GT(Way().y, 0.5f);
                                            }};
    for (std::size_t i = 0; i < std::size(before); ++i) {
        SCOPED_TRACE(i);
        Strike(4);
        Step(0.3);
        ASSERT_GT(Way().y, 0.5f);
        before[i]();
        actor->ChangeState(AS_DEATH);
        EXPECT_LT(Way().y, 0.02f);
        Step(0.5);
        EXPECT_LT(Way().y, 0.02f);
        EXPECT_FALSE(air().isUseGravityState());
        EXPECT_FALSE(actor->IsPlayingAction("hit012"));
        actor = NextOn(*actor, kHere);
    }
}

// A morph or a downloaded model gives the actor a new body, which doesn't continue the flight.
TEST_F(Motions, ANewBodyStandsOnTheGround) {
    Strike(4);
    Step(0.3);
    ASSERT_GT(Way().y, 0.5f);
    auto* shape = NewActor<Fighter>(AT_MONSTER);
    shape->TakeOver(*actor);
    Step(1);
    EXPECT_LT(engine::Distance(shape->GetPosition(), kHere), 0.02f);
}

TEST_F(Motions, DeathEndsAThrow) {
    actor->DobehitedFly(0.5f, 10, nullptr);
    Step(0.1);
    actor->ChangeState(AS_DEATH);
    const Vec3 here = Way();
    Step(1);
    EXPECT_EQ(Way(), here);
}

TEST_F(Motions, HitsOnADeadActorDontMoveItOnceRevived) {
    actor->ChangeState(AS_DEATH);
    actor->UseCurveData3("dash", kHere + Vec3(0, 0, 8), nullptr);
    actor->OnHitBack(actor, 10, kHere.x, kHere.z + 4, 0.4f);
    Step(0.1);
    actor->VRN_EnterState(NewState(AS_STAND, 1));
    Step(1);
    EXPECT_EQ(Way(), Vec3(0));
}

// Whatever has moved an actor, the server's next move takes it to its goal, without a jump on the way. An actor
// that the server puts elsewhere meanwhile stays there.
TEST_F(Motions, AnActorWalksOnAfterEach) {
    const auto stun = [&] {
        auto param = std::make_shared<VRN_DizzyParam>();
        param->keepTime = 300;
        actor->OnEnterDizzy(param);
    };
    const struct {
        const char* name;
        std::function<void()> begin;
    } moves[] = {
        {"knock-up", [&] { Strike(4); }},
        {"stun in the air", [&] { Strike(4), Step(0.4), stun(); }},
        {"knock-down in the air", [&] { Strike(4), Step(0.4), stun(), Strike(3); }},
        {"fall", [&] { actor->SetPosition(kHere + Vec3(0, 2, 0)), actor->FallDown(); }},
        {"throw", [&] { actor->DobehitedFly(0.5f, 3, nullptr); }},
        {"knock-back", [&] { actor->OnHitBack(actor, 10, kHere.x, kHere.z + 4, 0.4f); }},
        {"dash", [&] { actor->UseCurveData3("dash", kHere + Vec3(0, 0, 5), nullptr); }},
    };
    ShipClip("run", 1, true);
    const auto gait = kit::GaitWatch::Begin();
    auto* mover = VRN_IMoveBase::On<ServerPlayerMove>(*actor->object());
    actor->m_move = mover;
    mover->DoInit(actor);
    actor->m_BaseAttr->SetSpeed(5);
    for (const auto& move : moves) {
        for (const double wait : {0.0, 0.3, 1.0}) {
            SCOPED_TRACE(engine::Format("{0}, {1} seconds later", move.name, wait));
            actor->SetPosition(kHere);
            move.begin();
            if (wait > 0) Step(wait);
            mover->OnMoveTo({actor->GetPosition().x, actor->GetPosition().z}, {kHere.x - 6, kHere.z});
            float farthest = 0;
            for (int frame = 0; frame < 200; ++frame) {
                const Vec3 before = actor->GetPosition();
                Step();
                farthest = std::max(farthest, Distance(before, actor->GetPosition()));
            }
            EXPECT_LT(Distance(Way(), {-6, 0, 0}), 0.1f);
            EXPECT_LT(farthest, 0.4f);
            EXPECT_EQ(actor->curActorState(), AS_STAND);
            EXPECT_EQ(gait->Faults().find("is stiff"), std::string::npos) << "it runs without a clip";
        }
        for (const bool casts : {false, true}) {  // a cast also tells where its caster stands
            SCOPED_TRACE(engine::Format("{0}, then placed by {1}", move.name, casts ? "a cast" : "the server"));
            actor->SetPosition(kHere);
            move.begin();
            Step(0.2);
            auto place = std::make_shared<MsgData_sChangePos>();
            place->RoleID = actor->serverID, place->PosX = kHere.x + 3, place->PosY = kHere.z;
            if (casts)
                actor->SetServerPosition(float(place->PosX) * 1000, float(place->PosY) * 1000);
            else
                Fire(GE_CHANGE_POS, place);
            Step(2);
            EXPECT_LT(Distance(Way(), {3, 0, 0}), 0.02f);
        }
    }
}

// ---- over the ground

// Several players fight the same monster. The server has it at the end of the push.
TEST_F(Motions, HitsDontShortenAKnockBack) {
    actor->OnHitBack(actor, 10, kHere.x, kHere.z + 4, 0.4f);
    for (int hit = 0; hit < 3; ++hit) {
        Step(0.1);
        Strike(1);
    }
    Step(1);
    EXPECT_LT(Distance(Way(), {0, 0, 3.6f}), 0.1f);
    EXPECT_EQ(actor->curActorState(), AS_STAND);
}

TEST_F(Motions, AThrownBackActorStopsAtWalls) {
    Fighter* attacker = NewActor(AT_PET, kHere - Vec3(0, 0, 2));
    WallAt(23);
    actor->DobehitedFly(0.5f, 10, attacker);
    Step(0.24);
    EXPECT_NEAR(Way().z, 1, 0.1f);
    Step(0.3);
    EXPECT_NEAR(Way().z, 2, 0.01f);  // walls are searched in steps of a tenth, here 1 unit: the last free step
    // Without an attacker the actor flies backwards. With a duration of 0 it arrives at once.
    actor->DobehitedFly(0, 10, nullptr);
    Step();
    EXPECT_NEAR(Way().z, 2 - 9, 0.01f);
}

TEST_F(Motions, AKnockBackSlidesPlayersToo) {
    CPlayerObject* player = NewMainPlayer(kHere);
    player->serverID = 77;
    auto push = std::make_shared<MsgData_sKnockBack>();
    push->TargetID = player->serverID;
    push->MotionSpeed = 10, push->PosX = kHere.x, push->PosY = kHere.z + 4;
    for (const std::int64_t attacker : {std::int64_t(12345), actor->serverID}) {
        EXPECT_EQ(player->GetPosition(), kHere) << "struck by somebody who isn't there";
        push->CasterID = attacker;
        Fire(GE_SC_KNOCKBACK, push);
        Step(0.6);
    }
    EXPECT_NEAR(player->GetPosition().z - kHere.z, 3.6f, 0.1f);

    // A player that is put elsewhere during the slide stays there.
    player->OnHitBack(actor, 10, player->GetPosition().x, player->GetPosition().z + 4, 0.4f);
    Step(0.1);
    const Vec3 elsewhere = kHere + Vec3(10, 0, 0);
    player->SetPosition(elsewhere);
    Step(0.6);
    EXPECT_EQ(player->GetPosition(), elsewhere);

    // A player that charges during the slide ends where the others see the charge end.
    player->OnHitBack(actor, 10, elsewhere.x, elsewhere.z + 4, 0.4f);
    Step(0.1);
    player->UseCurveData3("dash", elsewhere, nullptr);
    Step(0.8);
    EXPECT_LT(Distance(player->GetPosition(), elsewhere), 0.02f);
    player->SetPosition(elsewhere);

    // A skill without a dash doesn't end the slide.
    player->OnHitBack(actor, 10, elsewhere.x, elsewhere.z + 4, 0.4f);
    Step(0.1);
    player->UseCurveData3("stand", elsewhere, nullptr);
    Step(0.8);
    EXPECT_NEAR(player->GetPosition().z - elsewhere.z, 3.6f, 0.1f);
    player->SetPosition(elsewhere);

    // Without a speed or place it pushes nobody, and doesn't keep the player from walking.
    for (const auto& [speed, way] : {std::pair(0, 4.0), {-5, 4.0}, {10, 1e300}, {10, std::nan("")}}) {
        push->MotionSpeed = speed, push->PosX = elsewhere.x, push->PosY = elsewhere.z + way;
        Fire(GE_SC_KNOCKBACK, push);
        Step(0.1);
        player->SetPosition(elsewhere + Vec3(0.1f, 0, 0));
        Step(0.1);
        EXPECT_EQ(player->GetPosition(), elsewhere + Vec3(0.1f, 0, 0));
        player->SetPosition(elsewhere);
    }
}

TEST_F(World, ObjectsFlyInAnArc) {
    engine::Node* parent = engine::NewObject("parent")->node();
    parent->SetPosition({0, 10, 0});
    engine::SceneObject* object = engine::NewObject("object", parent);
    auto* flight = TweenPositionY::Begin(object, 1, {4, 0, 0});
    flight->Sample(0.5f, false);
    EXPECT_EQ(object->node()->localPosition(), Vec3(2, 5, 0));
    flight->Sample(1, true);
    EXPECT_EQ(object->node()->localPosition(), Vec3(4, 1, 0));
    flight->Height = 1;
    EXPECT_EQ(TweenPositionY::BeginOffset(object, 1, {1, 0, 0}), flight);
    flight->Sample(1, true);
    EXPECT_EQ(object->node()->position(), Vec3(5, 11.2f, 0));
    flight->SetCurrentValueToStart();
    EXPECT_EQ(object->node()->position(), Vec3(4, 11, 0));
}

}  // namespace
