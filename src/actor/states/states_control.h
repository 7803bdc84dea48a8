#pragma once
#include "actor/states/actor_state.h"
#include "assets/pools/effect_pools.h"

namespace engine {
class ClipPlayer;
}
class BehitState;
struct VRN_TimerStateParam;

// A state that lasts as long as its parameter says.
class VRN_TimerState : public IActorState {
public:
    std::shared_ptr<VRN_TimerStateParam> Param;  // set before the state is requested

    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void Release() override;
    virtual void ResetTimer();
    virtual void PreExiting();
    virtual void OnRun() {}  // called once a second
    // Called in each frame, with "run" while the actor moves and "stand" while it rests.
    virtual void ShowGait(const char* /*clip*/) {}
    void OnBeHit(const StateRequest& hit) override;
    void ExitingTimer();

protected:
    float deltime = 0;
};

// The actor is rooted, stunned, frozen, asleep, floating or knocked down, or can't attack or use skills.
class LimitState : public VRN_TimerState {
public:
    static constexpr ACTOR_STATE Id = AS_LIMIT;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void OnBeHit(const StateRequest&) override {}
    void PreExiting() override;
    bool Holds() const;  // its limit is still in force, and allows nothing at all

private:
    bool EndsWith(const StateRequest& next) const;

    const char* clip_ = "";
    int sleepBuff_ = 0;  // row of the buff that ends when the actor wakes up
};

// Polymorph: the actor appears as another model. It can still walk.
class VRN_SheepState : public VRN_TimerState {
public:
    static constexpr ACTOR_STATE Id = AS_SHEEP;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanMove() override { return true; }
    void ShowGait(const char* clip) override;
    bool CanShowSelf() override { return false; }
    void OnBeHit(const StateRequest& hit) override;
    void Release() override;
    void ShowEffect();

private:
    void ReturnSheep();

    engine::Ref<engine::SceneObject> m_SheepObj;
    int resID = 0;
};

// Runs to random places in fear.
class VRN_FearState : public VRN_TimerState {
public:
    static constexpr ACTOR_STATE Id = AS_FEAR;
    void OnEnter(CActorObject* actor) override;
    void ShowGait(const char* clip) override;
    void OnRun() override;

private:
    float m_minDistance = 0, m_maxDistance = 0;
};

// Lets the actor stand when a control effect or the landing on a map ends, unless a stun or limit still holds it.
void EndControlState(CActorObject& actor);

// The actor is stunned. `BehitState` plays hits meanwhile, but this stays the current state.
class DizzyState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_DIZZY;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override { return next->state == AS_DEATH || !m_isNonControl; }
    void OnBeHit(const StateRequest& hit) override;
    void Release() override;
    void AutoExitState();
    void ExitBehitState();

    double until = 0;  // game time at which the longest stun ends, even if another state holds the actor meanwhile

private:
    void ShowEffect(float seconds);
    void EndBorrowedHit();

    engine::Ref<BehitState> m_beHitState;
    engine::Ref<VRN_EffectAttachPool> effect_;
};

// The actor is turned to stone. No request ends this state.
class StoneState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STONE;
    void OnEnter(CActorObject* actor) override;
    bool CanChangeState(const StateRequest&) override { return false; }
};
