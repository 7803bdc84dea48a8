// The steps of a cast that move, hide and summon actors. The tests use real casts, whose cells come from the pool
// and return to it.
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/other_player.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/air_motion.h"
#include "combat/cells/damage_cells.h"
#include "combat/cells/flow_cells.h"
#include "combat/cells/move_cells.h"
#include "combat/cells/state_cells.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "engine/physics/physics.h"
#include "field.h"
#include "world/things/elevator.h"

namespace {

using engine::Distance;
using engine::Vec3;

// Runs casts that consist of a single cell and compares where actors end up, and whether they are
// seen, with positions worked out by hand. Cast() ships the object that the cell needs, starts the
// skill, lets a frame pass and only then hands the cell its description. The tests then advance
// time with Step() and end the cast through SkillEnd(), BreakSkill() or the passing of time.
// Positions are offsets from kHere, with +z as the way ahead. Summons builds on the same caster
// and counts the living summons in the actor manager, so what one round leaves alive counts in the
// next.
struct Cells : Field {
    static constexpr int kSkill = 5;
    Fighter* caster = nullptr;

    void SetUp() override {
        Field::SetUp();
        ShipFile("Skill/SkillBase.sceneobject", R"({"components": [{"class": "VRN_SkillBase"}]})");
        // The three rows hang together by their numbers: skill 5 names action 6, whose animation
        // is the dash, and model 900 is what the Summons tests ask for through npcID. A test that
        // changes one of these ids has to change its partner too.
        Row("GetSkillTable", kSkill, "skill_action = '6', skill_end = 3000, faction_limit = 4");
        Row("GetSkillActionTable", 6, "animation = 'dash'");
        Row("GetModel", 900, "skl = 'Model/hero/hero', type = 2");
        caster = NewActor(AT_PVP_PLAYER, kHere);
        Step();
    }
    // Starts a cast with this one cell.
    template <class Cell, class Desc>
    VRN_SkillBase* Cast(const Desc& desc, CActorObject* target = nullptr, CActorObject* by = nullptr) {
        // The cell's registered class name serves both as the file name and as the component in
        // that file, so a new cell type can be tested without more set-up as long as its class is
        // registered.
        const std::string name = "Skill/" + CellName<Cell>();
        ShipFile(name + ".sceneobject", R"({"components": [{"class": ")" + CellName<Cell>() + R"("}]})");
        engine::SceneObject* object = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase");
        auto* skill = object->Get<VRN_SkillBase>();
        // The caster of the fixture is the default. A test passes its own actor when that actor is
        // to be recycled or has to be a main player.
        skill->Init(by ? by : caster, target, kSkill, false);
        Step();  // the cast stage removes all earlier cells when it begins
        // The cell gets its description after the frame above, and no frame follows here. A test
        // can therefore still change the skill, or end it, before the cell has done anything.
        skill->TakeCell(name)->Init(desc, skill);
        return skill;
    }
    template <class Cell>
    static std::string CellName() {
        // The lookup goes by the C++ type and its result is used unchecked, so the class must be
        // registered before a test casts it.
        return engine::Classes().Find(typeid(Cell))->name;
    }
    // A round area whose centre lies the given distance ahead. Area(2, 2) has its centre at kHere
    // + (0, 0, 2) while the caster stands at kHere.
    static VRN_OneDamageInfo Area(float ahead, float radius) {
        VRN_OneDamageInfo area;
        area.damageNode.funDamage.offDistance = ahead;
        area.damageNode.funDamage.radius = radius;
        return area;
    }
    // Counts along z only, so a sideways or upward drift doesn't show in it. Tests that care about
    // those compare whole positions.
    float Ahead() const { return caster->GetPosition().z - kHere.z; }
};

// ---- dashes

TEST_F(Cells, DashesEndBeforeTargetsAndWalls) {
    Fighter* target = NewActor(AT_MONSTER, kHere + Vec3(0, 0, 5));
    // The nearest that a dash may bring the two actors: both colliders side by side and 0.2
    // between them. The free distance to a target 5 ahead is thus 5 - gap, and nine tenths of it
    // are used.
    const float gap = caster->GetColliderRadius() + target->GetColliderRadius() + 0.2f;
    struct Case {
        const char* name;
        bool stops;
        int wall;  // distance to the wall; 0: none
        float targetAt;
        float expected;  // a dash uses at most nine tenths of the free distance
    };
    // With nothing in the way, a dash of 6 ends at 6 * 0.9 = 5.4, even past the target at 5, since
    // that case doesn't stop for it. In the third case the free distance is -0.1, which must give
    // no movement rather than a step back. The wall comes last because the loop doesn't take it
    // away again.
    for (const Case& c : {Case{"all the way", false, 0, 5, 5.4f},
                          {"before the target", true, 0, 5, (5 - gap) * 0.9f},
                          {"the target is too near", true, 0, gap - 0.1f, 0},
                          {"a wall", false, 3, 5, 2.4f}}) {
        SCOPED_TRACE(c.name);
        if (c.wall) WallAt(int(kHere.z) + c.wall);
        caster->SetPosition(kHere);
        target->SetPosition(kHere + Vec3(0, 0, c.targetAt));
        VRN_MovePosAttackDesc dash;
        dash.moveDistance = 6;
        dash.isStopForTarget = c.stops;
        caster->m_CurveMovePos = kHere + Vec3(0, 0, c.expected);  // other actors dash to where the server says
        VRN_SkillBase* skill = Cast<VRN_CurveMoveCell>(dash, target);
        Step(0.1);
        EXPECT_FALSE(caster->CanBeControlledByInput());
        Step(0.9);
        EXPECT_NEAR(Ahead(), c.expected, 0.02f);
        // The skill's own object has to travel with the caster, or whatever is placed relative to
        // the skill would stay behind at the start.
        EXPECT_LT(Distance(skill->node()->position(), caster->GetPosition()), 0.01f);
        skill->SkillEnd();
        EXPECT_TRUE(caster->CanBeControlledByInput());
    }
}

// The other players see a dash end where the server was asked to end it, or in front of the target that it had
// then.
TEST_F(Cells, ADashEndsWhereTheOthersSeeItEnd) {
    caster->m_ActorType = AT_LOCAL_PLAYER;
    VRN_MovePosAttackDesc dash;
    dash.moveDistance = 1000;  // there is no ground so far away
    dash.isStopForTarget = true;
    dash.efxTemplate = "Effect/skill/buff/glow";
    // Casts without a target and passes the asked end and target through askedDash instead, before
    // the first frame of the dash. The target dies at once, so a dash that looked at its present
    // state would run on to the asked point. Returns how far the caster got after 1.1 seconds.
    const auto end = [&](float asked, CActorObject* target) {
        caster->SetPosition(kHere);
        VRN_SkillBase* skill = Cast<VRN_CurveMoveCell>(dash);
        skill->askedDash = {kHere + Vec3(0, 0, asked), target};
        if (target) target->OnDead(0, nullptr);
        Step(0.9);
        EXPECT_EQ(engine::Find("glow(Clone)")->node()->position(), caster->GetPosition()) << "the dash's effect";
        Step(0.2);
        return Ahead();
    };
    EXPECT_NEAR(end(4, nullptr), 4, 0.02f);
    // The asked point lies beyond the ground, so the exact end isn't checked, only that the dash
    // goes further than the one before.
    EXPECT_GT(end(1000, nullptr), 4);  // to the end of the ground
    Fighter* target = NewActor(AT_MONSTER, kHere + Vec3(0, 0, 5));
    const float gap = caster->GetColliderRadius() + target->GetColliderRadius() + 0.2f;
    // The asked end is 4 ahead, but the target at 5 decides: the dash ends at nine tenths of the
    // distance that the gap leaves free.
    EXPECT_NEAR(end(4, target), (5 - gap) * 0.9f, 0.02f);
}

TEST_F(Cells, ADashNeverKeepsTheInputLocked) {
    VRN_MovePosAttackDesc dash;
    dash.moveDistance = 6;
    caster->m_CurveMovePos = kHere + Vec3(0, 0, 6);
    // Three ways for a dash to end: broken by another state, its object destroyed without any call
    // to the skill, and simply time passing. Each must give back the one lock that the dash took.
    const std::function<void(VRN_SkillBase&)> ends[] = {
        [](VRN_SkillBase& skill) { skill.BreakSkill(NewState(AS_BEHIT)); },
        [](VRN_SkillBase& skill) { engine::DestroyNow(skill.object()); },
        [&](VRN_SkillBase&) { Step(4); },
    };
    for (const auto& end : ends) {
        caster->SetPosition(kHere);
        // The lock is a counter. The traced values are 1 for the foreign lock, still 1 after a
        // cast that was broken before its dash began, 2 during a dash, and 1 again after its end.
        // Releasing too often would free the input while other code still needs it locked;
        // releasing too seldom would lock the player out.
        caster->ReqirueCanNotBeControlledByInput();  // a lock by other code must stay
        VRN_SkillBase* broken = Cast<VRN_CurveMoveCell>(dash);
        broken->BreakSkill(nullptr);  // before the dash has begun
        EXPECT_EQ(caster->CanNotBeControlledByInputCounter, 1);
        VRN_SkillBase* skill = Cast<VRN_CurveMoveCell>(dash);
        Step(0.1);
        EXPECT_EQ(caster->CanNotBeControlledByInputCounter, 2);
        end(*skill);
        EXPECT_EQ(caster->CanNotBeControlledByInputCounter, 1);
        caster->ReleaseCanNotBeControlledByInput();
        EXPECT_TRUE(caster->CanBeControlledByInput());
        // Once the dash has ended, nothing may go on moving the caster, so the position must stay
        // exactly equal and not just near.
        const float stopped = Ahead();
        Step(0.5);
        EXPECT_EQ(Ahead(), stopped);
    }
}

// ---- the skill's object

TEST_F(Cells, FlyAlongTheirPointsAndEndAtTheLast) {
    VRN_PositionCellDesc flight;
    flight.Speed = 10;
    // The path is 5 ahead and then 3 to the side, 8 in all. At speed 10 the skill is 3 along after
    // 0.3 seconds, and after 0.7 seconds it has turned the corner and is about 2 to the side. One
    // second would be enough for 10, so by then it has reached the last point and the skill is
    // gone.
    flight.PointList = {{{0, 0, 0}}, {{0, 0, 5}}, {{3, 0, 5}, false, true}};
    // Held by a Ref because the flight ends the skill by itself. The last check reads the Ref
    // after that, where a plain pointer would dangle.
    const engine::Ref skill = Cast<VRN_PositionCell>(flight);
    Step(0.3);
    EXPECT_NEAR(skill->node()->position().z - kHere.z, 3, 0.25f);
    caster->SetPosition(kHere + Vec3(9, 0, 9));  // the points stay relative to the caster's first position
    Step(0.4);
    EXPECT_NEAR(skill->node()->position().z - kHere.z, 5, 0.25f);
    EXPECT_GT(skill->node()->position().x, kHere.x + 0.5f);
    EXPECT_GT(skill->node()->forward().x, 0.9f);
    EXPECT_TRUE(skill);
    Step(0.3);
    EXPECT_FALSE(skill);
}

TEST_F(Cells, MoveTheSkillInWideningCircles) {
    VRN_PositionCellDesc circles;
    circles.PointList = {{{0, 0, 0}}};
    // Each circle begins at the first radius and ends at the second, over the seconds in the third
    // value. At 0.5 seconds the first circle holds 1; at 1.5 the second is halfway from 1 to 3,
    // which is 2; at 2.1 both are over and the third holds 5.
    circles.RotationList = {{1, 1, 1, 0}, {1, 3, 1, 2}, {5, 5, 0, 0}};
    VRN_SkillBase* skill = nullptr;
    const auto radius = [&] { return Distance(skill->node()->position(), kHere); };
    for (int cast = 0; cast < 2; ++cast) {  // the second one uses the same pooled cell
        skill = Cast<VRN_PositionCell>(circles);
        Step(0.5);
        EXPECT_NEAR(radius(), 1, 0.01f);
        Step(1);
        EXPECT_NEAR(radius(), 2, 0.1f);
        Step(0.6);
        EXPECT_NEAR(radius(), 5, 0.01f);
        skill->SkillEnd();
    }

    // The circle widens for only half a second, so the check at 1.5 seconds comes long after its
    // end and finds the final radius of 3.
    circles.RotationList = {{1, 3, 0.5f, 2}};
    skill = Cast<VRN_PositionCell>(circles);
    Step(1.5);
    EXPECT_NEAR(radius(), 3, 0.01f);  // the last circle stays as wide as it ends

    circles.DelayMovingTime = -1;  // it never starts to move
    skill = Cast<VRN_PositionCell>(circles);
    Step(0.5);
    EXPECT_EQ(radius(), 0);
}

TEST_F(Cells, FollowTheirTarget) {
    Fighter* target = NewActor(AT_MONSTER, kHere + Vec3(0, 0, 5));
    // An effect that turns with its target follows it even if it never starts to move by itself.
    for (const auto& [turns, delay] : {std::pair(false, 0), {true, 0}, {true, -1}}) {
        VRN_PositionCellDesc glue;
        glue.AttachToActor = true;
        glue.SyncRotation = turns;
        glue.DelayMovingTime = float(delay);
        glue.AttachOffset = {0, 2, 0};
        VRN_SkillBase* skill = Cast<VRN_PositionCell>(glue, target);
        // The target takes one step along +x in each round. A cell that doesn't turn with it must
        // end up facing that way, which the forward check below tells apart from one that copies
        // the target's rotation.
        target->SetPosition(target->GetPosition() + Vec3(1, 0, 0));
        Step(0.1);
        EXPECT_LT(Distance(skill->node()->position(), target->GetPosition() + Vec3(0, 2, 0)), 0.01f);
        EXPECT_EQ(skill->node()->forward().x > 0.9f, !turns);  // unless it turns with the target, it faces its way
        if (turns) {
            // A yaw of -90 degrees makes the target face -x. The target keeps it for the next
            // round, so that round starts with a target that is already turned.
            target->node()->SetEulerAngles({0, -90, 0});
            Step(0.1);
            EXPECT_LT(skill->node()->forward().x, -0.9f);
        }
        skill->SkillEnd();
        // Models are used again by other actors, so an object left below this one would turn up on
        // its next user.
        EXPECT_FALSE(skill->node()->IsBelow(target->node()));  // nothing stays on the model
    }
}

TEST_F(Cells, StayWhereTheirTargetWasRecycled) {
    for (const bool turns : {false, true}) {
        // The target stands 5 ahead and its successor is put at the caster's place. A cell that
        // follows the model instead of the actor would jump from 5 to 0, which the distance check
        // catches.
        Fighter* target = NewActor(AT_MONSTER, kHere + Vec3(0, 0, 5));
        VRN_PositionCellDesc glue;
        glue.AttachToActor = true;
        glue.SyncRotation = turns;
        VRN_SkillBase* skill = Cast<VRN_PositionCell>(glue, target);
        Step(0.1);
        NextOn(*target, kHere);  // the next actor on this model stands at the caster's position
        Step(0.1);
        // The object must still be active: recycling the target may not take the skill along, even
        // in the round where it turns with the target.
        EXPECT_TRUE(skill->object()->Active());
        EXPECT_LT(Distance(skill->node()->position(), kHere + Vec3(0, 0, 5)), 0.01f);
        skill->SkillEnd();
    }
}

// ---- other actors

TEST_F(Cells, PullEnemiesTogetherOnTheGround) {
    Row("GetCampCfg", 1, "faction2 = 2");
    // The enemy is (1, 0, 1) away from the area's centre, about 1.41, and so within the radius of
    // 2. It must be pulled to that centre at ground height, although the caster is 4 above it.
    Fighter* enemy = NewActor(AT_MONSTER, kHere + Vec3(1, 0, 3));
    caster->mFaction = 1, enemy->mFaction = 2;
    caster->SetPosition(kHere + Vec3(0, 4, 0));  // the caster is in the air
    VRN_SkillBase* skill = Cast<VRN_FocusAttackCell>(Area(2, 2));
    Step(0.6);
    EXPECT_LT(Distance(enemy->GetPosition(), kHere + Vec3(0, 0, 2)), 0.01f);
    skill->SkillEnd();
}

TEST_F(Cells, ThrowEnemiesToTheOtherSide) {
    Row("GetCampCfg", 1, "");
    // One actor to be thrown and one far outside the area, which has to stay exactly where it is.
    Fighter* near = NewActor(AT_MONSTER, kHere + Vec3(2, 0, 3));
    Fighter* far = NewActor(AT_MONSTER, kHere + Vec3(0, 0, 12));
    Step();
    VRN_SkillBase* skill = Cast<VRN_ThrowCell>(Area(2, 2));
    Step(0.3);
    // The distance from the caster is the root of 2 * 2 + 3 * 3, about 3.6, and that is also the
    // height near the middle of the throw. The actor then lands at the same offset on the opposite
    // side, at (-2, 0, -3).
    EXPECT_NEAR(near->GetPosition().y - kHere.y, 3.6, 0.3) << "as high as it was far away";
    Step(0.4);
    EXPECT_LT(Distance(near->GetPosition(), kHere - Vec3(2, 0, 3)), 0.01f);
    EXPECT_EQ(far->GetPosition(), kHere + Vec3(0, 0, 12));
    skill->SkillEnd();
    // A knock-back after the landing has to be an ordinary one. If the actor still counted as
    // thrown, it would be in the air here.
    near->OnHitBack(caster, 10, kHere.x - 2, kHere.z - 6, 0.2f);
    EXPECT_FALSE(IsInAir(*near)) << "the throw is over";

    VRN_OneDamageInfo late = Area(2, 2);
    // The hit is due after 1 second, and the cast is broken after 0.2. The two further seconds
    // would be enough for both the hit and the throw, so an actor that hasn't moved proves the
    // cancelling.
    late.hitTime = 1;
    near->SetPosition(kHere + Vec3(2, 0, 3));
    skill = Cast<VRN_ThrowCell>(late);
    Step(0.2);
    skill->BreakSkill(nullptr);  // the throw was still to come, and is cancelled
    Step(2);
    EXPECT_EQ(near->GetPosition(), kHere + Vec3(2, 0, 3));

    skill = Cast<VRN_ThrowCell>(Area(2, 2));
    Step(0.3);
    // Dying in the air must not stop the throw, and the late knock-back must not divert it: the
    // body still lands on the opposite side, not 9 ahead where the hit would send it.
    near->ChangeState(AS_DEATH);
    near->OnHitBack(caster, 10, kHere.x, kHere.z + 9, 0.4f);  // another player's hit was late
    Step(0.4);
    EXPECT_LT(Distance(near->GetPosition(), kHere - Vec3(2, 0, 3)), 0.01f);
    skill->SkillEnd();
}

TEST_F(Cells, StopMovingAnActorThatIsRecycled) {
    Row("GetCampCfg", 1, "faction2 = 2");
    caster->mFaction = 1;
    for (const bool thrown : {false, true}) {
        SCOPED_TRACE(thrown);
        Fighter* enemy = NewActor(AT_MONSTER, kHere + Vec3(2, 0, 3));
        enemy->mFaction = 2;
        Step();
        VRN_SkillBase* skill = thrown ? Cast<VRN_ThrowCell>(Area(2, 2)) : Cast<VRN_FocusAttackCell>(Area(2, 2));
        Step(0.1);
        // Shows that the movement was really under way. Without this, the check on the successor
        // would also pass if the cell had never touched the enemy.
        EXPECT_NE(enemy->GetPosition(), kHere + Vec3(2, 0, 3));
        // The successor uses the same model and is placed at kHere. The cell still runs for a
        // second, yet may no longer write to that model's position.
        enemy = NextOn(*enemy, kHere);
        Step(1);
        EXPECT_EQ(enemy->GetPosition(), kHere);
        skill->SkillEnd();
        // Removes the successor, so that the next round has only its own enemy in the area.
        enemy->RecycleObj();
    }
}

TEST_F(Cells, ABlinkEndsOnTheGround) {
    engine::SceneObject* step = engine::NewObject("step");
    step->layer = engine::LayerOf("ground");
    // The box is 2 high and its middle is at the height of the ground, so its top is 1 above. The
    // blink's point is 1.5 up, and the caster must come down to 1: neither stay in the air nor end
    // inside the box.
    step->Add<engine::BoxCollider>()->size = {4, 2, 4};
    step->node()->SetPosition(kHere + Vec3(0, 0, 5));
    VRN_PositionCellDesc blink;
    blink.SyncOwnerPosition = true;
    blink.PointList = {{{0, 1.5f, 5}}};  // the effect that the caster follows flies
    // The caster is moved by the end of the skill itself; no frame passes between the cast and the
    // check.
    Cast<VRN_PositionCell>(blink)->SkillEnd();
    EXPECT_LT(Distance(caster->GetPosition(), kHere + Vec3(0, 1, 5)), 0.01f);
}

TEST_F(Cells, BladesStayAroundAFighterUnderARaisedElevator) {
    engine::SceneObject *elevator = engine::NewObject("elevator"), *floor = engine::NewObject("floor");
    // Marks the floor's parent as an elevator. The floor is on the ground layer and hangs 2.5
    // above the fighter, so a search for ground that accepted it would lift the blades there
    // instead of leaving them 1 above the fighter's position.
    elevator->Add<VRN_CElevatorObject>();
    floor->layer = engine::LayerOf("ground");
    floor->Add<engine::BoxCollider>()->size = {9, 0, 9};
    floor->node()->SetParent(elevator->node());
    floor->node()->SetPosition(kHere + Vec3(0, 2.5f, 0));
    VRN_PositionCellDesc blades;
    blades.AttachToActor = blades.SyncRotation = true;
    blades.AttachOffset = {0, 1, 2};
    const VRN_SkillBase* skill = Cast<VRN_PositionCell>(blades, caster);
    EXPECT_LT(Distance(skill->node()->position(), kHere + Vec3(0, 1, 2)), 0.01f);
}

TEST_F(Cells, ABlinkEndsBesideAWall) {
    VRN_PositionCellDesc blink;
    blink.SyncOwnerPosition = true;
    blink.PointList = {{{0, 0, 5}}};
    Cast<VRN_PositionCell>(blink)->SkillEnd();
    // A blink uses its full distance, unlike a dash with its nine tenths, so exactly 5 is expected
    // on open ground. With a wall at 5 the caster ends half a unit before that.
    EXPECT_EQ(Ahead(), 5);
    caster->SetPosition(kHere);
    WallAt(int(kHere.z) + 5);
    Cast<VRN_PositionCell>(blink)->SkillEnd();
    EXPECT_EQ(Ahead(), 4.5f);
}

// Several players use their skills on one monster. It never jumps from the path of one skill to that of another.
// After a knock-back it is where the server has it.
TEST_F(Cells, TakeTurnsInMovingAnActor) {
    Row("GetCampCfg", 1, "faction2 = 2");
    caster->mFaction = 1;
    // These helpers start the moves on one enemy. Two are casts of the fixture's caster and return
    // their skill, so that it can be ended later; the others act on the enemy directly and return
    // null.
    const auto pull = [&] { return Cast<VRN_FocusAttackCell>(Area(2, 4)); };
    const auto hurl = [&] { return Cast<VRN_ThrowCell>(Area(2, 4)); };
    const auto knockUp = [&](CActorObject& enemy) {
        enemy.FallDown();
        enemy.m_gravityMotionBase->SetOriginV(5, 75);
        return nullptr;
    };
    const auto knockDown = [&](CActorObject& enemy) {
        enemy.DobehitedFly(0.6f, 4, caster);
        return nullptr;
    };
    const auto knockBack = [&](CActorObject& enemy) {
        enemy.OnHitBack(caster, 10, enemy.GetPosition().x, enemy.GetPosition().z + 2, 0.2f);
        return nullptr;
    };
    const auto slide = [&](CActorObject& enemy) {
        enemy.UseCurveData1("dash", 3, false);
        return nullptr;
    };
    const auto dash = [&](CActorObject& enemy) {
        enemy.UseCurveData3("dash", enemy.GetPosition() - Vec3(0, 0, 5), nullptr);
        return nullptr;
    };
    // The index of knockBack in the list below. It has to be changed whenever the order of that
    // list changes.
    constexpr std::size_t kKnockBack = 4;
    const std::function<VRN_SkillBase*(CActorObject&)> moves[] = {
        [&](auto&) { return pull(); }, [&](auto&) { return hurl(); }, knockUp, knockDown, knockBack, slide, dash};
    // Seven moves, each followed by each, itself included: 49 pairs. The second begins 0.2 seconds
    // into the first, while the enemy is normally still on its way.
    for (std::size_t first = 0; first < std::size(moves); ++first)
        for (std::size_t second = 0; second < std::size(moves); ++second) {
            SCOPED_TRACE(testing::Message() << first << " " << second);
            Fighter* enemy = NewActor(AT_MONSTER, kHere + Vec3(1, 0, 3));
            enemy->mFaction = 2;
            Step();
            VRN_SkillBase* casts[2] = {moves[first](*enemy)};
            Step(0.2);
            const Vec3 from = enemy->GetPosition();
            casts[1] = moves[second](*enemy);
            float farthest = 0;
            for (int frame = 0; frame < 100; ++frame) {
                const Vec3 before = enemy->GetPosition();
                Step();
                // Keeps the longest way covered in a single frame. A jump from one path to another
                // would show up as one long step, even if the enemy ended in the right place.
                farthest = std::max(farthest, Distance(before, enemy->GetPosition()));
            }
            EXPECT_LT(farthest, 0.8f);
            EXPECT_NEAR(enemy->GetPosition().y, kHere.y, 0.02f);
            if (second == kKnockBack) {
                // The knock-back asks for 2 further along z, and nine tenths of that are 1.8. It
                // counts from where the enemy was when hit, whatever the first move was about to
                // do with it.
                EXPECT_NEAR(enemy->GetPosition().z, from.z + 1.8f, 0.1f);
            }
            for (VRN_SkillBase* cast : casts)
                if (cast) cast->SkillEnd();
            enemy->RecycleObj();
        }
}

// On open ground the point is exactly at the given distance. A wall in between makes it end before the wall.
TEST_F(Cells, APointAheadIsCutShortByWallsOnly) {
    engine::Node& node = *caster->node();
    EXPECT_LT(Distance(PointAhead(node, 4), kHere + Vec3(0, 0, 4)), 0.001f);
    // A distance of zero must give the node's own position exactly, so no safety margin may be
    // applied to it.
    EXPECT_EQ(PointAhead(node, 0), kHere);
    WallAt(int(kHere.z) + 2);
    EXPECT_NEAR(PointAhead(node, 4).z, kHere.z + 1.6f * 0.9f, 0.001f);
}

// ---- summons

struct Summons : Cells {
    // The description that the tests start from: four summons of model 900 at distance 2, which
    // replace those of an earlier cast. SetUp() runs anew for each test, so a test may change it
    // freely.
    VRN_SummonCellDesc desc;
    void SetUp() override {
        Cells::SetUp();
        desc.npcID = 900;
        desc.npcCount = 4;
        desc.npcDis = 2;
        desc.killBefore = 1;
        desc.summonType = 1;
    }
    // Counts summons of all masters and skips dead ones, whose bodies may still be in the list.
    // Empty entries are tolerated.
    static int Living() {
        int count = 0;
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
            count += actor && actor->m_bSummonMonster && !actor->IsDeath();
        return count;
    }
};

TEST_F(Summons, LiveForTheirTimeAndDieWithTheirMaster) {
    desc.lifeTime = 1;
    // The skill ends before a single frame has passed, so the cell never gets to summon.
    Cast<VRN_SummonCell>(desc)->SkillEnd();
    EXPECT_EQ(Living(), 0);  // the cast ended before it could summon them
    Cast<VRN_SummonCell>(desc);
    Step(0.1);
    EXPECT_EQ(Living(), 4);
    // With killBefore set, the count stays at 4 instead of rising to 8. These four have their own
    // second to live, which is over after 0.1 + 1.2 seconds.
    Cast<VRN_SummonCell>(desc);  // replaces the first four
    Step(0.1);
    EXPECT_EQ(Living(), 4);
    Step(1.2);
    EXPECT_EQ(Living(), 0);
    EXPECT_TRUE(caster->m_skillSummonList.empty());

    desc.lifeTime = std::numeric_limits<float>::max();
    // From here on two groups live side by side: four without an end, and four that last a second.
    // The count goes 4, 8, back to 4 when the second is over, 8 with another cast, and 0 in the
    // moment the master dies, since both groups die with him.
    desc.deadthToKill = true;
    Cast<VRN_SummonCell>(desc);
    Step(20, 0.5);
    EXPECT_EQ(Living(), 4);
    desc.killBefore = 0;  // the next ones live beside them, and end in the same ways
    desc.lifeTime = 1;
    Cast<VRN_SummonCell>(desc);
    Step(0.1);
    EXPECT_EQ(Living(), 8);
    Step(1.2);
    EXPECT_EQ(Living(), 4);
    Cast<VRN_SummonCell>(desc);
    Step(0.1);
    caster->ChangeState(AS_DEATH);
    EXPECT_EQ(Living(), 0);
    Cast<VRN_SummonCell>(desc);  // its preparation began before
    Step(0.1);
    EXPECT_EQ(Living(), 0);
}

// The ground ends just before the caster.
TEST_F(Summons, AndMarksStayAtTheCastersHeightBeyondTheEdgeOfAMap) {
    ShipFile("Effect/mark.sceneobject", R"({"tag": "mark"})");
    engine::SceneObject* ground = engine::Find("Ground");
    // The ground reaches 10 from its middle, which is moved to 9 behind the caster, so it ends 1
    // ahead. The summon at 2 and the mark at 3 both have no ground below them and must take the
    // caster's height; the mark lies 0.3 above it.
    ground->Get<engine::GroundCollider>()->size = {20, 20};
    ground->node()->SetPosition(kHere - Vec3(0, 0, 9));
    desc.npcPosType = 1;
    desc.npcCount = 1;
    Cast<VRN_SummonCell>(desc);
    VRN_ActionCellDesc blow;
    blow.type = DTID_RECT;
    blow.efxWarning = "Effect/mark";
    blow.damageNode.rectDamage.offDistance = 3;
    Cast<VRN_ActionCell>(blow);
    Step(0.1);
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
        EXPECT_TRUE(!actor->m_bSummonMonster || Distance(actor->GetPosition(), kHere + Vec3(0, 0, 2)) < 0.01f);
    // The loop above also passes when there is no summon at all, so the count is needed to give it
    // meaning.
    EXPECT_EQ(Living(), 1);
    ASSERT_TRUE(engine::FindTagged("mark"));
    EXPECT_LT(Distance(engine::FindTagged("mark")->node()->position(), kHere + Vec3(0, 0.3f, 3)), 0.01f);
}

// Nobody would end a summon's time once its master has left.
TEST_F(Summons, StayWithoutTheirMasterOnlyIfNothingEndsThem) {
    constexpr float kForever = std::numeric_limits<float>::max();
    // The case that leaves four survivors comes last. Earlier in the list, they would be counted
    // in the rounds of the masters that follow.
    for (const auto& [seconds, diesWithMaster, left] :
         {std::tuple(kForever, true, 0), {60.0f, false, 0}, {kForever, false, 4}}) {
        SCOPED_TRACE(testing::Message() << seconds << " " << diesWithMaster);
        Fighter* master = NewActor(AT_PVP_PLAYER, kHere);
        desc.lifeTime = seconds;
        desc.deadthToKill = diesWithMaster;
        Cast<VRN_SummonCell>(desc, nullptr, master);
        Step(0.1);
        EXPECT_EQ(Living(), 4);
        master->RecycleObj();
        EXPECT_EQ(Living(), left);
    }
}

// The model of a copy may have shown another player before.
TEST_F(Summons, CopiesOfPlayersAreNoPlayers) {
    desc.summonType = 2;
    desc.lifeTime = 1;
    int deaths = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_DEATH, [&](GameEvent, EventArg) { ++deaths; });
    for (CActorObject* player : std::initializer_list<CActorObject*>{NewMainPlayer(kHere), caster}) {
        SCOPED_TRACE(player->m_ActorType);
        // Puts a model into the pool that has just served as another player, so that the copies
        // may get one that still carries that player's component.
        NewActor<VRN_COtherPlayer>(player->m_ActorType, kHere)->RecycleObj();
        Cast<VRN_SummonCell>(desc, nullptr, player);
        Step(0.1);
        EXPECT_EQ(Living(), 4);
        std::vector<engine::Ref<engine::SceneObject>> models;
        // Copies must be listed among the monsters, with the look of the player they copy. Their
        // models are kept in Refs, because a body may be destroyed or just switched off once it is
        // removed; the check below accepts either.
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllMonsterActors()) {
            if (!actor->m_bSummonMonster) continue;
            EXPECT_EQ(actor->m_resID, player->m_resID);
            models.push_back(actor->object());
        }
        EXPECT_EQ(models.size(), 4u);
        Step(10);
        for (const auto& model : models) EXPECT_FALSE(model && model->Active()) << "its body stays";
    }
    // The copies have died in both rounds, but none of these deaths may be announced as that of a
    // player.
    EXPECT_EQ(deaths, 0);
}

