#include "world/states/actor_state.h"

void IActorState::Release() {
    CancelCalls();
    StopRoutines();
    Reset();
    m_isNonControlProtect = false;
    m_isDeathEnd = true;
    CurParam = nullptr;
}
