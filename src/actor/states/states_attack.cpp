#include "actor/states/states_attack.h"

#include <algorithm>

#include "actor/kinds/pet_object.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/skill_base.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/missing_content.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "navigation/movers/move_base.h"
#include "script/config/config_data_mgr.h"
#include "script/gamedb/game_db_mgr.h"

// ---- casting a skill

void AttackState::OnEnter(CActorObject* actor) {
    if (!actor) return;
    EndPreview();
    m_curSkillID = actor->m_curCastSkillID;
    m_curSkillDesc = actor->GetCurSkillDesc(m_curSkillID);
    if (!m_curSkillDesc && m_curSkillID > 0)
        TellMissing(
            engine::Format("t_skill has no row {0}, which the actor {1} casts", m_curSkillID, actor->m_ConfigID));
    if (!m_curSkillDesc) return;
    if (!CoreEntry::gGameDBMgr()->GetSkillClassDisplayDesc(m_curSkillDesc.GetOr<int>("skillDisplayID"))) return;
    engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->InstantiateSkillBase("Skill/SkillBase");
    auto* skill = made ? made->Get<VRN_SkillBase>() : nullptr;
    if (!skill) return;
    skill->Init(actor, CurParam ? CurParam->HitActor.Get() : nullptr, m_curSkillID, false);
    m_curSkillBase = skill;
    if (m_curSkillDesc.GetOr<int>("stiff_time") > 0) StartEndure();

    const int showType = m_curSkillDesc.GetOr<int>("showtype");
    if (showType != SkillDataConfig::kNamed || m_curSkillDesc.GetOr<int>("subtype") == 2) return;
    const auto* pet = dynamic_cast<CPetObject*>(actor);
    const CActorObject* caster = pet ? pet->Master() : actor;
    if (!caster || !caster->IsMainPlayer()) return;
    Fire(GE_FLY_SKILL, [&](EventParameter& p) {
        p.intParameter = showType;
        p.stringParameter = m_curSkillDesc.GetOr<std::string>("name");
    });
}

void AttackState::EndPreview() {
    if (VRN_SkillBase* preview = std::exchange(m_preview, nullptr).Get()) preview->BreakSkill(nullptr);
}

void AttackState::StartEndure() {
    m_isEndure = true;
    const float length = m_curSkillDesc.GetOr<int>("stiff_time") / 1000.0f;
    Call<&AttackState::EndEndure>(length / (m_curSkillBase ? m_curSkillBase->m_speed : 1));
}

void AttackState::EndEndure() {
    CancelCalls<&AttackState::EndEndure>();
    m_isEndure = false;
}

void AttackState::EndCast(const StateRequest& by) {
    EndEndure();
    m_curSkillID = 0;
    m_lastestEndTime = engine::Clock::Now();
    if (VRN_SkillBase* skill = m_curSkillBase.Get(); skill && skill->CanBreakSkill(by)) {
        m_curSkillBase = nullptr;
        skill->BreakSkill(by);
    }
}

void AttackState::OnExit(const StateRequest& next) { EndCast(next); }
void AttackState::BreakSkill(const StateRequest& by) { EndCast(by); }

void AttackState::Release() {
    if (m_curSkillID) EndCast(NewState(AS_NONE));
    EndPreview();
    m_curSkillDesc = {};
    m_curSkillBase = nullptr;
    IActorState::Release();
}

bool AttackState::CanMove() { return m_curSkillBase && m_curSkillBase->CanMove(); }

bool AttackState::IsUseComposeSkill() const {
    return m_lastestEndTime >= 0 && engine::Clock::Now() - m_lastestEndTime < 0.1;
}

bool AttackState::CanChangeState(const StateRequest& next) {
    if (!m_actor || !m_curSkillDesc) return true;  // without a cast, the state may always end
    switch (next->state) {
        case AS_DEATH:
            return true;
        case AS_RUN:
        case AS_RUN_ATTACK:  // what a player's request to run becomes during a cast
            return m_curSkillDesc.GetOr<int>("subtype") == 6 || !m_isEndure;
        case AS_ATTACK:
            if (m_curSkillBase && m_curSkillBase->IsSubSkill(next->skillID)) return true;
            if (next->isComposeSkill)
                return next->composeSkillDesc &&
                       m_actor->ComposeSkillCanCastSkill(next->composeSkillDesc->changeTime);
            return !m_actor->IsMainPlayer() || !m_isEndure;
        case AS_BEHIT:
            return m_actor->m_ActorType == AT_MONSTER &&
                   (next->IsHitBack || m_curSkillDesc.GetOr<bool>("stop_casting"));
        default:
            return !m_isEndure;
    }
}

// ---- running to a target

void VRN_RunToAttackState::OnEnter(CActorObject* actor) {
    RunState::OnEnter(actor);
    m_curSkillID = actor->m_RuncastSKillID;
    if (!m_curSkillID) return;
    ChooseAttackAim();
    m_Attackdistance = actor->GetCurSkillDesc(m_curSkillID).GetOr<float>("min_dis");
    if (const CActorObject* target = actor->Aim(); target && !IsInRange(*target) && !IsShielded(*target))
        Approach(*target);
    actor->m_bRunToAttack = true;
    StartEndure();
    RestartCall<&VRN_RunToAttackState::EndEndure>(1);
}

