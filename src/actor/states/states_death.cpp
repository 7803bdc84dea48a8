#include "actor/states/states_death.h"

#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/states/states_behit.h"
#include "actor/states/states_control.h"
#include "assets/resource_loader.h"
#include "combat/air_motion.h"
#include "combat/cells/move_cells.h"
#include "combat/curve_motion.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "engine/show/audio.h"
#include "engine/show/tween.h"
#include "navigation/movers/auto_move.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"

namespace {

// Ids of rows with constants.
constexpr int kBeforeSinking = 428, kBossSinks = 429, kOthersSink = 430, kSinkDepth = 431;

float Constant(int id) { return ConfigDataMgr::Instance()->Consts().GetValue<float>(id, "fval"); }

bool IsPlayerKind(const CActorObject& actor) {
    return actor.m_ActorType == AT_LOCAL_PLAYER || actor.m_ActorType == AT_PVP_PLAYER ||
           actor.m_ActorType == AT_REMOTE_PLAYER;
}

bool IsMonsterLike(const CActorObject& actor) {
    switch (actor.m_ActorType) {
        case AT_MONSTER:
        case AT_BOSS:
        case AT_NPC:
        case AT_BROKED:
        case AT_NON_ATTACK:
        case AT_AVATAR:
        case AT_MECHANICS:
            return true;
        default:
            return false;
    }
}

void FireOf(GameEvent ge, CActorObject& actor) {
    Fire(ge, [&](EventParameter& p) {
        p.intParameter = actor.m_nEntity;
        p.intParameter1 = actor.m_resID;
        p.goParameter = actor.object();
    });
}

}  // namespace

void DeathState::OnEnter(CActorObject* actor) {
    // Only monsters leave a body that sinks into the ground. The others disappear as soon as the server removes
    // them.
    const bool sinks = actor->m_bSummonMonster || IsMonsterLike(*actor);
    m_isDeathEnd = !sinks;
    if (auto* stun = actor->State<DizzyState>()) stun->until = 0;
    if (actor->m_BaseAttr) actor->m_BaseAttr->SetCurHP(0);
    if (actor->mHealth) actor->mHealth->OnDead();
    StopMoving();
    actor->StopAll();
    actor->OnHideSkillScope(0);
    if (IsNew()) Call<&DeathState::PlayDieSound>(0.5);
    if (IsInAir(*actor)) actor->SetPosition(VRN_BaseTool::OnGround(actor->GetPosition()));
    if (sinks)
        DieAsMonster();
    else if (IsPlayerKind(*actor))
        DieAsPlayer();
    VRN_SummonCell::OnSummonKillAll(actor);
}

// Stops the movers directly, because a dead actor ignores requests to stop. Some movers then request another
// state, which is refused.
void DeathState::StopMoving() {
    CActorObject& actor = *m_actor;
    if (actor.IsMainPlayer()) VRN_CrossScenePathFinder::Instance()->CancelMove();
    if (actor.m_AutoMove) actor.m_AutoMove->SetAgentEnable(false);
    if (actor.m_move && actor.m_move->Status() != MoveStatus::Stopped) actor.m_move->Stop();
    if (actor.m_animationCurveBase) actor.m_animationCurveBase->SetMoveState(false);
    if (auto* throws = Get<VRN_HitFlyMotionBase>()) throws->Stop();
    if (auto* behit = actor.State<BehitState>()) behit->EndSlide();
}

float DeathState::PlayDeath() {
    CActorObject& actor = *m_actor;
    const float length = actor.GetActionLength(StateParameter::ANI_NAME_DIE);
    if (actor.m_bSummonMonster) return length;  // keeps its pose
    actor.PlayAction(StateParameter::ANI_NAME_DIE);
    if (IsNew()) return length;
    actor.SetActionTime(StateParameter::ANI_NAME_DIE, length);
    return 0;
}

void DeathState::DieAsMonster() {
    CActorObject& actor = *m_actor;
    if (IsNew()) {
        FireOf(actor.m_bSummonMonster ? GE_SUMMON_DEATH : GE_MONSTER_DEATH, actor);
        if (!actor.m_bSummonMonster && actor.m_ActorType != AT_BOSS) FireOf(GE_TASK_KILL_MONSTER, actor);
    }
    if (!m_actor) return;  // a script has removed the body
    const float length = PlayDeath();
    actor.CancelCollider();
    if (IsNew() && actor.m_TeamType == 3) Fire(GE_TASK_KILLNUM);
    actor.HideBlobShadow();
    Call<&DeathState::DelayHideModle>(length + Constant(kBeforeSinking));
}

