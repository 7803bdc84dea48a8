// Describes to the scripts what they may do with an actor: its states, moves, clips, relations, casts, hits,
// control effects, cooldowns, buffs, input and notes.
#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/states/actor_state.h"
#include "combat/buff.h"
#include "combat/curve_motion.h"
#include "engine/objects/class.h"
#include "engine/objects/routine.h"
#include "engine/show/material.h"
#include "engine/show/renderer.h"
#include "messages/growth.h"
#include "messages/scene.h"

namespace {

using A = CActorObject;
using Class = engine::Class<A>;

// Selects the overload with these parameters.
template <class R, class... P>
auto Pick(R (A::*method)(P...)) {
    // The type of the parameter does the work: an overloaded name converts only to the version
    // that matches it. Pick<bool, int, int>(&A::RemoveBuff) is thus the RemoveBuff with two ints.
    // Const methods don't match.
    return method;
}

void DescribeStates(Class& c) {
    // Only the version with a StateRequest reports whether the change was accepted; the one with a
    // bare state returns nothing.
    c.Method("RequestChangeState", Pick<bool, const StateRequest&>(&A::RequestChangeState));
    c.Method("RequestChangeState", Pick<void, ACTOR_STATE>(&A::RequestChangeState));
    MEMBERS(c, Method, ChangeState, VRN_EnterState, GetActorState, CanChangeState, CanMove, StateMove, IsDeath);
    // These overloads are const, which Pick doesn't accept, so they are chosen with casts.
    c.Method("TestCanDo", static_cast<bool (A::*)(const StateParameter&) const>(&A::TestCanDo));
    c.Method("TestCanDo", static_cast<bool (A::*)(int) const>(&A::TestCanDo));
    MEMBERS(c, Property, mActorState, curActorState, IsNonControl);
    // Two method names for the function that the property `curActorState` also reads; all three
    // give the same value.
    c.Method("GetCurState", &A::curActorState).Method("GetCurStateToNumber", &A::curActorState);
}

void DescribeMoves(Class& c) {
    MEMBERS(c, Method, SetMoveSpeed, MoveToActor, MoveToPos, GetRestPathPos, CanArrived, MoveToDir, StopMove,
            FaceTo, ProcessMoveDirWhenCannotMove, SetServerPosition, OnChangeDir);
    c.Property("AutoPathFind", &A::AutoPathFind, &A::SetAutoPathFind);
}

void DescribeClips(Class& c) {
    MEMBERS(c, Method, StopAction, StopAll, IsPlayingAction, GetActionLength, SetActionSpeed, SetSkillActionSpeed,
            SetActionTime, GetLeftActionTime, GetCurActionTime, GetCurPlayAction, PlaySound, PlaySound2, StopSound,
            StopSound2, IsPlayingSound);
    // The value in braces is the default for the last parameter, so a script that leaves it out
    // passes true.
    c.Method("PlayAction", &A::PlayAction, {true});
    c.Method("IsHadAction", Pick<bool, const std::string&>(&A::IsHadAction));
    c.Method("IsHadAction", Pick<bool, const std::string&, engine::ClipPlayer*>(&A::IsHadAction));
}

// Revives the actor a second after showing the effect.
engine::Routine ActRevive(A& actor) {
    // The routine holds only a reference to the actor during the wait, so the actor must still
    // exist when it continues.
    actor.ForceToRebirth();
    co_await engine::Seconds(1);
    actor.ForceToRevive();
}

void DescribeRelations(Class& c) {
    // The call only starts the routine. A script can't count on the actor being revived when the
    // call returns.
    c.Method("ActRevive", [](A& actor) { actor.Run(ActRevive(actor)); });
    MEMBERS(c, Method, UpdatePetAttr, UpdateAttr, OnUpdateOtherAttr, StartRevive, StopRevive, ForceToRevive,
            ForceToRebirth, IsSameCamp, IsSkillAim, CheckBelong);
    // CEntity describes a `Recover` without parameters; this adds the one that takes a bool.
    c.Method("Recover", Pick<void, bool>(&A::Recover));
    // The target can be given as an actor or as two numbers.
    c.Method("IsAimActorType", Pick<bool, A*>(&A::IsAimActorType));
    c.Method("IsAimActorType", Pick<bool, int, int>(&A::IsAimActorType));
}

void DescribeCasts(Class& c) {
    MEMBERS(c, Method, GetSelTarget, OnRunToAttack, CanCastSkill, CheckSkillTarget, CheckSkillChange,
            ChooseSkillTarget, DelayCastSkill, CastAnySkill, RunForAttack, SkillEnd, BreakSkillWhenAttack,
            BreakSkillWhenHit, OnShowSkillScope, OnHideSkillScope, GetAttackObj, GetSelTargetID, IsHadLearnSkill,
            GetSkillAttackDist, IsInEndure, ComposeSkillCanCastSkill, CanChangeAttack, SelectNpc,
            OnAttachAnimation);
    c.Method(  // always returns nil
        "GetTargetFromSelector", [](A&, const LuaTable&, const engine::Value&) { return engine::Value(); });
    // The short form takes the skill id alone; the long form adds two 64-bit values and two
    // doubles.
    c.Method("OnCastSkill", Pick<void, int>(&A::OnCastSkill));
    c.Method("OnCastSkill", Pick<void, int, std::int64_t, std::int64_t, double, double>(&A::OnCastSkill));
    c.Method("GetCurSkillDesc", Pick<LuaTable, int>(&A::GetCurSkillDesc));
    c.Method("GetCurSkillDesc", Pick<LuaTable>(&A::GetCurSkillDesc));
    c.Method("TurnAround", Pick<void, float>(&A::TurnAround));
    c.Method("TurnAround", Pick<void, engine::Vec3>(&A::TurnAround));
}

void DescribeHits(Class& c) {
    // Scripts may pass an event as the last argument; it is ignored.
    c.Method("OnDead",
             [](A& actor, int skillID, A* attacker, std::shared_ptr<VRN_BehitParam> hit, const engine::Value&) {
                 // OnDead takes three arguments, so the event stops here. The two empty values
                 // below are the defaults for `hit` and the event, which lets a script end its
                 // call after the attacker.
                 actor.OnDead(skillID, attacker, std::move(hit));
             },
             {engine::Value(), engine::Value()});
    MEMBERS(c, Method, OnSkillBeHit, OnDamage, DoSuck, DoBonce, OnHitBack, Suicide, OnPlayBehitEfx, GetEffect,
            GetBehitEfxTransform, GetBehitEfxPosition, PreloadCommonObj, RecoverHealth, ResetRecoverHealth,
            SetBrightenShader, CancelBrightenShader, SetBrightenColor, CancleBrightenColor, ChangeShader,
            AddShader, CancelCollider, IsHitDownState);
    // Gives the same scene object as the property `thisSceneObject` of CEntity.
    c.Method("GetOwnObject", [](A& actor) { return actor.object(); });
    MEMBERS(c, StaticProperty, BehitBrightenMaterial);
    c.Method(  // does nothing: dead bodies don't fall by physics
        "PlayRigidbodyDeath", [](A&, const engine::Rest&) {});
    // With a name the method returns a bool; without one it returns nothing.
    c.Method("RemoveShader", Pick<bool, const std::string&>(&A::RemoveShader));
    c.Method("RemoveShader", Pick<void>(&A::RemoveShader));
}

void DescribeControls(Class& c) {
    MEMBERS(c, Method, OnEnterDizzy, OnEnterLimit, OnEnterSheep, OnEnterFear, SetTimerStateParam,
            OnResetTimerState, OnEnterDisarm, DisarmExitState, OnEnterCharm, CharmExitState, OnStealthState,
            IsInStealthState, CheckIfBossNotQiJue, CheckIfNotBossOrInQijue);
}

void DescribeCooldowns(Class& c) {
    MEMBERS(c, Method, IsInCoolDownTime, IsInClientCoolDownTime, QuerySkillCDOverTime, GetSkillCDBegin,
            SetShareCoolDownTime, IsInShareCDTime, QueryShareCDOverTime, UpdateShareCDOverTime,
            GetShareSkillCDBegin, GetShareSkillCDTime);
    // The skill can be given by number or by a table.
    c.Method("GetSkillCDTime", Pick<int, int>(&A::GetSkillCDTime));
    c.Method("GetSkillCDTime", Pick<int, const LuaTable&>(&A::GetSkillCDTime));
}

void DescribeBuffs(Class& c) {
    MEMBERS(c, Method, GetBufflist, GetBuff, GetBuffWithCfgId, Addbuff, AddbuffWithTempParameter, SetFlyText,
            UpdateBuff, RemoveSpecialTypeBuff, ReplaceBuffWithType, ResetBuffState, BuffOnDie, BuffOnStealth,
            ClearBuff);
    // The number of arguments tells the two apart: one 64-bit value, or two ints.
    c.Method("RemoveBuff", Pick<bool, std::int64_t>(&A::RemoveBuff));
    c.Method("RemoveBuff", Pick<bool, int, int>(&A::RemoveBuff));
}

void DescribeCurves(Class& c) {
    MEMBERS(c, Method, UseCurveData1, UseCurveData2, UseCurveData3, UseCurveData, GetAnimationCurveLength,
            IsCanCurveMove, CanotCurveMove, CanCurveMove);
    // The number may be left out; the call then goes to the version without parameters.
    c.Method("ExitAnimationCurveMove", Pick<void, int>(&A::ExitAnimationCurveMove));
    c.Method("ExitAnimationCurveMove", Pick<void>(&A::ExitAnimationCurveMove));
}

void DescribeInput(Class& c) {
    // The names starting with `Reqirue` are spelled this way for scripts too. Writing the property
    // `CanBeControlledByInput` is a different route, which overwrites its counter.
    MEMBERS(c, Method, GetNormalAttack, SwitchNormalAttack, AddLimitParam, RemoveLimiParam, ForbidToUseSkill,
            AllowToUseSkill, ReqirueCanNotBeControlledByInput, ReleaseCanNotBeControlledByInput,
            ReqirueCanNotBeControlledByInputFromNormalAttack, ReleaseCanNotBeControlledByInputFromNormalAttack);
    // Accepts the call and ignores the value.
    c.Method("SetBehaviorPause", [](A&, bool) {});
    // Returns the skill and the index from which to continue.
    c.Method("GetNextNormalAttack", [](A& actor, int index) {
        // The method moves `index` on, and this is the lambda's own copy, so the script's variable
        // stays as it was. The new index therefore goes back as the second result, and the script
        // passes it in with its next call.
        const int attack = actor.GetNextNormalAttack(index);
        return std::tuple(attack, index);
    });
}

// Scripts see the actor that a note refers to as its scene object.
template <ActorRef A::*note>
void DescribeActorNote(Class& c, const char* name) {
    // The note is a template argument, so the lambdas capture nothing. The name has to be passed
    // separately, as text can't be made from that argument. An empty note reads as null, and
    // writing null clears the note. Any other object is replaced by its CActorObject component,
    // which is what the note keeps.
    c.Property(
        name, [](A& actor) { return actor.*note ? (actor.*note)->object() : nullptr; },
        [](A& actor, engine::SceneObject* other) { actor.*note = other ? other->Get<A>() : nullptr; });
}

void DescribeNotes(Class& c) {
    MEMBERS(c, Field, m_Player_atuostate, m_castSkillCDMap, bUserBehit, m_IsGod, m_BuffDamageReduction);
    DescribeActorNote<&A::m_BuffDuelActor>(c, "m_BuffDuelActor");
    DescribeActorNote<&A::m_BuffDamageTransfer>(c, "m_BuffDamageTransfer");
    // The functions ending in `Null` take their place beside the two properties above, so scripts
    // have two ways to reach these notes.
    MEMBERS(c, Method, SetBuffDamageReduction, SetBuffDamageReduction0, SetBuffDuelActor, SetBuffDuelActorNull,
            SetBuffDamageTransfer, SetBuffDamageTransferNull, UpdateAutoState, SetAutostate, SetCoolDownTime,
            ClearAllSkillCD, ResetBehit);
    c.Property(  // always reads as false; `m_IsGod` has the value
        "IsGod", [](A&) { return false; }, [](A& actor, bool value) { actor.m_IsGod = value; });
}

}  // namespace

// The only function here that other files can call; CActorObject::Describe does so. A new group of
// members has no effect until it is called from this list.
void DescribeActorTopics(Class& c) {
    DescribeStates(c);
    DescribeMoves(c);
    DescribeClips(c);
    DescribeRelations(c);
    DescribeCasts(c);
    DescribeHits(c);
    DescribeControls(c);
    DescribeCooldowns(c);
    DescribeBuffs(c);
    DescribeCurves(c);
    DescribeInput(c);
    DescribeNotes(c);
}
