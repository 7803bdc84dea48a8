#include "actor/states/states_behit.h"

#include "actor/base_tool.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "actor/states/states_attack.h"
#include "combat/air_motion.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "script/config/skill_config.h"
#include "script/gamedb/game_db_mgr.h"
#include "sound/sound_mgr.h"

namespace {

constexpr const char* kHitClip = "hit001";

void BreakCast(CActorObject& actor, int skillID) {
    if (auto* attack = actor.State<AttackState>()) attack->BreakSkill(NewState(AS_BEHIT, skillID));
}

}  // namespace

void BehitState::OnEnter(CActorObject* actor) {
    if (!actor) return;
    m_behitParame = actor->m_behitParam;
    auto* monster = dynamic_cast<CMonsterObject*>(actor);
    if (monster && monster->IsVip) monster->VipIsUnderAttack();
    if (CurParam) {
        m_curSkillID = CurParam->skillID;
        if (CurParam->AttackActor) m_attack = CurParam->AttackActor;
    }
    m_gravityMotionBase = object()->Get<VRN_GravityMotionBase>();
    if (m_gravityMotionBase) m_gravityMotionBase->SetEnabled(true);

    const bool isTower = monster && actor->m_bIsTower;
    if (!isTower && actor->m_bUseBehitColor && actor->m_ActorType == AT_MONSTER &&
        dynamic_cast<CPlayerObject*>(m_attack.Get())) {
        actor->SetBrightenShader();
        Call<&BehitState::RecoverShader>(0.2);
    }
    if (actor->m_ActorType == AT_BOSS && actor->IsInQiJue()) Fire(GE_Boss_QiJue);
    if (m_gravityMotionBase && m_gravityMotionBase->isUseGravityState()) return m_gravityMotionBase->DoBehit();

    m_isNonControl = m_isNonControlProtect = m_isHitDownState = false;
    if (m_gravityMotionBase) m_gravityMotionBase->BreakExitBehitState();
    if (actor->m_ActorType != AT_LOCAL_PLAYER && actor->m_ActorType != AT_MECHANICS && m_attack &&
        (!monster || actor->bHitTurn())) {
        // The player casts the skill of the magic key. Hits by others, and by a poison that the player has left
        // behind, would interrupt whatever the player is doing.
        const bool isBuff = m_behitParame && m_behitParame->displayType == DDT_BUFF;
        if (m_attack->IsMainPlayer() && !isBuff) Fire(GE_AutoUseMagicKeySkill);
        FaceAttacker();
    }
    DoBehitEx();
}

void BehitState::FaceAttacker() {
    CActorObject* attacker = m_attack.Get();
    if (!attacker) return;
    engine::Vec3 aim = attacker->GetPosition();
    aim.y = m_actor->GetPosition().y;
    m_actor->node()->LookAt(aim);
}

void BehitState::DoBehitEx() {
    CActorObject& actor = *m_actor;
    const VRN_BehitInfo info = GetBeHitInfo(actor.m_resID, m_curSkillID);
    if (m_behitParame) {
        if (m_behitParame->displayType == DDT_BUFF) return;
        if (const auto& damage = m_behitParame->damgageInfo)
            PlayBehitSound(damage->behitActor.Get(), damage->attackActor.Get(),
                           actor.GetCurSkillDesc(m_curSkillID));
    }
    // In the air, the flight chooses the clips. It also ends this reaction after the landing.
    if (m_gravityMotionBase && m_gravityMotionBase->isUseGravityState()) return;
    const float length = actor.GetActionLength(kHitClip);
    if (actor.m_ActorType != AT_LOCAL_PLAYER && actor.m_ActorType != AT_REMOTE_PLAYER) {
        actor.StopAll();
        actor.PlayAction(kHitClip, false);
    }
    if (length <= 0) return Call<&BehitState::ExitBehitState>(0.1);
    m_isNonControl = info.NonControlTime == 0 && actor.m_ActorType == AT_BOSS && actor.IsInQiJue();
    if (length <= 0.001f)
        ExitBehitState();
    else
        Call<&BehitState::ExitBehitState>(length);
}

VRN_BehitInfo BehitState::GetBeHitInfo(int, int skillID) {
    VRN_BehitInfo info;
    CActorObject& actor = *m_actor;
    const LuaTable skill = actor.GetCurSkillDesc(skillID);
    if (!skill) return info;
    const auto damage = m_behitParame ? m_behitParame->damgageInfo : nullptr;
    const int weight = damage && damage->weight > 0 ? damage->weight : skill.GetOr<int>("skillweight");
    const auto* display = CoreEntry::gGameDBMgr()->GetSkillBehitDisplayDesc(weight, actor.m_bodyType);
    if (!display) return info;
    info.NonControlTime = display->nonControlSet.keepTime * 0.001f;

    std::string action = display->actionList.empty() ? "" : display->actionList.front();
    switch (display->behitType) {
        case BT_NORMAL:
            action = kHitClip;
            if (actor.m_ActorType == AT_BOSS) BreakCast(actor, skillID);
            break;
        case BT_HITBACK:
            if (m_attack && m_attack->m_ActorType == AT_BOSS &&
                actor.GetCurSkillDesc().GetOr<int>("showtype") == SkillDataConfig::kNormalAttack)
                BreakCast(actor, skillID);
            if (!(damage && damage->isNotUseCurveMove) &&
                (actor.m_ActorType == AT_LOCAL_PLAYER || actor.m_ActorType == AT_PVP_PLAYER))
                FaceAttacker();
            break;
        case BT_HITSKY:
            if (m_gravityMotionBase) {
                m_gravityMotionBase->StartHitToSky(5, 75);
                BreakCast(actor, skillID);
                return info;
            }
            [[fallthrough]];
        case BT_HITDOWN:
            m_isHitDownState = true;
            if (actor.m_ActorType == AT_BOSS || actor.m_ActorType == AT_LOCAL_PLAYER) m_isNonControlProtect = true;
            break;
        default:
            action.clear();
    }
    if (display->nonControlSet.canReset && !action.empty()) info.NonControlTime += actor.GetActionLength(action);
    return info;
}

