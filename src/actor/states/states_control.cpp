#include "actor/states/states_control.h"

#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/states/states_behit.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/buff.h"
#include "combat/effect_components.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "engine/show/clip_player.h"
#include "navigation/movers/move_base.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"
#include "world/preload_pool.h"

namespace {
constexpr const char *kStunned = "hit014", *kStruck = "hit002", *kFloats = "hit011", *kStands = "stand";
}

// ---- states with a time limit

void VRN_TimerState::OnEnter(CActorObject*) {
    deltime = 0;
    ResetTimer();
}

void VRN_TimerState::ResetTimer() {
    CancelCalls<&VRN_TimerState::ExitingTimer>();
    if (Param && Param->keepTime > 0) Call<&VRN_TimerState::ExitingTimer>(Param->keepTime * 0.001f);
}

void VRN_TimerState::FrameUpdate() {
    const bool rests = !m_actor->m_move || m_actor->m_move->Status() == MoveStatus::Stopped;
    ShowGait(rests ? StateParameter::ANI_NAME_STAND : StateParameter::ANI_NAME_RUN);
    deltime += float(engine::Clock::Delta());
    if (deltime <= 1) return;
    deltime -= 1;
    OnRun();
}

void VRN_TimerState::PreExiting() {
    CancelCalls<&VRN_TimerState::ExitingTimer>();
    if (Param) Param->iState = 0;
}

void VRN_TimerState::ExitingTimer() {
    const bool isCurrent = m_actor && m_actor->mActorState() == this;
    PreExiting();
    if (isCurrent) EndControlState(*m_actor.Get());
}

void VRN_TimerState::OnExit(const StateRequest&) { PreExiting(); }
bool VRN_TimerState::CanChangeState(const StateRequest& next) {
    return next->state == AS_DEATH || !Param || Param->iState == 0;
}
void VRN_TimerState::OnBeHit(const StateRequest&) { m_actor->PlayAction(kStruck); }

void VRN_TimerState::Release() {
    Param = nullptr;
    IActorState::Release();
}

// ---- limits, such as sleep

bool LimitState::Holds() const {
    const auto* limit = dynamic_cast<const VRN_LimitParam*>(Param.get());
    return limit && limit->iState != 0 && limit->HoldsActor();
}

void LimitState::OnEnter(CActorObject* actor) {
    actor->StopAll();
    const bool goesOn = CurParam && CurParam->bParam;  // another state has held the actor meanwhile
    const auto limit = goesOn ? std::dynamic_pointer_cast<VRN_LimitParam>(Param) : actor->m_limitParam;
    m_isNonControl = limit && limit->HoldsActor();
    const auto kind = limitType(limit ? limit->iState : 0);
    sleepBuff_ = kind == limitType::Sleep ? limit->buffid : 0;
    const auto orStand = [&](const char* clip) { return actor->IsHadAction(clip) ? clip : kStands; };
    switch (kind) {
        case limitType::Sleep:
        case limitType::Dizzy:
            clip_ = kStunned;
            break;
        case limitType::Floating:
            clip_ = orStand(kFloats);
            break;
        case limitType::Hitdown:
            clip_ = orStand(kStunned);
            if (!goesOn) actor->DobehitedFly(limit->keepTime * 0.001f, limit->param, limit->originalActor.Get());
            break;
        default:
            clip_ = kStands;
    }
    actor->PlayAction(clip_);
    if (!goesOn) VRN_TimerState::OnEnter(actor);
}

// An unbreakable cast goes on during the limit, and shows its own clip.
void LimitState::FrameUpdate() { Resume(clip_); }

// True for death, and for a hit that wakes the actor.
bool LimitState::EndsWith(const StateRequest& next) const {
    const auto& limit = m_actor->m_limitParam;
    const bool isAsleep = limit && limitType(limit->iState) == limitType::Sleep;
    return next->state == AS_DEATH || (next->state == AS_BEHIT && isAsleep);
}

bool LimitState::CanChangeState(const StateRequest& next) { return !m_isNonControl || EndsWith(next); }

void LimitState::PreExiting() {
    m_isNonControl = false;
    VRN_TimerState::PreExiting();
}

// Other requests leave the limit itself in force: what it forbids stays forbidden until its time is over.
void LimitState::OnExit(const StateRequest& next) {
    m_isNonControl = false;
    if (const auto& limit = m_actor->m_limitParam; limit && EndsWith(next)) limit->iState = 0;
    // The limit contains the row of the buff, not its server id.
    if (const int row = std::exchange(sleepBuff_, 0))
        if (const auto buff = m_actor->GetBuffWithCfgId(row)) m_actor->RemoveBuff(buff->mBuffId);
}

// ---- polymorph

void VRN_SheepState::OnEnter(CActorObject* actor) {
    VRN_TimerState::OnEnter(actor);
    actor->SetHidden(HiddenBy::Polymorph, true);
    if (!actor->m_SheepParam) return;
    resID = actor->m_SheepParam->iResID;
    m_SheepObj = CoreEntry::gSceneLoader()->CreateSceneObject(resID);
    if (!m_SheepObj) return;
    engine::Attach(m_SheepObj->node(), actor->node());
    // Taps and projectiles must reach the actor, which keeps its own colliders.
    for (const auto& collider : m_SheepObj->AllBelow<engine::Collider>(engine::SceneObject::Which::All))
        collider->SetEnabled(false);
    const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(resID);
    FindModelClips(*m_SheepObj, row, {StateParameter::ANI_NAME_STAND, StateParameter::ANI_NAME_RUN});
    if (row)
        m_SheepObj->node()->SetLocalScale(
            {row.GetOr<float>("scaleX"), row.GetOr<float>("scaleY"), row.GetOr<float>("scaleZ")});
}