void DeathState::DieAsPlayer() {
    if (IsNew()) {
        Call<&DeathState::PlayerDeathEventDelay>(m_actor->GetActionLength(StateParameter::ANI_NAME_DIE));
        Fire(GE_TASK_HERONUM);
    }
    PlayDeath();
}

void DeathState::PlayDieSound() {
    if (!m_actor) return;
    const int job = PlayerData::Instance()->BaseAttr.Prof();
    const char* clip = nullptr;
    if (m_actor->m_ActorType == AT_BOSS || m_actor->m_ActorType == AT_MONSTER)
        clip = engine::Random::Int(0, 10) < 6 ? "Sound/hit/die01" : "Sound/hit/die02";
    else if (m_actor->m_ActorType == AT_LOCAL_PLAYER || m_actor->m_ActorType == AT_REMOTE_PLAYER)
        clip = job == 3 ? "Sound/hit/hit_youth1" : job == 1 ? "Sound/hit/hit_girl" : nullptr;
    if (!clip) return;
    m_actor->StopSound2();
    m_actor->PlaySound2(clip);
}

void DeathState::DelayHideModle() {
    if (!m_actor || !m_actor->IsDeath()) return;
    const float seconds = Constant(m_actor->m_ActorType == AT_BOSS ? kBossSinks : kOthersSink);
    const engine::Vec3 depth{0, Constant(kSinkDepth), 0};
    tp = engine::TweenPosition::Begin(object(), seconds, node()->position() - depth);
    Call<&DeathState::DeathEnd>(seconds);
}

void DeathState::DeathEnd() {
    m_isDeathEnd = true;
    // The server doesn't know summoned creatures, so no message will remove the body.
    if (m_actor && m_actor->m_bSummonMonster) m_actor->RecycleObj();
}

void DeathState::PlayerDeathEventDelay() {
    if (!m_actor || !m_actor->IsDeath()) return;
    Fire(GE_PLAYER_DEATH, [&](EventParameter& p) {
        p.goParameter = m_actor->object();
        p.intParameter = m_actor->m_nEntity;
    });
}

bool DeathState::CanChangeState(const StateRequest& next) { return next->state == AS_STAND && next->skillID == 1; }

void DeathState::EndSinking() {
    if (tp) engine::DestroyNow(tp.Get());
    tp = nullptr;
    m_isDeathEnd = true;
}

void DeathState::OnExit(const StateRequest&) {
    CancelCalls();
    StopRoutines();
    EndSinking();
    m_actor->StopAction(StateParameter::ANI_NAME_DIE);
    m_actor->RecoverHealth(3);
}

void DeathState::Release() {
    EndSinking();
    IActorState::Release();
}

// ---- treasure of a boss

void DeathState::TimeScaleEnd() {
    CancelCalls<&DeathState::TimeScaleEnd>();
    VRN_TimeScaleTool::ResetValue();
    if (m_actor && m_actor->m_ActorType == AT_BOSS) Run(DropTreasure());
}

engine::Routine DeathState::DropTreasure() {
    engine::Ref<engine::SceneObject> made = ResLoader::Make(
        "Effect/skill/remain/fx_luobaoxiang", {.position = engine::Vec3{-100000, -1000000, -100000}});
    co_await engine::Seconds(0.9);
    if (!made) co_return;
    made->SetActive(false);
    made->SetActive(true);
    made->node()->SetPosition(node()->position());
    if (CoreEntry::flags.cfg_bEaxToggle)
        for (const auto& source : made->AllBelow<engine::AudioSource>()) source->Play();
    co_await engine::Seconds(1);
    Call<&DeathState::TaskKillBoss>(0.5);
}

void DeathState::TaskKillBoss() {
    CancelCalls<&DeathState::TaskKillBoss>();
    if (!m_actor) return;
    FireOf(GE_TASK_KILL_MONSTER, *m_actor);
    Fire(GE_TASK_KILLBOSS);
}
