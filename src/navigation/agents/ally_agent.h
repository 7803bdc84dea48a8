#pragma once
#include "navigation/agents/actor_agent.h"

// Lets an actor that a skill has summoned follow its master. It doesn't fight: the server doesn't know it, so its
// blows would do nothing.
class AllyAgent : public ActorAgent {
public:
    void SetMaster(const CActorObject& master);

private:
    Status Move() override;
    bool Fights() const override { return false; }

    std::int64_t master_ = 0;  // server id: the master gets a new actor with each new shape
    int place_ = 0;            // the places are 45 degrees apart around the master
};
