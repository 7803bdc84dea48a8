#include "actor/states/states_short.h"

#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "actor/states/states_control.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "features/growth/ride_data.h"
#include "features/growth/tranform_mgr.h"
#include "navigation/maps/scene_data_mgr.h"
#include "navigation/movers/move_base.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_mgr.h"
#include "world/things/collection_object.h"

namespace {

constexpr int kLeaveSound = 970010, kEnterSound = 970011;
constexpr const char* kGathers = "open";

// Shows a circle on the ground where the actor stands.
engine::Ref<VRN_EffectAttachPool> ShowCircle(const CActorObject& actor, float seconds) {
    return PlayEffectAt("Effect/skill/dun/fx_buff_caiji_001", actor.GetPosition(), seconds);
}

}  // namespace

// ---- gathering

void VRN_RunToCollectState::OnEnter(CActorObject* actor) {
    auto* collection = CurParam ? dynamic_cast<VRN_CCollectionObject*>(CurParam->EntityObj.Get()) : nullptr;
    m_collectionObj = collection;
    if (!actor || !collection) return;
    const LuaTable row = ConfigDataMgr::Instance()->Map().GetCollectionConfig(collection->m_ConfigID);
    m_minDistance = row ? row.GetOr<int>("distance") : 3;
    actor->FaceTo(collection->GetPosition());
    PlayAnimation();
    actor->m_bRunToCollect = true;
    // Plants and ore may lie on blocked ground, such as a rock: run to a free place beside them.
    const engine::Vec3 from = actor->GetPosition(), to = collection->GetPosition();
    actor->MoveToPos(VRN_SceneDataMgr::Instance()->FreePlaceAt(to, from), false);
}

void VRN_RunToCollectState::PlayAnimation() {
    const std::string walk = m_actor->ModelConfig().GetOr<std::string>("san_walk");
    m_actor->PlayAction(walk.empty() ? StateParameter::ANI_NAME_RUN : walk);
}

void VRN_RunToCollectState::OnTick() {
    if (!m_actor || !m_collectionObj || !m_actor->m_bRunToCollect) return;
    VRN_CCollectionObject& collection = *m_collectionObj;
    // Ore may lie on top of a rock, so only the distance on the map counts.
    if (VRN_IMoveBase::XZDistance(m_actor->GetPosition(), collection.GetPosition()) >= float(m_minDistance)) {
        if (!m_actor->AutoPathFind()) m_actor->ChangeState(AS_STAND);  // no path leads there
        return;
    }
    m_actor->m_bRunToCollect = false;
    if (!collection.Gather()) m_actor->ChangeState(AS_STAND);
}

void VRN_RunToCollectState::OnExit(const StateRequest& next) {
    if (next->state == AS_RUN || next->state == AS_RUN_ATTACK) return;
    if (m_actor) m_actor->StopMove(false);
    m_actor = nullptr;
    m_collectionObj = nullptr;
}

void VRN_RunToCollectState::Release() {
    m_actor = nullptr;
    m_collectionObj = nullptr;
    IActorState::Release();
}

void VRN_CollectState::OnEnter(CActorObject* actor) {
    if (!actor) return;
    if (actor->IsMainPlayer()) {
        CoreEntry::gMorphMgr()->GetOff();
        circle_ = ShowCircle(*actor, actor->collectTime);
    }
    actor->GetDownHorse(true);
    actor->PlayAction(kGathers);
    RestartCall<&VRN_CollectState::AutoExitState>(actor->collectTime);
}

void VRN_CollectState::AutoExitState() {
    CancelCalls<&VRN_CollectState::AutoExitState>();
    if (m_actor) m_actor->RequestChangeState(NewState(AS_STAND));
}

void VRN_CollectState::OnExit(const StateRequest&) {
    CancelCalls<&VRN_CollectState::AutoExitState>();
    EndMarks();
}

void VRN_CollectState::Release() {
    EndMarks();
    IActorState::Release();
}

