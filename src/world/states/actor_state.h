#pragma once
#include "actor/state_parameter.h"

// One state of an actor: a component beside it that the actor's machine enters, ticks and leaves. The components
// stay on the pooled model, so whatever a state starts (calls, effects, borrowed objects) ends in `Release`.
//
//     class StandState : public IActorState {
//     public:
//         static constexpr ACTOR_STATE Id = AS_STAND;
//         void OnEnter(CActorObject* actor) override;
//     };
class IActorState : public engine::Component {
public:
    // Set by `Enter`, before the state's own `OnEnter`.
    ACTOR_STATE m_state = AS_NONE;
    engine::Ref<CActorObject> m_actor;
    bool m_isNonControl = false;         // the player has no control meanwhile
    bool m_isNonControlProtect = false;  // a further hit doesn't interrupt
    bool m_isEndure = false;             // hits don't interrupt
    bool m_isDeathEnd = true;
    StateRequest CurParam;  // how the state was entered

    void Enter(ACTOR_STATE id, CActorObject& actor, const StateRequest& request);
    virtual void OnEnter(CActorObject*) {}
    virtual void FrameUpdate() {}  // each frame while it is the current state
    virtual void OnExit(const StateRequest& /*next*/) {}
    virtual bool CanMove() { return false; }
    virtual void OnMove() {}
    virtual bool CanShowSelf() { return true; }
    virtual bool CanChangeState(const StateRequest& /*next*/) { return true; }  // asked once for each request
    // The actor leaves the scene, or begins a new life: lets go of everything without events or requests. An
    // override ends with this one.
    virtual void Release();

    void Reset() { m_isNonControl = m_isEndure = false; }
    bool IsNonControl() const { return m_isNonControl; }
    bool IsEndure() const { return m_isEndure; }
    bool IsDeathEnd() const { return m_isDeathEnd; }

    static void Describe(engine::Class<IActorState>& c);
};
