// Control effects on an actor: stun, limits, polymorph and fear, which are states; disarm, charm and stealth,
// which are flags.
#include "actor/actor_object.h"
#include "actor/kinds/other_player.h"
#include "actor/states/states_control.h"
#include "combat/combat_records.h"
#include "engine/objects/frame.h"

// Ends a control state. Its parameter is switched off first, because the state refuses to end while the parameter
// is in force.
static void EndControl(CActorObject& actor, ACTOR_STATE state, const std::shared_ptr<VRN_TimerStateParam>& param) {
    param->iState = 0;
    if (actor.curActorState() != state) return;
    actor.SetTimerStateParam(NewState(state), param);
    EndControlState(actor);
}

// ---- control effects with a state of their own

// Ends the protection of the current state, then requests the new one. The request may still be refused.
void CActorObject::EnterControl(ACTOR_STATE state, const std::shared_ptr<VRN_TimerStateParam>& param) {
    if (m_IActorState) m_IActorState->Reset();
    const StateRequest request = NewState(state);
    if (param) SetTimerStateParam(request, param);
    RequestChangeState(request);
    OnResetTimerState(state);  // the new time counts, also for an actor that was in this state before
    // The local player has no state for fear. The request has only ended the state before it, such as a cast.
    if (!GetActorState(state)) EndControlState(*this);
}

// Forbids attacks during fear and polymorph, and allows them again.
void CActorObject::ForbidAttacks(bool forbidden) {
    constexpr int kNoAttacks = int(limitType::Sheep);
    // Use a new object: when an earlier limit ends, it clears `iState` in its own object, which would allow
    // attacks again.
    if (forbidden || !m_limitParam) m_limitParam = std::make_shared<VRN_LimitParam>();
    if (forbidden)
        m_limitParam->iState = kNoAttacks;
    else if (m_limitParam->iState == kNoAttacks)
        m_limitParam->iState = 0;
}

// The longest of several stuns counts.
void CActorObject::OnEnterDizzy(const std::shared_ptr<VRN_DizzyParam>& param) {
    m_dizzyParam = param;
    const float milliseconds = param ? param->keepTime : 0;
    if (auto* stun = State<DizzyState>(); stun && !IsDeath())
        stun->until = std::max(stun->until, engine::Clock::Now() + milliseconds * 0.001);
    EnterControl(AS_DIZZY, nullptr);
}

void CActorObject::OnEnterLimit(const std::shared_ptr<VRN_LimitParam>& param) {
    m_limitParam = param;
    if (!param || param->keepTime == 0 || curActorState() == AS_LIMIT) return;
    // A limit that only forbids some actions, such as running, doesn't free the actor from a stun.
    if (curActorState() == AS_DIZZY && !param->HoldsActor())
        SetTimerStateParam(NewState(AS_LIMIT), param);
    else
        EnterControl(AS_LIMIT, param);
    // The time of the limit also runs while the actor is in another state.
    if (auto* limit = State<LimitState>(); limit && curActorState() != AS_LIMIT) limit->ResetTimer();
}

void EndControlState(CActorObject& actor) {
    const auto* stun = actor.State<DizzyState>();
    const auto* limit = actor.State<LimitState>();
    const StateRequest next = NewState(AS_STAND);
    if (stun && stun->until > engine::Clock::Now())
        next->state = AS_DIZZY;
    else if (limit && limit->Holds())
        next->state = AS_LIMIT;
    next->bParam = next->state == AS_LIMIT;  // the limit has begun before
    actor.RequestChangeState(next);
}

// Ends the limit of a buff, maybe before its time. The actor is free at once, unless another limit holds it.
void CActorObject::EndLimit(const std::shared_ptr<VRN_LimitParam>& limit) {
    limit->iState = 0;
    if (m_limitParam == limit) m_limitParam = std::make_shared<VRN_LimitParam>();
    if (curActorState() != AS_LIMIT) return;
    // Two limits can keep the actor in this state: the one that it began with, and the newest one.
    LimitState& state = *State<LimitState>();
    const bool goesOn = state.Param && state.Param->iState != 0;
    if (!goesOn && !(m_limitParam && m_limitParam->HoldsActor())) state.ExitingTimer();
}

void CActorObject::OnEnterFear(const std::shared_ptr<VRN_FearParam>& param) {
    if (!param) return;
    m_FearParam = param;
    const bool begins = param->keepTime != 0;
    ForbidAttacks(begins);
    if (begins)
        EnterControl(AS_FEAR, param);
    else
        EndControl(*this, AS_FEAR, param);
}

void CActorObject::OnEnterSheep(const std::shared_ptr<VRN_SheepParam>& param) {
    // Bosses can't be polymorphed, but a polymorph on them can be ended (`iState` 0).
    if (!param || m_bIsTower || (param->iState != 0 && m_ActorType == AT_BOSS)) return;
    if (m_bStealthState) OnStealthState(false, false);
    m_SheepParam = param;
    const bool begins = param->keepTime != 0;
    ForbidAttacks(begins);
    if (begins)
        EnterControl(AS_SHEEP, param);
    else
        EndControl(*this, AS_SHEEP, param);
}

void CActorObject::SetTimerStateParam(const StateRequest& stateParam,
                                      const std::shared_ptr<VRN_TimerStateParam>& param) {
    if (auto* state = dynamic_cast<VRN_TimerState*>(GetActorState(stateParam->state))) state->Param = param;
}

void CActorObject::OnResetTimerState(ACTOR_STATE stateFlag) {
    if (curActorState() != stateFlag) return;
    if (auto* state = dynamic_cast<VRN_TimerState*>(m_IActorState.Get())) state->ResetTimer();
}

// ---- control effects that are only flags

void CActorObject::OnEnterDisarm(const std::shared_ptr<VRN_DisarmParam>& param) {
    if (!param) return;
    m_bDisarmState = true;
    RestartCall<&CActorObject::DisarmExitState>(param->keepTime * 0.001f);
}
void CActorObject::DisarmExitState() { m_bDisarmState = false; }

void CActorObject::OnEnterCharm(float time) {
    m_bCharmState = true;
    RestartCall<&CActorObject::CharmExitState>(time);
}
void CActorObject::CharmExitState() { m_bCharmState = false; }

void CActorObject::OnStealthState(bool bStealth, bool bAlwayHide) {
    if (bStealth && curActorState() == AS_SHEEP) return;
    m_bStealthState = bStealth;
    if (IsLocalPlayer() && !bAlwayHide) {
        StealthSelf(bStealth);  // the player still sees their own actor, half transparent
    } else if (bStealth) {
        SetHidden(HiddenBy::Stealth, true);
        BuffOnStealth(true);
    }
    // Also for the local player, whom an earlier call with `bAlwayHide` may have hidden. A dead actor stays hidden
    // until it is revived.
    if (!bStealth && !IsDeath()) SetHidden(HiddenBy::Stealth, false);
    if (!m_bStealthState) BuffOnStealth(false);
    if (auto* player = dynamic_cast<VRN_COtherPlayer*>(this)) player->UpdateMarker();
}
