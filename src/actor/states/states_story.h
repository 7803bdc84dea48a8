#pragma once
#include "actor/states/actor_state.h"

// Aims a skill. Movement input only turns the actor. Only a cast ends this state, or a hit, which players refuse.
class VRN_AimingState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_AIMING;
    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
};

// The states in which cutscenes put an actor: standing, a clip, and a clip that repeats.
class StoryStandState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STORY_STAND;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
};

class StoryPlayAnimState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STORY_PLAY_ANIM;
    void OnEnter(CActorObject* actor) override;
};

class StoryPlayAnimLoopState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STORY_PLAY_ANIM_LOOP;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
};
