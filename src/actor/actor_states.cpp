// The machine of an actor's states.
#include "activities/task_mgr.h"
#include "actor/actor_object.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/skill_desc.h"
#include "world/actor_state.h"
#include "world/states_attack.h"

namespace {

constexpr int kFlyDelay = 404, kOutOfFightDelay = 405;  // rows of constants, in seconds

bool IsResting(ACTOR_STATE state) {
    return state == AS_STAND || state == AS_STAND_ATTACK || state == AS_RUN || state == AS_RUN_ATTACK;
}

}  // namespace

// ---- the components

void CActorObject::AddState(ACTOR_STATE id, const engine::ComponentType& type) {
    // Some states derive from others: the class must be exactly this one.
    for (const auto& component : object()->Components())
        if (component && typeid(*component) == *type.type) {
            m_states[id] = static_cast<IActorState*>(component.Get());
            return;
        }
    m_states[id] = static_cast<IActorState*>(object()->Add(type));
}

IActorState* CActorObject::GetActorState(ACTOR_STATE state) const {
    return state > AS_NONE && state < AS_COUNT ? m_states[state].Get() : nullptr;
}

void CActorObject::ReleaseStates() {
    for (const auto& state : m_states)
        if (state) state->Release();
}

ACTOR_STATE CActorObject::curActorState() const {
    const IActorState* state = m_IActorState.Get();
    return state ? state->m_state : AS_NONE;
}

bool CActorObject::IsNonControl() const {
    const IActorState* state = m_IActorState.Get();
    return !state || state->IsNonControl();
}

bool CActorObject::CanChangeState(const StateRequest& request) {
    IActorState* state = m_IActorState.Get();
    return state && state->CanChangeState(request);
}

bool CActorObject::CanMove() { return m_IActorState->CanMove(); }
void CActorObject::StateMove() { m_IActorState->OnMove(); }

// ---- limits

bool CActorObject::TestCanDo(const StateParameter& request) const {
    if (m_limitParam && m_limitParam->iState != 0 && !m_limitParam->TestCanDo(request)) return false;
    for (const auto& limit : actorLimitList)
        if (limit && limit->iState != 0 && !limit->TestCanDo(request)) return false;
    return true;
}

bool CActorObject::TestCanDo(int skillID) const { return TestCanDo(StateParameter(AS_ATTACK, skillID)); }

// ---- changes

void CActorObject::RequestChangeState(ACTOR_STATE state) {
    if (curActorState() != state) RequestChangeState(NewState(state));
}

bool CActorObject::ChangeState(ACTOR_STATE state) { return RequestChangeState(NewState(state)); }

bool CActorObject::RequestChangeState(const StateRequest& request) {
    StateParameter& param = *request;
    if (m_ActorType == AT_LOCAL_PLAYER || m_ActorType == AT_REMOTE_PLAYER) {
        if (param.state == AS_BEHIT) return false;
        if (curActorState() == AS_ATTACK || m_IsInAttack) {
            if (param.state == AS_RUN) param.state = AS_RUN_ATTACK;
            if (param.state == AS_STAND) param.state = AS_STAND_ATTACK;
        }
    }
    if (!m_IActorState) {
        if (param.state == AS_BEHIT) {
            m_curBeHitSkillID = param.skillID;
            m_hitActorObject = param.AttackActor;
        }
        if (param.state == AS_ATTACK) m_curCastSkillID = param.skillID;
        IActorState* first = GetActorState(param.state);
        m_IActorState = first;
        if (first) {
            first->CurParam = request;
            first->OnEnter(this);
        }
        return true;
    }

    if (param.state == AS_BEHIT || param.state == AS_DEATH) {
        m_curBeHitSkillID = param.skillID;
        m_hitActorObject = param.AttackActor;
    }
    if (param.state == AS_BEHIT && m_ActorType == AT_BOSS) return false;
    if (!m_IActorState->CanChangeState(request) || !TestCanDo(param)) return false;
    m_IActorState->OnExit(request);

    int skill = param.skillID;
    if (param.state == AS_ATTACK) {
        const auto* attack = State<AttackState>();
        if (param.isComposeSkill && param.composeSkillDesc && attack && attack->IsUseComposeSkill()) {
            skill = param.composeSkillDesc->composeSkillID;
            m_actionStartPlayTime = param.composeSkillDesc->startTime;
        }
        m_curCastSkillID = skill;
    } else if (param.state == AS_BEHIT) {
        m_curBeHitSkillID = skill;
    } else if (param.state == AS_RUN_TO_ATTACK) {
        m_RuncastSKillID = skill;
    }
    VRN_EnterState(request);

    // Who walks for a quest tells when walking or standing ends.
    if (IsMainPlayer() && m_TeamType == 1 && lastState != curActorState() &&
        (lastState == AS_RUN || lastState == AS_STAND) && TaskMgr::Instance()->bRunAndTasking) {
        auto p = EventParameter::Get();
        p->objParameter = engine::Value(request);
        CoreEntry::gEventMgr()->TriggerEvent(GE_CC_CurMoveState, p);
    }
    lastState = param.state;
    return true;
}

void CActorObject::VRN_EnterState(const StateRequest& request) {
    const ACTOR_STATE previous = curActorState();
    IActorState* entered = GetActorState(request->state);
    if (!entered) return;
    // A forced revival passes over the exit of death: nothing of it may go on.
    if (previous == AS_DEATH && m_IActorState.Get() != entered) m_IActorState->Release();
    m_IActorState = entered;
    entered->CurParam = request;
    entered->OnEnter(this);
    const ACTOR_STATE now = entered->m_state;

    if (IsMainPlayer() && previous != now) {
        if (previous == AS_RUN)
            m_FlyCD = 0;
        else if (now == AS_RUN && IsWing() && !m_IsInFly)
            m_FlyCD = ConfigDataMgr::Instance()->Consts().GetValue<float>(kFlyDelay, "fval");
    }
    if (IsMainPlayer()) {
        if (!IsResting(now)) {
            m_IsInFight = true;
            m_OutFightCD = 0;
            m_IsInFly = false;
        } else if (!IsResting(previous) && m_IsInFight) {
            m_OutFightCD = ConfigDataMgr::Instance()->Consts().GetValue<float>(kOutOfFightDelay, "fval");
        }
    }
    if (previous == AS_ATTACK && now != AS_ATTACK &&
        (m_ActorType == AT_LOCAL_PLAYER || m_ActorType == AT_REMOTE_PLAYER)) {
        m_IsInAttack = true;
        m_AttackCD = 10;
    }
}