// Also returns the ring of the selected target, which was around the object.
void VRN_CollectState::EndMarks() {
    if (circle_) circle_->DestoryObject();  // the player may have stopped before the time was over
    if (auto* player = dynamic_cast<CPlayerObject*>(std::exchange(m_actor, nullptr).Get())) player->MarkTarget();
}

// ---- changing maps

void VRN_SwitchState::OnEnter(CActorObject* actor) {
    m_isEndure = false;
    if (!actor) return;
    if (!actor->IsMainPlayer()) return;
    m_isEndure = true;
    m_isLeave = !CurParam || CurParam->bParam;
    actor->GetDownHorse(false);
    const char* clip = m_isLeave ? StateParameter::ANI_SWITCH_LEAVE : StateParameter::ANI_SWITCH_ENTER;
    actor->PlayAction(clip);
    engine::Guard("the sound of leaving or entering a map", [&] {
        const std::string sound = SoundMgr::GetAudioPath(m_isLeave ? kLeaveSound : kEnterSound);
        if (sound.empty()) return;
        actor->StopSound();
        actor->PlaySound(sound);
    });
    const float seconds = actor->GetActionLength(clip) + 0.3f;
    ShowCircle(*actor, seconds);
    RestartCall<&VRN_SwitchState::AutoExitState>(seconds);
}

void VRN_SwitchState::AutoExitState() {
    CancelCalls<&VRN_SwitchState::AutoExitState>();
    m_isEndure = false;
    if (CActorObject* actor = m_actor.Get()) {
        const auto& ride = PlayerData::Instance()->RideData();
        if (ride.RideState == 1) actor->FuckHorse(ride.RideID);
        EndControlState(*actor);  // a stun or freeze during the jump holds the player from now on
    }
    Fire(GE_SWITCH_STATE_END, m_isLeave ? 1 : 0);
}

// The pending call of `AutoExitState` isn't cancelled: the event at the end of the jump must come even when death
// interrupts it.
void VRN_SwitchState::OnExit(const StateRequest&) {
    m_actor = nullptr;
    m_isEndure = false;
}

bool VRN_SwitchState::CanChangeState(const StateRequest& next) { return next->state == AS_DEATH || !m_isEndure; }

// ---- appearing and transformation

void VRN_EnterState::Appear(CActorObject& actor, float seconds) {
    m_actor = &actor;
    actor.RecoverHealth(seconds);
    m_isNonControl = true;
    Call<&VRN_EnterState::EndEnterState>(seconds);
    actor.CancelCollider();
}

void VRN_EnterState::OnEnter(CActorObject* actor) {
    const std::string& clip = actor->m_strEnterAction;
    const float length = actor->GetActionLength(clip);
    actor->SetActionSpeed(clip, clip == StateParameter::ANI_NAME_STAND || length == 0 ? 0.5f : length);
    actor->PlayAction(clip, false);
    Appear(*actor, 1);
}

void VRN_FitState::OnEnter(CActorObject* actor) {
    const float length = actor->GetActionLength("fit");
    actor->PlayAction("fit", false);
    Appear(*actor, length == 0 ? 0.5f : length);
}

void VRN_EnterState::EndEnterState() {
    CancelCalls<&VRN_EnterState::EndEnterState>();
    m_isNonControl = false;
    if (!m_actor) return;
    m_actor->RequestChangeState(NewState(AS_STAND));
    Fire(GE_ACTOR_CAN_BEHIT, m_actor->m_nEntity);
}

void VRN_EnterState::EndEnterStateFromCamera(CActorObject* actor) {
    if (!m_actor) m_actor = actor;
    EndEnterState();
}

void VRN_EnterState::OnExit(const StateRequest&) {
    CancelCalls<&VRN_EnterState::EndEnterState>();
    if (m_state == AS_ENTER) m_actor->SetActionSpeed(m_actor->m_strEnterAction, 1);  // other states play it, too
    m_actor->RecoverCollider();
}

bool VRN_EnterState::CanChangeState(const StateRequest& next) {
    return next->state == AS_DEATH || next->state == AS_STONE || !m_isNonControl;
}