void VRN_RunToAttackState::ChooseAttackAim() {
    const CActorObject* target = m_actor->Aim();
    if (!target || !m_actor->IsMainPlayer() || !m_actor->GetCurSkillDesc(m_curSkillID)) return;
    engine::Vec3 aim = target->GetPosition();
    aim.y = m_actor->GetPosition().y;
    m_actor->node()->LookAt(aim);
}

bool VRN_RunToAttackState::IsInRange(const CActorObject& target) const {
    return glm::distance(m_actor->GetPosition(), target.GetPosition()) <= m_Attackdistance;
}

// A target just behind the edge of a safe area can be hit from outside. The actor stops before it enters the area,
// also on a slow device.
bool VRN_RunToAttackState::IsShielded(const CActorObject& target) const {
    const float step = std::max(0.5f, m_actor->m_move->GetSpeed() * float(engine::Clock::Delta()));
    const engine::Vec3 ahead = m_actor->GetPosition() + m_actor->node()->forward() * step;
    return !m_actor->CanCastFrom(ahead, m_curSkillID) && !m_actor->CanCastFrom(target.GetPosition(), m_curSkillID);
}

bool VRN_RunToAttackState::IsAtEndOfPath() const {
    const auto path = m_actor->GetRestPathPos();
    return path.size() == 1 && VRN_IMoveBase::XZDistance(path[0], m_actor->GetPosition()) < 0.1f;
}

// Goes to the target itself, because the path may lead around a corner. No path leads to a target on a blocked
// cell: then the actor goes straight ahead, as far as it can. Returns false when it can't get nearer.
bool VRN_RunToAttackState::Approach(const CActorObject& target) {
    m_nextApproach = engine::Clock::Now() + VRN_IMoveBase::SyncPeriod;
    m_aim = target.GetPosition();
    const engine::Vec3 position = m_actor->GetPosition();
    for (const engine::Vec3& goal : {m_aim, position + engine::Normalized(m_aim - position) * m_Attackdistance})
        if (!m_actor->MoveToPos(goal, false) || (m_actor->AutoPathFind() && !IsAtEndOfPath())) return true;
    return false;
}

void VRN_RunToAttackState::StartEndure() { m_actor->m_RunEndure = true; }
void VRN_RunToAttackState::EndEndure() {
    if (m_actor) m_actor->m_RunEndure = false;
}

void VRN_RunToAttackState::OnTick() {
    CActorObject* actor = m_actor.Get();
    if (!actor || !m_curSkillID || !actor->m_bRunToAttack) return;
    const CActorObject* target = actor->Aim();
    if (!target || target->IsDeath()) return;
    // Goes on until the player has left a safe area, where the cast would be refused.
    if (IsInRange(*target) && actor->CanCastFrom(actor->GetPosition(), m_curSkillID)) {
        const int skill = std::exchange(m_curSkillID, 0);
        EndEndure();
        actor->OnCastSkill(skill);
        if (m_actor && m_actor->m_bRunToAttack) m_actor->ChangeState(AS_STAND);  // a magic key's cast has no state
        return;
    }
    // Each new path is a message to the server. Beside a corner it may also lead back to the last way point, so
    // the actor keeps its path until the target has moved.
    const bool isOld = !actor->AutoPathFind() || glm::distance(m_aim, target->GetPosition()) > 1;
    const bool isDue = (isOld && engine::Clock::Now() >= m_nextApproach) || IsAtEndOfPath();
    if (IsShielded(*target) || (isDue && !Approach(*target))) actor->ChangeState(AS_STAND);
}

void VRN_RunToAttackState::OnExit(const StateRequest& next) {
    if (next->state == AS_RUN || next->state == AS_RUN_ATTACK || next->state == AS_RUN_TO_ATTACK) return;
    m_actor->StopMove(false);
    EndEndure();
}

void VRN_RunToAttackState::Release() {
    m_curSkillID = 0;
    RunState::Release();
}

// ---- the stance after an attack

void VRN_StandAttackState::OnEnter(CActorObject* actor) {
    actor->PlayAction(StateParameter::ANI_NAME_STAND_ATTACK);
}

void VRN_StandAttackState::FrameUpdate() {
    if (!m_actor->m_IsInAttack) m_actor->ChangeState(AS_STAND);
    Resume(StateParameter::ANI_NAME_STAND_ATTACK);
}

void VRN_RunAttackState::OnEnter(CActorObject* actor) {
    actor->PlayAction(StateParameter::ANI_NAME_RUN_ATTACK);
    actor->LoadFootPrint();
}

void VRN_RunAttackState::FrameUpdate() {
    if (!m_actor->m_IsInAttack) m_actor->ChangeState(AS_RUN);
    Resume(StateParameter::ANI_NAME_RUN_ATTACK);
    m_actor->LoadFootPrint();
}

void VRN_RunAttackState::OnExit(const StateRequest& next) {
    if (next->state == AS_RUN || next->state == AS_RUN_ATTACK) return;
    m_actor->StopMove(false);
    m_actor->OnExitState(AS_RUN_ATTACK);
}
