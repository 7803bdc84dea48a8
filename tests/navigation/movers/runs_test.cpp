// Runs to a target, what ends them, and that dead actors don't move.
#include "actor/kinds/other_player.h"
#include "actor/kinds/robot_behavior.h"
#include "actor/kinds/robot_player.h"
#include "combat/combat_records.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "kit/map_actors.h"
#include "messages/scene.h"
#include "navigation/movers/move_base.h"
#include "world/things/collection_object.h"

using engine::Vec3;

namespace {

// Each test puts the player or another actor on the map, gives it an order, lets time pass with
// Step and then compares its state and position with what the order should lead to. The tests
// share the player and the wolf from here and set table rows with Row before the run that reads
// them. A run to attack finds its target through m_SelectTargetObject, so the wolf has to be
// selected before the run is requested.
struct Runs : MapActors {
    Fighter* wolf = nullptr;

    void SetUp() override {
        MapActors::SetUp();
        // Skill 1 reaches 3 units. With the wolf at z = 15.5, a run up along x = 1.5 therefore
        // ends near z = 12.5. Tests that need other values set the same row again.
        Row("GetSkillTable", 1, "min_dis = 3");
        wolf = NewActor(AT_MONSTER, {1.5f, 0, 15.5f});
        player->m_SelectTargetObject = wolf;
    }
    // The actor's position on the ground, rounded.
    static Vec3 Place(const CActorObject& actor) {
        // Height is dropped and x and z go to the nearest tenth, so that 8.46 becomes 8.5. Exact
        // comparisons then survive tiny offsets but still notice an actor that walks.
        const Vec3 at = actor.GetPosition();
        return {std::round(at.x * 10) / 10, 0, std::round(at.z * 10) / 10};
    }
};

TEST_F(Runs, EndWhenThePlayerDoesSomethingElse) {
    Fighter* friendly = NewActor(AT_REMOTE_PLAYER, {8.5f, 0, 1.5f});
    // This place lies in the wall, so no path leads to the actor. The order to go there still has
    // to end the attack run.
    Fighter* walled = NewActor(AT_REMOTE_PLAYER, {10.5f, 0, 5.5f});
    const Vec3 start{1.5f, 0, 1.5f};
    const struct {
        const char* name;
        std::function<void()> does;
        std::optional<Vec3> goal;  // empty: the player stops there
    } cases[] = {
        {"nothing", [] {}, Vec3(1.5f, 0, 12.5f)},
        {"sent elsewhere",
         [&] {
             player->MoveToPos({8.5f, 0, 3.5f}, true);
         },
         Vec3(8.5f, 0, 3.5f)},
        {"sent to somebody", [&] { player->MoveToActor(friendly, true); }, Vec3(8.5f, 0, 1.5f)},
        {"sent to somebody in a wall", [&] { player->MoveToActor(walled, true); }, {}},
        {"stands", [&] { player->ChangeState(AS_STAND); }, {}},
        {"stunned",
         [&] {
             // The stun lasts 1 s, shorter than the 4 s that follow, so the case also shows that
             // the run doesn't resume once the stun is over.
             auto stun = std::make_shared<VRN_DizzyParam>();
             stun->keepTime = 1000;
             player->OnEnterDizzy(stun);
         },
         {}},
        {"gathers", [&] { player->ChangeState(AS_COLLECT); }, {}},
        {"the target dies in range",
         [&] {
             // The goal below was read when the table was built, so it is the wolf's first place
             // at z = 15.5 and not the spot it is moved to here. The player is expected to finish
             // its way there instead of attacking. The case has to stay last because the wolf is
             // neither moved back nor revived.
             wolf->SetPosition(player->GetPosition());
             wolf->OnDead(0, nullptr);
         },
         wolf->GetPosition()},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        // Standing up first ends whatever the previous case left behind, so that each case begins
        // with a new run from the same place.
        player->ChangeState(AS_STAND);
        player->SetPosition(start);
        ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
        Step(1);
        // The player has to be well on its way from z = 1.5 before the interruption, or the cases
        // that expect it to stop would prove nothing.
        EXPECT_GT(player->GetPosition().z, 4);
        c.does();
        // For an empty goal, the position is taken right after the interruption and before time
        // goes on. Any further running then shows up as distance from it.
        const Vec3 goal = c.goal.value_or(player->GetPosition());
        Step(4);
        EXPECT_LT(engine::Distance(player->GetPosition(), goal), 0.8f);
        // The position alone would not reveal a player that has arrived but still runs on the
        // spot.
        EXPECT_NE(player->curActorState(), AS_RUN);
    }
}

// However long a frame is, the player stops in range and attacks.
TEST_F(Runs, EndWithAnAttackEvenOnASlowDevice) {
    Row("GetSkillTable", 1, "min_dis = 3, skillDisplayID = 1");
    // The last pair covers 12 * 0.3 = 3.6 units per frame, more than the skill's range of 3. Full
    // steps from z = 1.5 would lead to 12.3, still 3.2 away from the wolf, and then to 15.9,
    // already behind it. A check for the range has to cope with such jumps.
    for (const auto& [speed, frame] : {std::pair(4.0f, 0.02), {4.0f, 0.3}, {4.0f, 0.7}, {12.0f, 0.3}}) {
        SCOPED_TRACE(engine::Format("speed {0}, frames of {1} s", speed, frame));
        PlayerData::Instance()->BaseAttr.SetSpeed(speed);
        player->ChangeState(AS_STAND);
        player->SetPosition({1.5f, 0, 1.5f});
        ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
        Step(6, frame);
        // The limit is the range of 3 plus 1 unit of tolerance.
        EXPECT_LT(engine::Distance(player->GetPosition(), wolf->GetPosition()), 4);
        EXPECT_EQ(player->curActorState(), AS_ATTACK);
    }
}

TEST_F(Runs, LeaveTheJoystickFreeAfterTheAttack) {
    Row("GetSkillTable", 1, "min_dis = 3, skillDisplayID = 1");
    // Without the offset, the player starts at z = 12.6, which is 2.9 from the wolf and already in
    // range. With it, the distance is 3.9 and a short run comes first. The two ways into the
    // attack must leave the same state behind.
    for (const float way : {0.0f, 1.0f}) {
        SCOPED_TRACE(way);
        player->ChangeState(AS_STAND);
        player->SetPosition({1.5f, 0, 12.6f - way});
        player->OnRunToAttack(1);
        Step(0.4);
        EXPECT_EQ(player->curActorState(), AS_ATTACK);
        // A run that still counted as active after the attack began could make this call return
        // false, and the player would ignore the joystick.
        EXPECT_TRUE(player->PlayerMoveToDir(engine::kRight));
    }
}

// A magic key strikes by itself, so the player has nothing more to do.
TEST_F(Runs, EndWhenAMagicKeyIsInRange) {
    Row("GetSkillTable", 1, "min_dis = 3, showtype = 63");
    int strikes = 0;
    // The strike shows up as an event, not as an attack state of the player, so the test counts
    // events.
    CoreEntry::gEventMgr()->AddListener(GE_UseMagicKeySkill, [&](GameEvent, EventArg) { ++strikes; });
    player->OnRunToAttack(1);
    Step(6);
    // Six seconds leave plenty of frames in range after the first strike. Exactly one event shows
    // that the run ended with it and didn't strike again in each frame.
    EXPECT_EQ(strikes, 1);
    EXPECT_EQ(player->curActorState(), AS_STAND);
    EXPECT_NEAR(engine::Distance(player->GetPosition(), wolf->GetPosition()), 3, 0.2f);
}

TEST_F(Runs, KeepTheirTargetOnALongDetour) {
    // The wolf is 14 units from z = 1.5, beyond this limit, so a standing player would lose it as
    // a target.
    player->m_CancelMonsterTargetDis = 10;
    Step(0.5);
    // The selection is made again because the half second before may already have cleared it.
    player->m_SelectTargetObject = wolf;
    ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
    Step(4);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
    player->ChangeState(AS_STAND);
    player->SetPosition({1.5f, 0, 1.5f});
    // This is the counterpart to the run: standing 14 units away, the player does lose its target.
    // Without it, the first half could pass merely because the limit had no effect.
    Step(1.1);
    EXPECT_FALSE(player->m_SelectTargetObject);
}

TEST_F(Runs, LeaveASafeAreaBeforeTheAttack) {
    // After the first number, the list holds the corners as pairs of x and z: (0, 0), (0, 6), (9,
    // 6) and (9, 0). The player starts inside this area and the wolf stands outside.
    Row("GetMapCfg", 1, "path = 'grid', type = 1, safearea = '0,0,0,0,6,9,6,9,0'");
    // From z = 1.5 the wolf is 14 away. A range of 20 covers that at once and a range of 12 is
    // reached at z = 3.5, both still inside the area. Stopping near z = 6 can therefore only come
    // from the area's edge, not from the range.
    Row("GetSkillTable", 1, "min_dis = 12, min_dispk = 20, skillDisplayID = 1, target_cast = 5");
    player->SetPosition({1.5f, 0, 1.5f});
    player->OnRunToAttack(1);
    Step(2);
    EXPECT_EQ(player->curActorState(), AS_ATTACK);
    EXPECT_NEAR(player->GetPosition().z, 6, 0.5f);
}

// Most skills are refused inside the safe area. Beyond its edge, the player would run to and fro through the
// target.
TEST_F(Runs, EndAtTheEdgeOfTheTargetsSafeArea) {
    // The corners span z from 12 to 19 here, so the area surrounds the target while the player
    // starts outside.
    Row("GetMapCfg", 1, "path = 'grid', type = 1, safearea = '0,0,12,0,19,9,19,9,12'");
    const struct {
        float target;      // z
        bool inSafeAreas;  // the skill works there, as skills for friends do
        // For a target at z = 14, the range begins at z = 11 and the player can strike from
        // outside the area. For 17.5, it begins at 14.5, inside the area, so the outcome depends
        // on whether the skill works there.
        bool strikes;
    } cases[] = {{14, false, true}, {17.5f, false, false}, {17.5f, true, true}};
    // Longer frames make bigger steps, which could carry the player across the edge before the run
    // notices it.
    for (const double frame : {0.02, 0.1, 0.3})
        for (const auto& c : cases) {
            SCOPED_TRACE(engine::Format("{0} {1} {2}", frame, c.target, c.inSafeAreas));
            Row("GetSkillTable", 1,
                engine::Format("min_dis = 3, skillDisplayID = 1, target_cast = {0}", c.inSafeAreas ? 0 : 5));
            player->ChangeState(AS_STAND);
            player->SetPosition({1.5f, 0, 1.5f});
            wolf->SetPosition(Vec3(1.5f, 0, c.target));
            ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
            Step(6, frame);
            // Comparing the two truth values also catches a player that attacks when it shouldn't.
            EXPECT_EQ(player->curActorState() == AS_ATTACK, c.strikes);
            // The player must have come close to the edge or into range even when it can't strike;
            // giving up at the start would fail here.
            EXPECT_GT(player->GetPosition().z, 10.4f);
            EXPECT_EQ(player->GetPosition().z > 12, c.inSafeAreas);
        }
}

TEST_F(Runs, ToAPlantEndWithGatheringIt) {
    // Gathering takes 1000 ms. The checks below rely on this: after 1.6 s the player must have
    // arrived and still be busy, and one second later it must be done.
    Row("GetCollectCfg", 1, "distance = 2, cast_time = 1000");
    auto* herb = engine::NewObject("herb")->Add<VRN_CCollectionObject>();
    herb->m_ConfigID = 1;
    // The same request is used for all the runs in this test, and the plant is moved between them.
    // A run has to look up the plant's current place when it starts.
    const StateRequest request = NewState(AS_RUN_TO_COLLECT);
    request->EntityObj = herb;
    // The second plant grows on top of the wall.
    for (const auto& [start, place] : {std::pair(Vec3(1.5f, 0, 1.5f), Vec3(1.5f, 0, 7.5f)),
                                       {{5.5f, 0, 7.5f}, {10.5f, 3, 7.5f}},
                                       {{15.5f, 0, 7.5f}, {10.5f, 3, 7.5f}}}) {
        SCOPED_TRACE(start.x);
        player->SetPosition(start);
        herb->node()->SetPosition(place);
        ASSERT_TRUE(player->RequestChangeState(request));
        Step(1.6);
        EXPECT_EQ(player->curActorState(), AS_COLLECT);
        // Height has to be left out: the plant on the wall is 3 units up, so a distance in space
        // would exceed 2 even directly below it.
        EXPECT_LT(VRN_IMoveBase::XZDistance(player->GetPosition(), herb->GetPosition()), 2);
        Step(1);
        EXPECT_EQ(player->curActorState(), AS_STAND);
    }
    // The last run began at x = 15.5, on the other side of the wall. The request is still
    // accepted, but the player has to return to standing instead of staying in the running state.
    herb->node()->SetPosition({5.5f, 0, 7.5f});  // no path leads there
    ASSERT_TRUE(player->RequestChangeState(request));
    Step(0.5);
    EXPECT_EQ(player->curActorState(), AS_STAND);

    player->SetPosition({1.5f, 0, 1.5f});
    herb->node()->SetPosition({1.5f, 0, 9.5f});
    ASSERT_TRUE(player->RequestChangeState(request));
    Step(0.5);
    // After half a second, the player is still under way to the plant 8 units off. The run must
    // notice that its goal is gone and end without gathering.
    engine::DestroyNow(herb->object());  // somebody else has gathered it
    Step(3);
    EXPECT_EQ(player->curActorState(), AS_STAND);
}

TEST_F(Runs, EndWithDeathAndDontContinueAfterRevival) {
    const auto walkOn = [&] {
        MsgData_sMonsterMoveTo move;
        move.RoleID = wolf->serverID;
        // The message holds thousandths of a unit, so this sends the wolf to x = 1.5, z = 3.
        move.DestX = 1500, move.DestY = 3000;
        Fire(GE_MONSTER_MOVE_TO, std::make_shared<MsgData_sMonsterMoveTo>(move));
    };
    for (const bool inAttackStance : {false, true}) {
        player->MoveToPos({8.5f, 0, 1.5f}, true);
        walkOn();
        Step(0.3);
        player->m_IsInAttack = inAttackStance;
        player->m_AttackCD = 10;
        // The qualified call bypasses virtual dispatch, so both actors die through the base
        // class's version, whatever their own classes override.
        for (CActorObject* actor : {static_cast<CActorObject*>(player), static_cast<CActorObject*>(wolf)})
            ASSERT_TRUE(actor->CActorObject::RequestChangeState(NewState(AS_DEATH)));
        const Vec3 died = Place(*player), wolfDied = Place(*wolf);
        // A new order from the server reaches the wolf while it is dead. It must neither move the
        // body nor be kept for later.
        walkOn();
        Step(1);
        EXPECT_EQ(Place(*player), died);
        EXPECT_EQ(Place(*wolf), wolfDied);

        // Both had unfinished paths when they died. Standing for another second shows that revival
        // doesn't pick these up again.
        player->DoRevive();
        wolf->VRN_EnterState(NewState(AS_STAND, 1));
        EXPECT_EQ(player->curActorState(), AS_STAND);
        Step(1);
        EXPECT_EQ(Place(*player), died);
        EXPECT_EQ(Place(*wolf), wolfDied);
    }
}

TEST_F(Runs, DontContinueWithTheNextActorOnTheModel) {
    // The way is 12 units long, so after 0.3 s most of it is left for the next actor to inherit by
    // mistake.
    wolf->m_move->MovePosition({1.5f, 0, 3.5f});
    Step(0.3);
    wolf = NextOn(*wolf);
    const Vec3 place = wolf->GetPosition();
    Step(1);
    EXPECT_EQ(wolf->GetPosition(), place);
}

// A player that was turned into a sheep walks in a separate state, which doesn't handle paths.
TEST_F(Runs, EndWhenThePlayerDiesDuringAPolymorph) {
    auto shape = std::make_shared<VRN_SheepParam>();
    shape->iState = 1;
    // Times are in milliseconds. 100 s keep the polymorph from ending during the test, which would
    // move the player to another state before it dies.
    shape->keepTime = 100000;
    player->OnEnterSheep(shape);
    ASSERT_EQ(player->curActorState(), AS_SHEEP);
    player->MoveToPos({8.5f, 0, 1.5f}, true);
    Step(0.3);
    const Vec3 place = player->GetPosition();
    // This proves that the polymorphed player was walking when it died. Otherwise the last check
    // would also pass for one that never moved.
    EXPECT_GT(place.x, 2);
    ASSERT_TRUE(player->CActorObject::RequestChangeState(NewState(AS_DEATH)));
    Step(1);
    EXPECT_EQ(player->GetPosition(), place);
}

TEST_F(Runs, AreRefusedWhileARootHoldsAPolymorphedPlayer) {
    auto shape = std::make_shared<VRN_SheepParam>();
    shape->iState = 1;
    shape->keepTime = 5000;
    player->OnEnterSheep(shape);
    auto root = std::make_shared<VRN_LimitParam>();
    // The root lasts 1 s and the polymorph 5 s. After 0.5 + 1 s, the root is over while the player
    // is still a sheep, so the last order shows that the root alone caused the refusal.
    root->iState = int(limitType::Move);
    root->keepTime = 1000;
    player->OnEnterLimit(root);
    const Vec3 place = player->GetPosition();
    EXPECT_FALSE(player->MoveToPos({8.5f, 0, 1.5f}, true));
    // Moving by direction is a separate way to walk and returns nothing checked here, so the
    // position has to show that it is refused too.
    player->MoveToDir({1, 0, 0});
    Step(0.5);
    EXPECT_EQ(player->GetPosition(), place);
    Step(1);
    EXPECT_EQ(player->curActorState(), AS_SHEEP);
    EXPECT_TRUE(player->MoveToPos({8.5f, 0, 1.5f}, true));
}

TEST_F(Runs, ContinueWhenAPolymorphEnds) {
    for (const bool inAttackStance : {false, true}) {
        SCOPED_TRACE(inAttackStance);
        player->SetPosition({1.5f, 0, 1.5f});
        player->m_IsInAttack = inAttackStance;
        player->m_AttackCD = 10;
        auto shape = std::make_shared<VRN_SheepParam>();
        shape->iState = 1;
        shape->keepTime = 500;
        player->OnEnterSheep(shape);
        // The order is given during the polymorph, which ends after 0.5 s. The checks at 0.3 s and
        // 0.8 s lie on either side of that, and the path has to survive the change of state
        // between them.
        player->MoveToPos({8.5f, 0, 1.5f}, true);
        Step(0.3);
        EXPECT_EQ(player->curActorState(), AS_SHEEP);
        Step(0.5);
        // The state that takes over the path depends on the stance, and so does the one in which
        // the player finally stands.
        EXPECT_EQ(player->curActorState(), inAttackStance ? AS_RUN_ATTACK : AS_RUN);
        Step(2);
        EXPECT_LT(engine::Distance(player->GetPosition(), {8.5f, 0, 1.5f}), 0.8f);
        EXPECT_EQ(player->curActorState(), inAttackStance ? AS_STAND_ATTACK : AS_STAND);
    }
}

// After random orders in random order, the player still goes and attacks where it is sent.
TEST_F(Runs, WorkAfterRandomOrders) {
    Row("GetSkillTable", 1, "min_dis = 3, skillDisplayID = 1");
    Row("GetCollectCfg", 1, "distance = 2, cast_time = 300");
    auto* herb = engine::NewObject("herb")->Add<VRN_CCollectionObject>();
    herb->m_ConfigID = 1;
    herb->node()->SetPosition({6.5f, 0, 7.5f});
    // The parameter is filled in and handed back, so one helper serves every type that has these
    // two fields.
    const auto timed = [](auto control) {
        control->iState = 1;
        control->keepTime = 300;
        return control;
    };
    const auto somewhere = [] { return Vec3(engine::Random::Float(0, 9), 0, engine::Random::Float(0, 19)); };
    // The lambdas capture by reference. When one of them replaces the wolf, the others use the new
    // one from then on.
    const std::function<void()> orders[] = {
        [&] { player->MoveToPos(somewhere(), true); },
        [&] { player->MoveToDir(engine::Normalized(somewhere() - Vec3(5, 0, 5))); },
        [&] { player->MoveToActor(wolf, true); },
        [&] { player->StopMove(true); },
        [&] { player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)); },
        [&] { player->OnCastSkill(1); },
        [&] {
            const StateRequest request = NewState(AS_RUN_TO_COLLECT);
            request->EntityObj = herb;
            player->RequestChangeState(request);
        },
        [&] { player->ChangeState(AS_STAND); },
        [&] {
            auto stun = std::make_shared<VRN_DizzyParam>();
            stun->keepTime = 300;
            player->OnEnterDizzy(stun);
        },
        [&] { player->OnEnterSheep(timed(std::make_shared<VRN_SheepParam>())); },
        [&] { player->OnEnterFear(timed(std::make_shared<VRN_FearParam>())); },
        [&] { player->OnEnterSheep(std::make_shared<VRN_SheepParam>()); },
        [&] { player->OnEnterFear(std::make_shared<VRN_FearParam>()); },
        [&] { player->OnHitBack(wolf, 10, 5, 5, 0.2f); },
        [&] { player->SetPosition(somewhere()); },
        [&] { player->ChangeState(AS_DEATH); },
        [&] { player->DoRevive(); },
        [&] { player->ForceToRevive(); },
        [&] {
            // The selection is renewed together with the wolf, so later attack orders aim at the
            // new actor.
            wolf->RecycleObj();
            wolf = NewActor(AT_MONSTER, somewhere());
            player->m_SelectTargetObject = wolf;
        },
    };
    for (int round = 0; round < 200; ++round) {
        SCOPED_TRACE(round);
        std::string given;
        for (int i = engine::Random::Int(1, 8); i > 0; --i) {
            // The upper bound is exclusive, as the index needs it to be. Likewise, a round has 1
            // to 7 orders.
            const int order = engine::Random::Int(0, int(std::size(orders)));
            // The numbers are positions in the list and appear when a check fails. For example, "4
            // 8" means a run to attack and then a stun. They are noted before the order is carried
            // out.
            given += std::to_string(order) + " ";
            orders[order]();
            // About half of the orders are followed by the next one without any time in between,
            // so that they also meet states that have just begun.
            if (engine::Random::Int(0, 2)) Step(engine::Random::Float(0.05f, 0.6f), 0.05);
        }
        // From here on, the player is brought back to a known state: alive, without sheep or fear,
        // and after a second that outlasts the 300 ms effects. Only then are the checks about the
        // orders below and not about effects still running.
        if (player->IsDeath()) player->DoRevive();
        player->OnEnterSheep(std::make_shared<VRN_SheepParam>());
        player->OnEnterFear(std::make_shared<VRN_FearParam>());
        Step(1, 0.05);
        player->StopMove(true);
        player->ChangeState(AS_STAND);
        player->SetPosition({1.5f, 0, 1.5f});
        Step(0.5, 0.05);
        // A path left over from the random orders would have pulled the player away from its start
        // by now.
        ASSERT_EQ(Place(*player), Vec3(1.5f, 0, 1.5f)) << given;
        ASSERT_TRUE(player->MoveToPos({1.5f, 0, 5.5f}, true)) << given;
        Step(1.5, 0.05);
        ASSERT_LT(engine::Distance(player->GetPosition(), {1.5f, 0, 5.5f}), 0.8f) << given;
        const ACTOR_STATE state = player->curActorState();
        // Random attacks may have left the player in its attack stance, so both ways of standing
        // count.
        ASSERT_TRUE(state == AS_STAND || state == AS_STAND_ATTACK) << state << " " << given;
        // The random orders may have put a new wolf anywhere, so its place and selection are
        // restored before the attack.
        wolf->SetPosition({1.5f, 0, 15.5f});
        player->m_SelectTargetObject = wolf;
        ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1))) << given;
        Step(4, 0.05);
        ASSERT_EQ(player->curActorState(), AS_ATTACK) << given;
    }
}