TEST_F(Summons, HaveTheirOwnSizeAndCopiesLookLikeTheirMaster) {
    ShipFile("Model/sword.sceneobject", "{}");
    ShipFile("Model/robe.sceneobject", R"({"children": [{"name": "Body", "components": [
        {"class": "SkinnedRenderer", "fields": {
            "mesh": {"vertices": [[0, 0, 0], [0, 1, 0], [1, 0, 0]], "triangles": [0, 1, 2]}}}]}]})");
    Row("GetModel", 10, "skl = 'Model/sword'");
    Row("GetModel", 20, "skl = 'Model/robe'");
    caster->ChangeWeapon(10);
    caster->ChangeClothes(20);
    caster->node()->SetLocalScale(Vec3(1.5f));
    // The order matters, since each round leaves its models behind for the next. The second round
    // must undo the scale of 3 set at the end of the first, and the last must not show the robe,
    // the sword or the size of the copies before it.
    for (const auto& [type, size] : {std::pair(1, 1.0f), {1, 1.0f}, {2, 1.5f}, {1, 1.0f}}) {
        desc.summonType = type;
        Cast<VRN_SummonCell>(desc);
        Step(0.1);
        EXPECT_EQ(Living(), 4);
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors()) {
            // Each cast kills the summons of the one before, and their bodies may still be listed.
            // They would fail the checks of the present type.
            if (!actor->m_bSummonMonster || actor->IsDeath()) continue;
            EXPECT_EQ(actor->node()->localScale(), Vec3(size));
            const bool isCopy = type == 2;
            // Only the robe has a mesh.
            EXPECT_EQ(CActorObject::GetSkinnedMeshRenderer(actor->node())->mesh != nullptr, isCopy);
            EXPECT_EQ(actor->node()->DeepFindChild("DM_R_Hand")->Child("sword(Clone)") != nullptr, isCopy);
            actor->node()->SetLocalScale(Vec3(3));  // as a large monster that uses its model next
        }
    }
}

