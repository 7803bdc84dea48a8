// Control over an actor: stuns, limits, polymorph, fear, and what is only a flag.
#include "actor/actor_object.h"
#include "combat/combat_records.h"
#include "world/states/states_control.h"

// The state goes only once its parameter is out of force.
static void EndControl(CActorObject& actor, ACTOR_STATE state, const std::shared_ptr<VRN_TimerStateParam>& param) {
    param->iState = 0;
    if (actor.curActorState() != state) return;
    actor.SetTimerStateParam(NewState(state), param);
    actor.RequestChangeState(NewState(AS_STAND));
}

// ---- with a state of their own

// What the state does is over; whether the new one follows, the machine decides.
void CActorObject::EnterControl(ACTOR_STATE state, const std::shared_ptr<VRN_TimerStateParam>& param) {
    if (m_IActorState) m_IActorState->Reset();
    const StateRequest request = NewState(state);
    if (param) SetTimerStateParam(request, param);
    RequestChangeState(request);
}

// No attack while it holds.
void CActorObject::ForbidAttacks(bool forbidden) {
    constexpr int kNoAttacks = int(limitType::Sheep);
    // One of its own: the end of the limit before it doesn't allow them.
    if (forbidden || !m_limitParam) m_limitParam = std::make_shared<VRN_LimitParam>();
    if (forbidden)
        m_limitParam->iState = kNoAttacks;
    else if (m_limitParam->iState == kNoAttacks)
        m_limitParam->iState = 0;
}

void CActorObject::OnEnterDizzy(const std::shared_ptr<VRN_DizzyParam>& param) {
    m_dizzyParam = param;
    EnterControl(AS_DIZZY, nullptr);
}

void CActorObject::OnEnterLimit(const std::shared_ptr<VRN_LimitParam>& param) {
    m_limitParam = param;
    if (param && param->keepTime != 0 && curActorState() != AS_LIMIT) EnterControl(AS_LIMIT, param);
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
    // A boss can only be turned back.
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

// ---- flags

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
        StealthSelf(bStealth);  // the player still sees himself
    } else if (bStealth) {
        SetHidden(HiddenBy::Stealth, true);
        BuffOnStealth(true);
    }
    // However he was hidden. A body stays so until it lives again.
    if (!bStealth && !IsDeath()) SetHidden(HiddenBy::Stealth, false);
    if (!m_bStealthState) BuffOnStealth(false);
}
