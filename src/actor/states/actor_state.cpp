#include "actor/states/actor_state.h"

#include "actor/actor_object.h"
#include "engine/show/clip_player.h"

void IActorState::Enter(ACTOR_STATE id, CActorObject& actor, const StateRequest& request) {
    m_state = id;
    m_actor = &actor;
    CurParam = request;
    OnEnter(&actor);
}

void IActorState::Resume(const std::string& clip) {
    const auto* clips = Get<engine::ClipPlayer>();
    if (clips && !clips->IsPlaying()) m_actor->PlayAction(clip);
}

void IActorState::Release() {
    CancelCalls();
    StopRoutines();
    Reset();
    m_isNonControlProtect = false;
    m_isDeathEnd = true;
    CurParam = nullptr;
}