// The game's scripts may want no bodies.
TEST_F(Summons, LeaveWithTheirMasterWhenAScriptRemovesTheirBodiesAtOnce) {
    Listeners events;
    // Recycles each summon from within the event of its own death. The master is then still in the
    // middle of removing its summons, so its list can change while it is being worked through.
    events.On(GE_SUMMON_DEATH, EventMgr::EventFunction([](GameEvent, EventArg death) {
                  death->goParameter->Get<CActorObject>()->SetToRecycle();
              }));
    Fighter* master = NewActor(AT_PVP_PLAYER, kHere);
    const engine::Ref<engine::SceneObject> model = master->object();
    desc.deadthToKill = true;
    Cast<VRN_SummonCell>(desc, nullptr, master);
    Step(0.1);
    EXPECT_EQ(Living(), 4);
    master->RecycleObj();
    EXPECT_EQ(Living(), 0);
    Step();
    // The master's own model has to go as well: an interrupted removal would leave it standing on
    // the map.
    EXPECT_FALSE(model && model->Active());
}

TEST_F(Summons, AreRemovedEvenWhenPetrified) {
    Cast<VRN_SummonCell>(desc);
    Step(0.1);
    ASSERT_EQ(Living(), 4);
    std::vector<engine::Ref<engine::SceneObject>> models;
    // Both loops go over copies of the lists, because the calls inside them can change the
    // originals.
    for (const auto& actor : std::vector(CoreEntry::gActorMgr()->GetAllActors()))
        if (actor->m_bSummonMonster) {
            // Petrifies the summons first, a state that might refuse the change to death. Their
            // end has to get past it and also take the bodies away at once.
            actor->ChangeState(AS_STONE);
            models.push_back(actor->object());
        }
    for (const auto& summon : std::vector(caster->m_skillSummonList))
        VRN_SummonCell::OnSummonDeath(summon.entityid);
    EXPECT_EQ(Living(), 0);
    for (const auto& model : models) EXPECT_FALSE(model->Active());
}

