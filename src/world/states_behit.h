#pragma once
#include "lua/lua_handle.h"
#include "world/actor_state.h"

struct VRN_BehitParam;

// How long a hit takes the control from its actor.
struct VRN_BehitInfo {
    float NonControlTime = 0;  // seconds
};

// Struck: plays a clip, and may slide away from the attacker. Its frames run in every state, so that a slide that
// began goes on.
class BehitState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_BEHIT;

    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void Release() override;

    VRN_BehitInfo GetBeHitInfo(int resID, int skillID);
    void PlayBehitSound(CActorObject* behit, CActorObject* attacker, const LuaTable& skillDesc);
    float OnBehitMove(float distance, float duration, engine::Vec3 aim, engine::Vec3 direction, int speed);
    void ExitBehitState();
    void NonControlEnd();
    void RecoverShader();
    CActorObject* AttackerActor() const { return m_attack.Get(); }
    void SetNonControl(bool value) { m_isNonControl = value; }
    void SetNonControlProtect(bool value) { m_isNonControlProtect = value; }

    bool m_isHitDownState = false;  // knocked down

private:
    int m_curSkillID = 0;
    ActorRef m_attack;
    bool m_bHitBack = false;  // sliding
    engine::Vec3 m_backSrcPos{0}, m_backDir{0};
    double m_backBeginTime = 0;
    float m_backSpeed = 10;
    float m_backDistance = 0;
};
