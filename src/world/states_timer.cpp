/*
 * Release gives up the state's share in Param before the base class releases the rest, so the
 * parameter can be freed even while the state object itself lives on.
 */
#include "world/states_timer.h"

#include "actor/actor_object.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_TimerState::OnEnter(CActorObject* actor) { NOT_BUILT(); }

void VRN_TimerState::FrameUpdate() { NOT_BUILT(); }

void VRN_TimerState::OnExit(const StateRequest& next) { NOT_BUILT(); }

bool VRN_TimerState::CanChangeState(const StateRequest& next) {
    NOT_BUILT();
    return true;
}

void VRN_TimerState::Release() {
    Param = nullptr;
    IActorState::Release();
}

void VRN_TimerState::ResetTimer() { NOT_BUILT(); }

void VRN_TimerState::ExitingTimer() { NOT_BUILT(); }