void VRN_SheepState::ShowGait(const char* clip) {
    if (!m_SheepObj) return;
    m_SheepObj->SetActive(!m_actor->IsHiddenBy(HiddenBy::Scripts) && !m_actor->IsHiddenBy(HiddenBy::DisplayLimit));
    if (auto* clips = m_SheepObj->Get<engine::ClipPlayer>()) clips->Play(clip);
}

void VRN_SheepState::OnBeHit(const StateRequest&) { m_actor->StopMove(false); }

void VRN_SheepState::ShowEffect() { m_actor->ShowEffect(); }

void VRN_SheepState::OnExit(const StateRequest& next) {
    VRN_TimerState::OnExit(next);
    m_actor->SetHidden(HiddenBy::Polymorph, false);
    ReturnSheep();
}

void VRN_SheepState::ReturnSheep() {
    if (m_SheepObj) CoreEntry::gObjPoolMgr()->VRN_RecycleObject(resID, m_SheepObj.Get(), false);
    m_SheepObj = nullptr;
}

void VRN_SheepState::Release() {
    ReturnSheep();
    VRN_TimerState::Release();
}

// ---- fear

void VRN_FearState::OnEnter(CActorObject* actor) {
    VRN_TimerState::OnEnter(actor);
    if (const auto& fear = actor->m_FearParam) {
        m_minDistance = fear->minDistance;
        m_maxDistance = fear->maxDistance;
    }
    OnRun();
}

void VRN_FearState::OnRun() {
    engine::Vec3 direction = engine::Random::PointInBall();
    direction.y = 0;
    const float distance = engine::Random::Float(m_minDistance, m_maxDistance);
    const engine::Vec3 target = m_actor->GetPosition() + engine::Normalized(direction) * distance;
    m_actor->FaceTo(target);
    if (m_actor->m_move) m_actor->m_move->MovePosition(target);
}

void VRN_FearState::ShowGait(const char* clip) {
    if (!m_actor->IsPlayingAction(kStruck)) m_actor->PlayAction(clip);
}

// ---- stun

void DizzyState::OnEnter(CActorObject* actor) {
    if (!actor->IsPlayingAction(kStunned)) {
        actor->StopAll();
        actor->PlayAction(kStunned);
    }
    const double seconds = std::max(0.0, until - engine::Clock::Now());
    ShowEffect(float(seconds));
    m_isNonControl = true;
    RestartCall<&DizzyState::AutoExitState>(seconds);
}

// Shows the stun effect until the stun ends or the actor leaves. Parts of it that belong to points of the model
// are attached to the actor, at their height.
void DizzyState::ShowEffect(float seconds) {
    if (effect_) return effect_->Init(m_actor->node(), seconds, false);  // a longer stun
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/skill/buff/fx_bf_xuanyun");
    if (!effect) return;
    auto* playing = effect->GetOrAdd<VRN_EffectAttachPool>();
    playing->Init(m_actor->node(), seconds, false);
    effect_ = playing;
    LentParts::Lend(*effect, *m_actor, [this](engine::Node& part, engine::Node& point) {
        part.SetParent(m_actor->node());
        part.SetLocalPosition({0, point.localPosition().y, 0});
        part.SetLocalRotation({1, 0, 0, 0});
        part.SetLocalScale(engine::Vec3(1));
        if (!m_actor->mVisiable) CommonTools::SetTagActive(part.Owner(), "effect", false);
    });
}

void DizzyState::OnBeHit(const StateRequest& hit) {
    auto* behit = m_actor->State<BehitState>();
    if (!behit || m_beHitState) return;
    m_beHitState = behit;
    behit->Enter(AS_BEHIT, *m_actor.Get(), hit);
    const auto& param = m_actor->m_behitParam;
    const int skill = param && param->damgageInfo ? param->damgageInfo->skillID : hit->skillID;
    RestartCall<&DizzyState::ExitBehitState>(behit->GetBeHitInfo(m_actor->m_resID, skill).NonControlTime);
}

void DizzyState::FrameUpdate() { Resume(kStunned); }

void DizzyState::EndBorrowedHit() {
    if (m_beHitState) m_beHitState->OnExit(NewState(AS_STAND));  // a walk that the server has begun goes on
    m_beHitState = nullptr;
}

void DizzyState::ExitBehitState() {
    CancelCalls<&DizzyState::ExitBehitState>();
    if (!m_beHitState) return;
    EndBorrowedHit();
    m_actor->StopAll();
    m_actor->PlayAction(kStunned);
}

void DizzyState::AutoExitState() {
    CancelCalls();
    m_isNonControl = false;
    until = 0;
    EndControlState(*m_actor.Get());
}

void DizzyState::OnExit(const StateRequest&) {
    CancelCalls();
    EndBorrowedHit();
}

void DizzyState::Release() {
    EndBorrowedHit();
    if (effect_) effect_->DestoryObject();
    until = 0;
    IActorState::Release();
}

// ---- turned to stone

void StoneState::OnEnter(CActorObject*) {
    if (auto* clips = object()->Get<engine::ClipPlayer>()) clips->StopAll();
}
