#pragma once
#include "combat/skill_base.h"
#include "lua/lua_handle.h"
#include "world/states/states_basic.h"

// Casts a skill: a pooled skill object plays it.
class AttackState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_ATTACK;
    int m_curSkillID = 0;
    CastRef m_curSkillBase;
    CastRef m_preview;  // of a skill's range, whatever is being cast meanwhile

    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanMove() override;
    bool CanChangeState(const StateRequest& next) override;
    void Release() override;
    void OnRemove() override { Release(); }  // the cast's objects outlive a scene

    void StartEndure();
    void EndEndure();
    void EndPreview();                        // when a cast begins or ends, or another preview follows
    void BreakSkill(const StateRequest& by);  // the actor stays in the state, without a skill
    bool CanChangeAttack() const { return !m_isEndure; }
    bool IsUseComposeSkill() const;  // has the last cast only just ended?

private:
    void EndCast(const StateRequest& by);

    LuaTable m_curSkillDesc;
    double m_lastestEndTime = -1;
};

// Runs until the target is near enough, then casts.
class VRN_RunToAttackState : public RunState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN_TO_ATTACK;
    int m_curSkillID = 0;

    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    void OnTick() override;  // its mover makes it run: other states are the current ones by then
    void Release() override;
    void StartEndure();  // for a moment the joystick can't interrupt
    void EndEndure();

private:
    void ChooseAttackAim();
    void Approach(const CActorObject& target);

    engine::Vec3 m_vNavPos{0};
    float m_Attackdistance = 0;
};

class VRN_StandAttackState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_STAND_ATTACK;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
};

class VRN_RunAttackState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN_ATTACK;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
};
