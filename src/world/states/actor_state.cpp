#include "world/states/actor_state.h"

#include "actor/actor_object.h"

void IActorState::Enter(ACTOR_STATE id, CActorObject& actor, const StateRequest& request) {
    m_state = id;
    m_actor = &actor;
    CurParam = request;
    OnEnter(&actor);
}

void IActorState::Release() {
    CancelCalls();
    StopRoutines();
    Reset();
    m_isNonControlProtect = false;
    m_isDeathEnd = true;
    CurParam = nullptr;
}
