#pragma once
#include "world/states/actor_state.h"

class StandState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STAND;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;

private:
    double lastTime = 0;  // when idling was last considered
};

// Also the base of running to an attack.
class RunState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void OnTick() override;  // whatever the current state is
    void Release() override;
    void PlayAnimation();

private:
    bool bEnterRun = false;  // entered, and not left for another state than running
    double lastUpdate = 0;
};
