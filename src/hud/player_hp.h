#pragma once
#include "actor/actor_ref.h"
#include "engine/object.h"

// The head bar of one actor, as the actor sees it: each call is an event that the bars listen to, with this
// object.
class VRN_PlayerHP : public engine::Shared {
public:
    explicit VRN_PlayerHP(CActorObject* actor) : actor_(actor) {}
    CActorObject* Actor() const { return actor_.Get(); }

    void OnCreateHPBar(int bossNormalHP);  // 1: a boss gets the ordinary bar over its head, too
    void OnHPChange();
    void OnResetHP();
    void OnNodeChange(engine::SceneObject* go, const std::string& node);  // where the bar hangs
    void OnRemoveHPBar(bool force);  // not while a bar that a hit brought is still to be seen, unless forced
    void OnPKModeStatus();
    void OnPetLevelChange();
    void OnHeroTitleChange(int titleId);
    void OnChangeFaction(int camp);
    void OnChangeBelong(int nBelongType, std::int64_t nBelongID);
    void OnDead();
    void Update(float elapsed);  // each frame of the actor

private:
    ActorRef actor_;
    float hideTime_ = 0;  // seconds until a bar shown by a hit goes
};
