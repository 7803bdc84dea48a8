#pragma once
#include "actor/states/actor_state.h"

class StandState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STAND;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;

private:
    double lastTime = 0;  // when the wait for the idle clip began
};

// The actor runs. `VRN_RunToAttackState` is derived from this state.
class RunState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void OnTick() override;  // runs even while another state is current
    void PlayAnimation();

private:
    double lastUpdate = 0;
};