// Actors that the server controls go where it sends them, whatever has happened to them before.
TEST_F(Runs, FollowTheServerAfterRandomEvents) {
    Row("GetSkillTable", 1, "min_dis = 3, skillDisplayID = 1, stiff_time = 300");
    const auto timed = [](auto control) {
        control->iState = 1;
        control->keepTime = 300;
        return control;
    };
    const auto random = [](int count) { return engine::Random::Int(0, count); };
    const auto sendTo = [&](const CActorObject& actor, int x, int z) {
        MsgData_sMonsterMoveTo move;
        move.RoleID = actor.serverID;
        // Whole units become the message's thousandths: 5 is sent as 5000.
        move.DestX = x * 1000, move.DestY = z * 1000;
        Fire(GE_MONSTER_MOVE_TO, std::make_shared<MsgData_sMonsterMoveTo>(move));
    };
    // The actor is a parameter because it can change between rounds. The order to move is listed
    // twice to make it twice as likely as each of the others.
    const std::function<void(CActorObject&)> events[] = {
        [&](CActorObject& a) { sendTo(a, random(9), random(19)); },
        [&](CActorObject& a) { sendTo(a, random(9), random(19)); },
        [&](CActorObject& a) { a.OnCastSkill(1, a.serverID, player->serverID, 0, 0); },
        [&](CActorObject& a) {
            auto stun = std::make_shared<VRN_DizzyParam>();
            stun->keepTime = 300;
            a.OnEnterDizzy(stun);
        },
        [&](CActorObject& a) { a.OnEnterSheep(timed(std::make_shared<VRN_SheepParam>())); },
        [&](CActorObject& a) { a.OnEnterFear(timed(std::make_shared<VRN_FearParam>())); },
        [&](CActorObject& a) { a.OnEnterLimit(timed(std::make_shared<VRN_LimitParam>())); },
        [&](CActorObject& a) { a.OnHitBack(player, 10, 5, 5, 0.2f); },
        [&](CActorObject& a) { a.ChangeState(AS_BEHIT); },
        [&](CActorObject& a) { a.ChangeState(AS_DEATH); },
        [&](CActorObject& a) { a.VRN_EnterState(NewState(AS_STAND, 1)); },
        [&](CActorObject& a) { a.StopMove(false); },
        [&](CActorObject& a) {
            MsgData_sChangePos place;
            place.RoleID = a.serverID;
            // Unlike the order to move, this message takes plain units, so there is no factor of
            // 1000.
            place.PosX = float(random(9)), place.PosY = float(random(19));
            Fire(GE_CHANGE_POS, std::make_shared<MsgData_sChangePos>(place));
        },
    };
    ActorRef led;
    for (int round = 0; round < 100; ++round) {
        SCOPED_TRACE(round);
        // An actor is kept for several rounds and carries its past along. A new one is made when
        // there is none yet or the last was recycled: a monster in odd rounds, another player in
        // even ones.
        if (!led || !led->object()->Active())
            led = round % 2 ? ActorRef(NewActor(AT_MONSTER, {2, 0, 2}))
                            : ActorRef(NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {2, 0, 2}));
        CActorObject& actor = *led.Get();
        std::string given;
        for (int i = 1 + random(7); i > 0; --i) {
            const int event = random(int(std::size(events)));
            given += std::to_string(event) + " ";
            events[event](actor);
            if (random(2)) Step(engine::Random::Float(0.05f, 0.4f), 0.05);
        }
        // Death wouldn't end by itself, so the actor is stood up as the server would do it. The
        // wait that follows outlasts the 300 ms effects.
        if (actor.IsDeath()) actor.VRN_EnterState(NewState(AS_STAND, 1));
        Step(1.5, 0.05);
        ASSERT_TRUE(led);
        actor.SetPosition(Vec3(1, 0, 1));
        sendTo(actor, 5, 5);
        Step(0.1, 0.05);
        // The order must take effect within 0.1 s. Checking this early separates an actor that
        // ignores the order from one that merely doesn't arrive.
        EXPECT_TRUE(actor.curActorState() == AS_RUN || actor.curActorState() == AS_RUN_ATTACK)
            << given << actor.curActorState();
        Step(12, 0.05);
        // The tolerance is tighter than the 0.8 used for the player's own runs: the actor has to
        // end up where the server put it.
        ASSERT_LT(engine::Distance(actor.GetPosition(), {5, 0, 5}), 0.1f) << given;
        ASSERT_TRUE(actor.curActorState() == AS_STAND || actor.curActorState() == AS_STAND_ATTACK)
            << given << actor.curActorState();
        // One round in four ends with recycling, so that later rounds also test actors made after
        // it.
        if (random(4) == 0) actor.RecycleObj();
    }
}

TEST_F(Runs, ARobotStandsWhenNoPathLeadsToItsGoal) {
    auto* robot = NewActor<VRN_CRobotPlayer>(AT_ROBOT);
    // The refusal must show in the return value and also leave the state alone, because a caller
    // may look at either.
    EXPECT_FALSE(robot->MoveToPos({10.5f, 0, 5}, true));  // into the wall
    EXPECT_EQ(robot->curActorState(), AS_STAND) << "it doesn't run on the spot";
}

}  // namespace
