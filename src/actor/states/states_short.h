#pragma once
#include "actor/states/actor_state.h"
#include "assets/pools/effect_pools.h"

class VRN_CCollectionObject;

// Runs to an object and starts gathering it.
class VRN_RunToCollectState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN_TO_COLLECT;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    // Not `FrameUpdate`, which is called only for the current state: the mover soon requests `AS_RUN`.
    void OnTick() override;
    void Release() override;

private:
    void PlayAnimation();

    engine::Ref<VRN_CCollectionObject> m_collectionObj;
    int m_minDistance = 3;
};

// Gathers an object for `collectTime` seconds.
class VRN_CollectState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_COLLECT;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    void Release() override;
    void AutoExitState();

private:
    void EndMarks();

    engine::Ref<VRN_EffectAttachPool> circle_;
};

// The player jumps out of a map, or into it. The end fires GE_SWITCH_STATE_END, for which the change of maps
// waits. If the player's model is replaced during the jump, `MapMgr` fires the event instead.
class VRN_SwitchState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_SWITCH_SCENE;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void AutoExitState();

private:
    bool m_isLeave = false;
    bool m_isEndure = false;  // hides the base's member, so that control effects don't end the jump
};

// The actor appears. For a moment it can't be hit.
class VRN_EnterState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_ENTER;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void EndEnterState();
    void EndEnterStateFromCamera(CActorObject* actor);

protected:
    void Appear(CActorObject& actor, float seconds);
};

// The actor poses after a transformation. It can't be hit until the clip ends.
class VRN_FitState : public VRN_EnterState {
public:
    static constexpr ACTOR_STATE Id = AS_FIT;
    void OnEnter(CActorObject* actor) override;
};
