#pragma once
#include "actor/state_parameter.h"

// One state of an actor: a component on the actor's model, which the actor's state machine enters, updates and
// leaves. `Release` ends everything that the state has started (calls, effects, borrowed objects).
//
//     class StandState : public IActorState {
//     public:
//         static constexpr ACTOR_STATE Id = AS_STAND;
//         void OnEnter(CActorObject* actor) override;
//     };
class IActorState : public engine::Component {
public:
    // `Enter` sets `m_state`, `m_actor` and `CurParam` before it calls the state's own `OnEnter`.
    ACTOR_STATE m_state = AS_NONE;
    engine::Ref<CActorObject> m_actor;
    bool m_isNonControl = false;         // the actor has lost control of itself, for example by a stun
    bool m_isNonControlProtect = false;  // a further hit doesn't interrupt the reaction
    bool m_isEndure = false;             // the actor can't turn, run or cast yet, such as early in a cast
    bool m_isDeathEnd = true;
    StateRequest CurParam;  // the request that led to this state

    void Enter(ACTOR_STATE id, CActorObject& actor, const StateRequest& request);
    virtual void OnEnter(CActorObject*) {}
    virtual void FrameUpdate() {}  // called in each frame while this is the current state, but not after death
    virtual void OnExit(const StateRequest& /*next*/) {}
    virtual bool CanMove() { return false; }
    virtual void OnMove() {}
    virtual bool CanShowSelf() { return true; }
    virtual bool CanChangeState(const StateRequest& /*next*/) { return true; }
    virtual void OnBeHit(const StateRequest& /*hit*/) {}  // called for a hit that `CanChangeState` has refused
    // Called when the actor leaves the scene, and when `GetUp` revives it. Ends everything without firing events
    // or requesting states. An override calls this function at its end.
    virtual void Release();

    void Reset() { m_isNonControl = m_isEndure = false; }
    bool IsNonControl() const { return m_isNonControl; }
    bool IsEndure() const { return m_isEndure; }
    bool IsDeathEnd() const { return m_isDeathEnd; }

    static void Describe(engine::Class<IActorState>& c);

protected:
    // Plays the state's own clip again once another one has ended, such as that of a hit or a cast.
    void Resume(const std::string& clip);
};
