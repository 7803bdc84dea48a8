#pragma once
#include <limits>

#include "actor/actor_ref.h"
#include "engine/objects/object.h"
#include "navigation/agents/agent_tree.h"

// Decides for an actor by a tree: attack who is near, else go somewhere, else stand. A tree ends with the actor's
// death and begins anew when the agent is enabled again.
class ActorAgent : public engine::Component {
public:
    void OnActivate() override;
    void OnTick() override;

protected:
    using Status = agent_tree::Status;
    virtual Status Move() = 0;  // when there is nobody to attack

    CActorObject* Self() const { return m_actor.Get(); }
    Status WalkTo(engine::Vec3 position);
    bool IsWalkingTo(engine::Vec3 position) const;
    Status AutoMove();
    Status Follow(const CActorObject& master);

private:
    agent_tree::Node BuildTree();
    Status CanAttack();
    int ChooseSkill();
    Status CheckTarget();
    Status RunToTarget();
    Status CastSkill();
    bool IsCastSkillOver();
    Status Stand();
    bool StandsStill(float& seconds, float limit);

    engine::Ref<CActorObject> m_actor;
    std::shared_ptr<agent_tree::Node> m_tree;  // none: it has ended
    ActorRef m_AttackObj;
    int m_skillID = 0;
    engine::Vec3 m_movePos{-std::numeric_limits<float>::infinity()};  // the last one that the mover accepted
    engine::Vec3 m_AutoNavPos{0};
    engine::Vec3 LastPosition{0};
    int LastSkillID = -1;
    float StartAttackTimer = 0;   // seconds without a step on the way to a target
    float StartRunningTimer = 0;  // … and on another way
    int normalAttackCounter = 0;
};
