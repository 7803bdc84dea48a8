#pragma once
#include "actor/states/actor_state.h"
#include "lua/lua_handle.h"

class VRN_GravityMotionBase;
struct VRN_BehitParam;

// How long a hit takes away control over the actor, in seconds.
struct VRN_BehitInfo {
    float NonControlTime = 0;
};

// The actor reacts to a hit. A knock-back goes on when another state follows, unless the actor dies.
class BehitState : public IActorState {
public:
    static constexpr ACTOR_STATE Id = AS_BEHIT;
    void OnEnter(CActorObject* actor) override;
    void FrameUpdate() override;
    void OnExit(const StateRequest& next) override;
    bool CanChangeState(const StateRequest& next) override;
    void Release() override;

    // Returns how long the hit takes control away. As the hit demands, it also breaks the actor's cast, throws the
    // actor into the air, or turns it to the attacker.
    VRN_BehitInfo GetBeHitInfo(int resID, int skillID);
    void PlayBehitSound(CActorObject* behit, CActorObject* attacker, const LuaTable& skill);
    float OnBehitMove(float distance, float duration, engine::Vec3 destination, engine::Vec3 direction, int speed);
    void EndSlide() { slide_ = {}; }
    void ExitBehitState();
    void RecoverShader();
    CActorObject* AttackerActor() const { return m_attack.Get(); }
    bool IsHitDown() const { return m_isHitDownState; }
    void SetHitDown() { m_isHitDownState = true; }

private:
    void DoBehitEx();
    void FaceAttacker();

    int m_curSkillID = 0;
    ActorRef m_attack;
    std::shared_ptr<VRN_BehitParam> m_behitParame;
    engine::Ref<VRN_GravityMotionBase> m_gravityMotionBase;
    bool m_isHitDownState = false;
    struct Slide {
        bool running = false;
        engine::Vec3 from{0}, at{0}, direction{0};
        double begin = 0;
        float speed = 10, distance = 0;
    };
    Slide slide_;
};