TEST_F(Summons, FollowTheirMasterSideBySide) {
    CoreEntry::flags.GameStart = true;
    caster->m_BaseAttr->SetSpeed(5);
    desc.followMe = true;
    for (const int type : {1, 2}) {
        SCOPED_TRACE(type);
        desc.summonType = type;
        caster->SetPosition(kHere);
        Cast<VRN_SummonCell>(desc);
        // A new enemy stands beside the starting point in each round. Allies that fought would
        // lose health or be in another state than standing, which the checks below look for.
        NewActor(AT_MONSTER, kHere + Vec3(2, 0, 0))->mFaction = 2;  // an enemy, whom they leave alone
        Step(0.1);
        // The caster is set 12 ahead without walking, so the allies have to notice the distance
        // and catch up on their own.
        caster->SetPosition(kHere + Vec3(0, 0, 12));
        Step(4);
        std::vector<CActorObject*> allies;
        for (const auto& actor : CoreEntry::gActorMgr()->GetAllActors())
            if (actor->m_bSummonMonster && !actor->IsDeath()) allies.push_back(actor.Get());
        ASSERT_EQ(allies.size(), 4u);
        for (CActorObject* ally : allies) {
            EXPECT_EQ(ally->curHp(), ally->maxHp());
            EXPECT_EQ(ally->curActorState(), AS_STAND);
            // Near the master, but more than 1 apart from each other: allies that all ran to the
            // same point would pass the first check and fail the second.
            EXPECT_LT(Distance(ally->GetPosition(), caster->GetPosition()), 4.6f);
            for (CActorObject* other : allies)
                EXPECT_TRUE(other == ally || Distance(ally->GetPosition(), other->GetPosition()) > 1);
        }
        // Both directions are needed: the allies disappear with their master and must come back
        // with him.
        for (const bool isHidden : {true, false}) {  // as another player beyond the display limit
            caster->SetHidden(HiddenBy::DisplayLimit, isHidden);
            Step(0.1);
            EXPECT_EQ(allies[3]->mVisiable, !isHidden);
        }
    }
}

