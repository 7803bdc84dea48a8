#pragma once
#include "actor/states/actor_state.h"
#include "engine/objects/routine.h"

namespace engine {
class TweenPosition;
}

// The actor is dead. A monster's body sinks into the ground after a while. Only a revival ends this state.
class DeathState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_DEATH;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void OnDeactivate() override { EndSinking(); }
    void Release() override;

    std::string DieAction() const { return StateParameter::ANI_NAME_DIE; }
    void PlayDieSound();
    void DelayHideModle();
    void DeathEnd();
    void PlayerDeathEventDelay();
    void TimeScaleEnd();  // called by a boss's death clip: ends the slow motion and drops the treasure
    void TaskKillBoss();

    static void Describe(engine::Class<DeathState>& c);

private:
    void StopMoving();
    void DieAsMonster();
    void DieAsPlayer();
    float PlayDeath();  // returns the time until the actor lies
    bool IsNew() const { return !CurParam || !CurParam->isKnown; }
    void EndSinking();
    engine::Routine DropTreasure();

    engine::Ref<engine::TweenPosition> tp;
};
