#pragma once
#include <limits>

#include "actor/actor_ref.h"
#include "engine/objects/object.h"
#include "navigation/agents/agent_tree.h"

// Controls an actor by a decision tree: it attacks its target or a near enemy, otherwise goes somewhere, otherwise
// stands. The tree ends when the actor dies. A new one starts when the agent is activated again.
class ActorAgent : public engine::Component {
public:
    void OnActivate() override;
    void OnTick() override;

protected:
    using Status = agent_tree::Status;
    virtual Status Move() = 0;  // called when it has nobody to attack, or can't attack now
    virtual bool Fights() const { return true; }

    CActorObject* Self() const { return m_actor.Get(); }
    Status WalkTo(engine::Vec3 position);
    bool IsWalkingTo(engine::Vec3 position) const;
    Status AutoMove();
    // Walks behind the master, `degrees` to the side, when the master is far away.
    Status Follow(const CActorObject& master, float degrees = 30);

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
    std::shared_ptr<agent_tree::Node> m_tree;  // null when it has ended
    ActorRef m_AttackObj;
    int m_skillID = 0;
    engine::Vec3 m_movePos{-std::numeric_limits<float>::infinity()};  // the last goal that the mover accepted
    engine::Vec3 m_AutoNavPos{0};
    engine::Vec3 LastPosition{0};
    int LastSkillID = -1;
    float StartAttackTimer = 0;   // seconds without progress on the way to a target
    float StartRunningTimer = 0;  // seconds without progress on any other walk
    int normalAttackCounter = 0;
};
