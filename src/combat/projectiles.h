#pragma once

#include "combat/skill_cell.h"
#include "core/event_mgr.h"

namespace engine {
class Template;
}

// How a projectile flies and whom it strikes.
struct VRN_BulletParam {
    float flySpeed = 0;  // tens of units per second
    float flyTime = 0;
    ActorRef aim;  // whom it follows
    ActorRef caster;
    int skillID = 0;
    bool bThroughFlag = false;  // flies on through what it strikes
    std::optional<engine::Vec3> targetpos;
    float projectile = 0;  // degrees that its nose rises by; 0: no arc
    CastRef m_skillBase;
    int TanTanLeCount = 0;  // strikes of one that bounces, and how far it leaps
    float TanTanLeDis = 0;
    bool bTraceTarget = false;
    bool bAttachToSkill = false;
    bool bAttackMoreThanOnce = false;
    bool bEndTheSkillWhenDisappear = false;
    float maxDistance = 0;
};

// A projectile. It flies from its first frame on, and ends with its time, its way or its first strike.
class VRN_Bullet : public engine::Component {
public:
    std::shared_ptr<engine::Template> m_efxTemplate;  // its flight effect; none: the one of the skill

    virtual void Init(const VRN_BulletParam& param);
    void AutoEnd();
    void OnBegin() override;
    void OnTick() override;
    void OnTouchEnter(engine::Collider* other) override;
    static void Describe(engine::Class<VRN_Bullet>& c);

protected:
    static CActorObject* ActorOf(const engine::Collider& other);  // on the root or on the object itself
    virtual void Touch(engine::Collider& other);
    void Fly();
    bool Ended() const { return bAutoEnd; }
    CActorObject* Aim() const;  // none once he has left: his model serves others

    VRN_BulletParam m_param;
    ActorRef m_aim;
    float distanceToTarget = 0;
    engine::Ref<engine::SceneObject> objEfx;

private:
    void StartRunning() { IsRunning = true; }
    void NoseUp(float distance);
    void BreakProps();

    static constexpr float MIN_DISTANCE = 5;
    bool bAutoEnd = false;
    bool IsRunning = false;  // it may hit the ground now
    engine::Vec3 m_StartPos{0};
    float m_MaxDistance = MIN_DISTANCE;
};

// One that leaps from enemy to enemy.
class VRN_TanTanLe : public VRN_Bullet {
public:
    void Init(const VRN_BulletParam& param) override;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnTick() override;
    void NextAim();
    static void Describe(engine::Class<VRN_TanTanLe>& c);

private:
    void Touch(engine::Collider& other) override;
    void OnKill(EventArg event);
    void LoseAim();
    Listeners events_;
    int hitCount = 0;
};

// Fires them at a moment of the caster's clip.
class VRN_FireflyCell : public SkillCell<VRN_FireFlyAttackDesc> {
public:
    void ShowSkillScope() override;

private:
    void StartStep() override;
    void Fire();
    VRN_BulletParam Param() const;
};
