#include "actor/states/states_basic.h"

#include "actor/actor_object.h"
#include "combat/air_motion.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"
#include "navigation/movers/auto_move.h"
#include "navigation/movers/move_base.h"
#include "script/config/config_data_mgr.h"

namespace {
constexpr const char* kIdle = "idle";
constexpr double kIdleAfter = 10;  // seconds of standing before the idle clip plays
constexpr int kKeepsItsClip = 6;   // "subtype" of skills cast while running: their clip goes on
}  // namespace

// ---- standing

void StandState::OnEnter(CActorObject* actor) {
    lastTime = engine::Clock::Now();
    actor->PlayAction(actor->IsHadAction(StateParameter::ANI_NAME_STAND) ? StateParameter::ANI_NAME_STAND : kIdle);
}

void StandState::FrameUpdate() {
    CActorObject& actor = *m_actor;
    if (actor.isRideAni) return;
    // A script may send a standing player somewhere: `NavigateTo` moves only the model.
    if (actor.m_AutoMove && VRN_IMoveBase::IsWalking(*actor.object())) return;
    if (engine::Clock::Now() - lastTime > kIdleAfter) {
        lastTime = engine::Clock::Now();
        if (!actor.IsRiding() && !actor.IsWing() && actor.IsHadAction(kIdle)) actor.PlayAction(kIdle);
    } else if (!actor.IsPlayingAction(kIdle)) {
        actor.PlayAction(StateParameter::ANI_NAME_STAND);  // a clip that already plays goes on
    }
}

// ---- running

void RunState::OnEnter(CActorObject* actor) {
    if (!actor || actor->m_ActorType == AT_TRAP || actor->m_ActorType == AT_SCENE_BUFF) return;
    const int skill = actor->m_curCastSkillID;
    if (skill < 1) {
        PlayAnimation();
    } else if (LuaTable row = actor->GetCurSkillDesc(skill); row && row.GetOr<int>("subtype") != kKeepsItsClip) {
        PlayAnimation();
    }
    actor->LoadFootPrint();
}

void RunState::PlayAnimation() {
    const std::string walk = m_actor->ModelConfig().GetOr<std::string>("san_walk");
    m_actor->PlayAction(walk.empty() ? StateParameter::ANI_NAME_RUN : walk);
}

void RunState::FrameUpdate() {
    if (!m_actor) return;
    // Another clip may have ended now, such as that of a cast or a landing.
    const auto* clips = Get<engine::ClipPlayer>();
    if (clips && !clips->IsPlaying() && !IsInAir(*m_actor)) PlayAnimation();
    m_actor->LoadFootPrint();
}

void RunState::OnTick() {
    if (engine::Clock::Now() - lastUpdate < 0.1) return;
    lastUpdate = engine::Clock::Now();
    const ACTOR_STATE state = m_actor ? m_actor->curActorState() : AS_NONE;
    if (state == AS_RUN || state == AS_RUN_ATTACK) m_actor->MountRun();
}

bool RunState::CanChangeState(const StateRequest& next) {
    if (!m_actor) return false;
    return next->state != AS_BEHIT || !m_actor->IsMainPlayer();
}

void RunState::OnExit(const StateRequest& next) {
    if (next->state == AS_RUN || next->state == AS_RUN_ATTACK) return;
    if (!m_actor) return;
    if (!next->IsPlainHit()) m_actor->StopMove(false);
    m_actor->OnExitState(AS_RUN);
}
