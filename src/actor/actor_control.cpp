#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::OnEnterDizzy(const std::shared_ptr<VRN_DizzyParam>& param) { NOT_BUILT(); }

void CActorObject::OnEnterLimit(const std::shared_ptr<VRN_LimitParam>& param) { NOT_BUILT(); }

void CActorObject::OnEnterSheep(const std::shared_ptr<VRN_SheepParam>& param) { NOT_BUILT(); }

void CActorObject::OnEnterFear(const std::shared_ptr<VRN_FearParam>& param) { NOT_BUILT(); }

void CActorObject::SetTimerStateParam(const StateRequest& stateParam,
                                      const std::shared_ptr<VRN_TimerStateParam>& param) {
    NOT_BUILT();
}

void CActorObject::OnResetTimerState(ACTOR_STATE stateFlag) { NOT_BUILT(); }

void CActorObject::OnEnterDisarm(const std::shared_ptr<VRN_DisarmParam>& param) { NOT_BUILT(); }

void CActorObject::DisarmExitState() { NOT_BUILT(); }

void CActorObject::OnEnterCharm(float time) { NOT_BUILT(); }

void CActorObject::CharmExitState() { NOT_BUILT(); }

void CActorObject::OnStealthState(bool bStealth, bool bAlwayHide) { NOT_BUILT(); }
