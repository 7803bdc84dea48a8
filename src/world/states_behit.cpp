/*
 * On entry, copies the actor and, from the parameter of the state request, the attacker, which
 * AttackerActor then hands to callers; Release leaves the clean-up to the base class.
 */
#include "world/states_behit.h"

#include "actor/actor_object.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void BehitState::OnEnter(CActorObject* actor) {
    m_state = Id;
    m_actor = actor;
    // CurParam must be set before this runs, because it is read without a null check. The attacker
    // is kept in an ActorRef, from which AttackerActor takes its pointer.
    m_attack = CurParam->AttackActor;
}

void BehitState::FrameUpdate() { NOT_BUILT(); }

void BehitState::OnExit(const StateRequest& next) { NOT_BUILT(); }

bool BehitState::CanChangeState(const StateRequest& next) {
    NOT_BUILT();
    return true;
}

void BehitState::Release() { IActorState::Release(); }

VRN_BehitInfo BehitState::GetBeHitInfo(int resID, int skillID) {
    NOT_BUILT();
    return {};
}

void BehitState::PlayBehitSound(CActorObject* behit, CActorObject* attacker, const LuaTable& skillDesc) {
    NOT_BUILT();
}

float BehitState::OnBehitMove(float distance, float duration, engine::Vec3 aim, engine::Vec3 direction,
                              int speed) {
    NOT_BUILT();
    return duration;
}

void BehitState::ExitBehitState() { NOT_BUILT(); }

void BehitState::NonControlEnd() { NOT_BUILT(); }

void BehitState::RecoverShader() { NOT_BUILT(); }