void BehitState::PlayBehitSound(CActorObject* behit, CActorObject* attacker, const LuaTable& skill) {
    if (!behit || !attacker || !skill || (!behit->IsMainPlayer() && !attacker->IsMainPlayer())) return;
    m_actor = behit;
    std::string clip;
    if (behit->m_ActorType == AT_MONSTER || behit->m_ActorType == AT_BOSS) {
        const auto* monster = dynamic_cast<CMonsterObject*>(behit);
        if (!monster) return;
        const LuaTable sounds = monster->MonsterConfig().GetOr<LuaTable>("hit_sound");
        clip = SoundMgr::GetAudioPath(sounds.GetOr<int>(PlayerData::Instance()->BaseAttr.Prof()));
    } else {
        clip = SoundMgr::GetAudioPath(skill.GetOr<int>("behit_sound"));
    }
    if (clip.empty()) return;
    behit->StopSound2();
    behit->PlaySound2(clip);
}

void BehitState::ExitBehitState() {
    CancelCalls<&BehitState::ExitBehitState>();
    m_isNonControl = m_isNonControlProtect = false;
    if (m_actor) m_actor->RequestChangeState(NewState(m_actor->IsDeath() ? AS_DEATH : AS_STAND));
}

void BehitState::RecoverShader() {
    CancelCalls<&BehitState::RecoverShader>();
    if (m_actor) m_actor->CancelBrightenShader();
}

void BehitState::OnExit(const StateRequest& next) {
    m_isNonControl = m_isNonControlProtect = false;
    if (!m_actor) return;
    CancelCalls<&BehitState::ExitBehitState>();
    const ACTOR_STATE state = next ? next->state : AS_NONE;
    if (state != AS_STAND && state != AS_RUN && !next->IsPlainHit()) m_actor->StopMove(false);
    m_actor->StopSound();
    if (m_gravityMotionBase) m_gravityMotionBase->BreakExitBehitState();
    // An actor that is still in the air must come down, even when the reaction ends early.
    if (m_gravityMotionBase && !m_gravityMotionBase->isUseGravityState()) m_gravityMotionBase->SetEnabled(false);
}

bool BehitState::CanChangeState(const StateRequest& next) {
    if (next->state == AS_DEATH) return true;
    return next->state == AS_BEHIT ? !m_isNonControlProtect : !m_isNonControl;
}

void BehitState::Release() {
    RecoverShader();
    slide_ = {};
    m_attack = nullptr;
    m_behitParame = nullptr;
    m_isHitDownState = false;
    IActorState::Release();
}

// ---- knock-back

float BehitState::OnBehitMove(float distance, float duration, engine::Vec3, engine::Vec3 direction, int speed) {
    CActorObject* actor = object()->Get<CActorObject>();
    if (distance <= 0 || !actor) return 0;
    if (speed <= 0) return 0;  // a knock-back that never gets anywhere would hold the actor in its place for good
    m_actor = actor;           // a knock-back may come before the first reaction to a hit
    const engine::Vec3 from = actor->GetPosition();
    slide_ = {true, from, from, engine::Normalized(direction), engine::Clock::Now(), float(speed), distance};
    return duration;
}

// Moves the actor back. The position depends on the time alone, so a second call in the same frame changes
// nothing.
void BehitState::FrameUpdate() {
    if (!m_actor || !slide_.running) return;
    // Farther than the actor can walk in one frame: it was placed elsewhere, which ends the knock-back.
    const engine::Vec3 moved = m_actor->GetPosition() - slide_.at;
    const float ownStep = 1 + m_actor->GetSpeed() * float(engine::Clock::Delta());
    if (glm::length(engine::Vec2(moved.x, moved.z)) > ownStep) return EndSlide();
    const float travelled = slide_.speed * float(engine::Clock::Now() - slide_.begin);
    if (travelled >= slide_.distance) slide_.running = false;
    const engine::Vec3 wanted = slide_.from + slide_.direction * std::min(travelled, slide_.distance);
    engine::Vec3 ground = VRN_BaseTool::GetGroundPoint(wanted);
    if (ground != engine::Vec3{0} &&
        VRN_BaseTool::CanMoveToPos(m_actor->GetPosition(), ground, m_actor->GetColliderRadius())) {
        if (IsInAir(*m_actor)) ground.y = m_actor->GetPosition().y;  // the flight decides about the height
        m_actor->SetPosition(ground);
        slide_.at = ground;
    } else {
        slide_.running = false;
    }
}
