#pragma once
#include "actor/states/states_basic.h"
#include "lua/lua_handle.h"

class VRN_SkillBase;

// Casts a skill, which a pooled skill object plays.
class AttackState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_ATTACK;
    int m_curSkillID = 0;
    engine::Ref<VRN_SkillBase> m_curSkillBase;
    engine::Ref<VRN_SkillBase> m_preview;  // shows a skill's range, even while another skill is cast

    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    bool CanMove() override;
    bool CanChangeState(const StateRequest& next) override;
    void Release() override;
    void OnRemove() override { Release(); }  // the pooled objects of the cast outlive the scene

    void StartEndure();
    void EndEndure();
    void EndPreview();                        // also called when a cast begins or another preview starts
    void BreakSkill(const StateRequest& by);  // ends the cast; the actor stays in this state
    bool CanChangeAttack() const { return !m_isEndure; }
    bool IsUseComposeSkill() const;  // true when the last cast ended less than 0.1 seconds ago

private:
    void EndCast(const StateRequest& by);

    LuaTable m_curSkillDesc;
    double m_lastestEndTime = -1;
};

// Runs to the target until it is in range, then casts the skill.
class VRN_RunToAttackState : public RunState {
public:
    static constexpr ACTOR_STATE Id = AS_RUN_TO_ATTACK;
    int m_curSkillID = 0;

    void OnEnter(CActorObject* actor) override;
    void OnExit(const StateRequest& next) override;
    void OnTick() override;  // not `FrameUpdate`: the mover changes the state to `AS_RUN` on the way
    void Release() override;
    void StartEndure();  // prevents the joystick from interrupting the run
    void EndEndure();

private:
    void ChooseAttackAim();
    bool IsInRange(const CActorObject& target) const;
    bool IsShielded(const CActorObject& target) const;  // the actor can't get nearer without losing the cast
    bool IsAtEndOfPath() const;
    bool Approach(const CActorObject& target);

    float m_Attackdistance = 0;
    engine::Vec3 m_aim{0};      // where the target was when the path was found
    double m_nextApproach = 0;  // before this time the path isn't renewed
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
