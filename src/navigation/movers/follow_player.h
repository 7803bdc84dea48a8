#pragma once
#include "actor/actor_ref.h"
#include "engine/objects/object.h"

namespace engine {
class ClipPlayer;
}

// A companion, such as a magic key, that runs after its master and waits behind it.
class FollowPlayer : public engine::Component {
public:
    ActorRef Master;
    std::string idle = "stand", leisure = "idle", run = "run";  // animation clips
    float MaxSquareDistance = 8;     // squared distance: farther away, it starts to follow
    float MinSquareDistance = 7.5f;  // squared distance: nearer, it stops
    float ViewSquareDistance = 100;  // squared distance: farther away, it jumps to its master
    float DelayTimeRange = 0.5f;
    float UpdatePeriod = 0.1f;
    float fTerrainHight = 0;   // height above the ground
    bool bCanFollowed = true;  // false: it starts without delay and without the run clip
    float speed = 6;

    void OnActivate() override { started = false; }
    void OnDeactivate() override;
    void OnTick() override;
    void DelayFollow();

    static void Describe(engine::Class<FollowPlayer>& c);

private:
    void Start();
    void Leave();
    void PlayLeisure();
    void Follow();
    void CheckDistance();
    void Play(const std::string& clip);
    void StandAt(engine::Vec3 place);  // on the ground there

    engine::Ref<engine::ClipPlayer> mAnimator;
    bool started = false;       // it has started to follow its present master
    std::int64_t masterID = 0;  // the master's server id
    bool isFollowed = false;
    bool bleisurePlaying = false;
    float ActionSwitchTime = 0;  // seconds between two leisure clips
    float interval = 0;
    double lastUpdateTime = 0;
};