// ---- the caster

TEST_F(Cells, HideAndProtectTheCaster) {
    // Looks at whether the object that holds the caster's centre socket is active, which is what
    // the player sees, and not at any flag of the cell.
    const auto hidden = [&] { return !caster->GetCenterSocket()->Owner()->Active(); };
    VRN_StealthCellDesc stealth;
    stealth.startTime = 0.5f;
    stealth.durationTime = 2;
    VRN_SkillBase* skill = Cast<VRN_StealthCell>(stealth);
    Step(0.4);
    EXPECT_FALSE(hidden());
    Step(0.2);
    EXPECT_TRUE(hidden());
    stealth.durationTime = 0.2f;
    stealth.startTime = 0;
    // The first stealth lasts from 0.5 to 2.5 seconds. This one begins in between and lasts 0.2,
    // so its end must not uncover the caster; breaking the first one then does so at once.
    Cast<VRN_StealthCell>(stealth);
    Step(0.3);
    EXPECT_TRUE(hidden()) << "the longer one goes on";
    skill->BreakSkill(NewState(AS_STAND));
    EXPECT_FALSE(hidden());
    skill = Cast<VRN_StealthCell>(stealth);
    Step(0.1);
    EXPECT_TRUE(hidden());
    Step(0.2);
    EXPECT_FALSE(hidden());
    stealth.durationTime = 2;
    // Two equal stealths at a time. Breaking one must leave the caster hidden for the other, and
    // only the second break shows him.
    skill = Cast<VRN_StealthCell>(stealth);
    VRN_SkillBase* next = Cast<VRN_StealthCell>(stealth);
    Step(0.1);
    skill->BreakSkill(NewState(AS_STAND));
    EXPECT_TRUE(hidden());
    next->BreakSkill(NewState(AS_STAND));
    EXPECT_FALSE(hidden());
    // The stealth begins while the display limit already hides the caster. Once the limit is
    // lifted he is visible, although only 0.1 of the stealth's 2 seconds have passed.
    caster->SetHidden(HiddenBy::DisplayLimit, true);
    Cast<VRN_StealthCell>(stealth);
    Step(0.1);
    caster->SetHidden(HiddenBy::DisplayLimit, false);
    EXPECT_FALSE(hidden());

    VRN_ImmuneCellDesc immune;
    // The flag is set for the second that the cell names, and must be cleared again by the cell
    // itself: at 1.1 seconds it is off without any call to end the skill.
    immune.keepTime = 1;
    Cast<VRN_ImmuneCell>(immune);
    Step(0.1);
    EXPECT_TRUE(caster->m_isRecoverHealth);
    Step(1);
    EXPECT_FALSE(caster->m_isRecoverHealth);
}

}  // namespace
