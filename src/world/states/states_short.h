#pragma once
#include "world/states/actor_state.h"

class VRN_CCollectionObject;

// Runs to something that can be gathered, then begins to gather it.
class VRN_RunToCollectState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN_TO_COLLECT;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    void OnTick() override;  // its mover makes it run: other states are the current ones by then
    void Release() override;

private:
    void PlayAnimation();

    engine::Ref<VRN_CCollectionObject> m_collectionObj;
    int m_minDistance = 3;
};

// Gathers for `collectTime` seconds.
class VRN_CollectState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_COLLECT;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    void AutoExitState();
};

// The jump out of a map, or into it. Its end is always told: the change of the map waits for it.
class VRN_SwitchState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_SWITCH_SCENE;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void AutoExitState();

private:
    bool m_isLeave = false;
    bool m_isEndure = false;  // its own: control over the actor doesn't break the jump
};

// Appears: for a moment nothing touches the actor.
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

// The pose of a transformation: as appearing, for the length of its clip.
class VRN_FitState : public VRN_EnterState {
public:
    static constexpr ACTOR_STATE Id = AS_FIT;
    void OnEnter(CActorObject* actor) override;
};
