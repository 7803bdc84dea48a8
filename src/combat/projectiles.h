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
    ActorRef aim;  // the actor that it follows
    ActorRef caster;
    ActorRef target;  // the target that the server has reported with the cast
    int skillID = 0;
    bool bThroughFlag = false;  // flies on through the actors that it hits
    std::optional<engine::Vec3> targetpos;
    float projectile = 0;  // greatest angle in degrees by which its nose is raised; 0: no arc
    engine::Ref<VRN_SkillBase> m_skillBase;
    std::shared_ptr<std::vector<ActorRef>> struck;  // actors that the projectiles of the cast have already hit
    int TanTanLeCount = 0;                          // greatest number of hits of a projectile that bounces
    float TanTanLeDis = 0;                          // greatest distance from one of these hits to the next
    bool bTraceTarget = false;
    bool bAttachToSkill = false;
    bool bAttackMoreThanOnce = false;
    bool bEndTheSkillWhenDisappear = false;
    float maxDistance = 0;
};

// A projectile. It flies from its first frame on, and ends after its time, its greatest distance or, unless it
// flies through actors, its first hit.
class VRN_Bullet : public engine::Component {
public:
    std::shared_ptr<engine::Template> m_efxTemplate;  // its flight effect; null: the effect of the skill

    virtual void Init(const VRN_BulletParam& param);
    void AutoEnd();
    void OnBegin() override;
    void OnTick() override;
    void OnLateTick() override;
    void OnTouchEnter(engine::Collider* other) override;
    static void Describe(engine::Class<VRN_Bullet>& c);

protected:
    static CActorObject* ActorOf(const engine::Collider& other);  // looks on its root, then on its own object
    virtual void Touch(engine::Collider& other);
    void Fly();
    bool Ended() const { return bAutoEnd; }
    CActorObject* Aim() const;  // null when the actor is gone or inactive

    VRN_BulletParam m_param;
    ActorRef m_aim;
    std::optional<engine::Vec3> goal_;  // where it turns to; null once it flies straight on
    float distanceToTarget = 0;         // from its start to the goal
    engine::Ref<engine::SceneObject> objEfx;

private:
    void StartRunning() { IsRunning = true; }
    void NoseUp(float distance);
    bool IsFor(CActorObject& target) const;
    bool CanStrike(CActorObject& target) const;  // it is alive, an allowed target, and not struck yet

    static constexpr float MIN_DISTANCE = 5;
    bool bAutoEnd = false;
    bool IsRunning = false;       // true: it ignores the ground
    bool followsGround_ = false;  // keeps its height above the ground
    engine::Vec3 m_StartPos{0};
    engine::Vec3 searchedTo_{0};  // its place when it last looked for actors that it has jumped over
    float m_MaxDistance = MIN_DISTANCE;
};

// A projectile that bounces from enemy to enemy.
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

// Fires projectiles when the caster's clip reaches `fireTime`.
class VRN_FireflyCell : public SkillCell<VRN_FireFlyAttackDesc> {
public:
    engine::SceneObject* ShowSkillScope() override;

private:
    void StartStep() override;
    void Fire();
    VRN_BulletParam Param() const;
};
