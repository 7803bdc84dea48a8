// Runs to a target and what ends them, and that the dead lie still.
#include "actor/robot_behavior.h"
#include "actor/robot_player.h"
#include "combat/combat_records.h"
#include "core/event_mgr.h"
#include "kit/map_actors.h"
#include "messages/scene.h"
#include "navigation/movers/move_base.h"
#include "world/things/collection_object.h"

using engine::Vec3;

namespace {

struct Runs : MapActors {
    Fighter* wolf = nullptr;

    void SetUp() override {
        MapActors::SetUp();
        Row("GetSkillTable", 1, "min_dis = 3");
        wolf = NewActor(AT_MONSTER, {1.5f, 0, 15.5f});
        player->m_SelectTargetObject = wolf;
    }
    // Where he is on the ground, rounded.
    static Vec3 Place(const CActorObject& actor) {
        const Vec3 at = actor.GetPosition();
        return {std::round(at.x * 10) / 10, 0, std::round(at.z * 10) / 10};
    }
};

TEST_F(Runs, LastUntilHeDoesAnythingElse) {
    Fighter* friendly = NewActor(AT_REMOTE_PLAYER, {8.5f, 0, 1.5f});
    const Vec3 start{1.5f, 0, 1.5f};
    const struct {
        const char* name;
        std::function<void()> does;
        std::optional<Vec3> goal;  // none: he stops there
    } cases[] = {
        {"nothing", [] {}, Vec3(1.5f, 0, 12.5f)},
        {"sent elsewhere",
         [&] {
             player->MoveToPos({8.5f, 0, 3.5f}, true);
         },
         Vec3(8.5f, 0, 3.5f)},
        {"sent to somebody", [&] { player->MoveToActor(friendly, true); }, Vec3(8.5f, 0, 1.5f)},
        {"stands", [&] { player->ChangeState(AS_STAND); }, {}},
        {"stunned",
         [&] {
             auto stun = std::make_shared<VRN_DizzyParam>();
             stun->keepTime = 1000;
             player->OnEnterDizzy(stun);
         },
         {}},
        {"gathers", [&] { player->ChangeState(AS_COLLECT); }, {}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        player->ChangeState(AS_STAND);
        player->SetPosition(start);
        ASSERT_TRUE(player->RequestChangeState(NewState(AS_RUN_TO_ATTACK, 1)));
        Step(1);
        EXPECT_GT(player->GetPosition().z, 4);
        c.does();
        const Vec3 goal = c.goal.value_or(player->GetPosition());
        Step(4);
        EXPECT_LT(engine::Distance(player->GetPosition(), goal), 0.8f);
    }
}

TEST_F(Runs, ToGatherEndWithGathering) {
    Row("GetCollectCfg", 1, "distance = 2, cast_time = 1000");
    auto* herb = engine::NewObject("herb")->Add<VRN_CCollectionObject>();
    herb->m_ConfigID = 1;
    herb->node()->SetPosition({1.5f, 0, 7.5f});
    const StateRequest request = NewState(AS_RUN_TO_COLLECT);
    request->EntityObj = herb;
    ASSERT_TRUE(player->RequestChangeState(request));
    Step(1.5);
    EXPECT_EQ(player->curActorState(), AS_COLLECT);
    EXPECT_LT(engine::Distance(player->GetPosition(), herb->GetPosition()), 2);
    Step(1);
    EXPECT_EQ(player->curActorState(), AS_STAND);
}

TEST_F(Runs, TheDeadLieStillAndTheRevivedStand) {
    const auto walkOn = [&] {
        MsgData_sMonsterMoveTo move;
        move.RoleID = wolf->serverID;
        move.DestX = 1500, move.DestY = 3000;
        Fire(GE_MONSTER_MOVE_TO, std::make_shared<MsgData_sMonsterMoveTo>(move));
    };
    for (const bool inAttackStance : {false, true}) {
        player->MoveToPos({8.5f, 0, 1.5f}, true);
        walkOn();
        Step(0.3);
        player->m_IsInAttack = inAttackStance;
        player->m_AttackCD = 10;
        for (CActorObject* actor : {static_cast<CActorObject*>(player), static_cast<CActorObject*>(wolf)})
            ASSERT_TRUE(actor->CActorObject::RequestChangeState(NewState(AS_DEATH)));
        const Vec3 died = Place(*player), wolfDied = Place(*wolf);
        walkOn();
        Step(1);
        EXPECT_EQ(Place(*player), died);
        EXPECT_EQ(Place(*wolf), wolfDied);

        player->DoRevive();
        wolf->VRN_EnterState(NewState(AS_STAND, 1));
        EXPECT_EQ(player->curActorState(), AS_STAND);
        Step(1);
        EXPECT_EQ(Place(*player), died);
        EXPECT_EQ(Place(*wolf), wolfDied);
    }
}

TEST_F(Runs, TheNextLifeOnAModelStandsStill) {
    wolf->m_move->MovePosition({1.5f, 0, 3.5f});
    Step(0.3);
    wolf->RecycleObj();
    wolf->object()->SetActive(true);
    wolf->Init(AT_MONSTER, 1, 78, "");
    const Vec3 place = wolf->GetPosition();
    Step(1);
    EXPECT_EQ(wolf->GetPosition(), place);
}

// A sheep walks in its own state, which knows nothing of ways.
TEST_F(Runs, AFallenSheepGoesNoFurther) {
    auto shape = std::make_shared<VRN_SheepParam>();
    shape->iState = 1;
    shape->keepTime = 100000;
    player->OnEnterSheep(shape);
    ASSERT_EQ(player->curActorState(), AS_SHEEP);
    player->MoveToPos({8.5f, 0, 1.5f}, true);
    Step(0.3);
    const Vec3 place = player->GetPosition();
    EXPECT_GT(place.x, 2);
    ASSERT_TRUE(player->CActorObject::RequestChangeState(NewState(AS_DEATH)));
    Step(1);
    EXPECT_EQ(player->GetPosition(), place);
}

// Its behaviour leaves with the life that got it, and comes with the next one.
TEST_F(Runs, ARobotMayBeUsedAgainAtOnce) {
    auto* robot = NewActor<VRN_CRobotPlayer>(AT_ROBOT);
    robot->RecycleObj();
    robot->object()->SetActive(true);
    robot->Init(AT_ROBOT, 1, 5, "");
    Step(0.1);
    EXPECT_TRUE(robot->object()->Get<VRN_RobotBehavior>());
}

}  // namespace
