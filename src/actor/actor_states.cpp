// An actor's state machine.
#include "activities/quests/task_mgr.h"
#include "actor/actor_object.h"
#include "actor/states/actor_state.h"
#include "actor/states/states_attack.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/skill_desc.h"

namespace {

constexpr int kFlyDelay = 404, kOutOfFightDelay = 405;  // rows of constants that hold seconds

bool IsResting(ACTOR_STATE state) {
    return state == AS_STAND || state == AS_STAND_ATTACK || state == AS_RUN || state == AS_RUN_ATTACK;
}

// Ends the approach to a target when the actor does something else. The ordinary run states don't end it: the
// mover requests them on the way.
void EndRunToTarget(CActorObject& actor, ACTOR_STATE next) {
    if (next == AS_RUN || next == AS_RUN_ATTACK) return;
    if (next != AS_RUN_TO_ATTACK) actor.m_bRunToAttack = false;
    if (next != AS_RUN_TO_COLLECT) actor.m_bRunToCollect = false;
}

}  // namespace

// ---- state components

void CActorObject::AddState(ACTOR_STATE id, const engine::ComponentType& type) {
    if (m_states[id]) return;
    auto* state = static_cast<IActorState*>(object()->Add(type));
    state->m_state = id;
    m_states[id] = state;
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

// A polymorphed actor walks without a run state, but not while it is rooted.
bool CActorObject::CanMove() { return m_IActorState->CanMove() && TestCanDo(StateParameter(AS_RUN)); }
void CActorObject::StateMove() { m_IActorState->OnMove(); }

// ---- limits on what the actor may do

bool CActorObject::TestCanDo(const StateParameter& request) const {
    if (m_limitParam && m_limitParam->iState != 0 && !m_limitParam->TestCanDo(request)) return false;
    for (const auto& limit : actorLimitList)
        if (limit && limit->iState != 0 && !limit->TestCanDo(request)) return false;
    return true;
}

bool CActorObject::TestCanDo(int skillID) const { return TestCanDo(StateParameter(AS_ATTACK, skillID)); }

// ---- changes of the state

void CActorObject::RequestChangeState(ACTOR_STATE state) {
    if (curActorState() != state) RequestChangeState(NewState(state));
}

bool CActorObject::ChangeState(ACTOR_STATE state) { return RequestChangeState(NewState(state)); }

bool CActorObject::RequestChangeState(const StateRequest& request) {
    StateParameter& param = *request;
    if (m_ActorType == AT_LOCAL_PLAYER || m_ActorType == AT_REMOTE_PLAYER) {
        if (param.state == AS_BEHIT) return false;
        if (!IsDeath() && (curActorState() == AS_ATTACK || m_IsInAttack)) {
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
        if (first) first->Enter(param.state, *this, request);
        return true;
    }

    if (param.state == AS_BEHIT || param.state == AS_DEATH) {
        m_curBeHitSkillID = param.skillID;
        m_hitActorObject = param.AttackActor;
    }
    if (param.state == AS_BEHIT && m_ActorType == AT_BOSS) return false;
    const bool isAllowed = m_IActorState->CanChangeState(request);
    if (!isAllowed && param.state == AS_BEHIT) m_IActorState->OnBeHit(request);
    if (!isAllowed || !TestCanDo(param)) return false;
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
    Enter(request);

    // Fires an event when the player stops running or standing on the way to a quest's goal.
    if (IsMainPlayer() && m_TeamType == 1 && lastState != curActorState() &&
        (lastState == AS_RUN || lastState == AS_STAND) && TaskMgr::Instance()->bRunAndTasking)
        Fire(GE_CC_CurMoveState, [&](EventParameter& p) { p.objParameter = engine::Value(request); });
    lastState = param.state;
    return true;
}

void CActorObject::Enter(const StateRequest& request) {
    const ACTOR_STATE previous = curActorState(), now = request->state;
    IActorState* entered = GetActorState(now);
    if (!entered) return;
    EndRunToTarget(*this, now);
    m_IActorState = entered;
    entered->Enter(now, *this, request);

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

void CActorObject::VRN_EnterState(const StateRequest& request) {
    // The previous state wasn't asked, but must still end what it started. A dead actor's state is only released:
    // its `OnExit` would also protect the actor from damage, as after `DoRevive`.
    IActorState* before = m_IActorState.Get();
    IActorState* next = GetActorState(request->state);
    if (!next) return;
    if (before && before != next) {
        if (IsDeath())
            before->Release();
        else
            before->OnExit(request);
    }
    Enter(request);
}
