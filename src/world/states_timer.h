#pragma once
#include "combat/combat_records.h"
#include "world/actor_state.h"

// A state that its parameter ends after a time: limits, polymorph, fear.
class VRN_TimerState : public IActorState {
public:
    std::shared_ptr<VRN_TimerStateParam> Param;  // given by the actor before it asks for the state

    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void Release() override;

    virtual void ResetTimer();  // the time begins anew
    virtual void PreExiting() {}
    virtual void OnRun() {}  // every `RunFreq` seconds
    virtual void OnBeHit() {}
    void ExitingTimer();

protected:
    float RunFreq = 1;

private:
    float deltime = 0;
};
