#pragma once
#include "core/actor_type.h"
#include "engine/objects/object.h"

enum GameEvent : int;
class CActorObject;
class EventParameter;

// The head bar of one actor, as the actor sees it: each call is an event that the bars listen to, with this object
// as `objParameter`.
class VRN_PlayerHP : public engine::Shared, public std::enable_shared_from_this<VRN_PlayerHP> {
public:
    explicit VRN_PlayerHP(CActorObject* actor);
    CActorObject* Actor() const { return actor_.Get(); }
    void SetActor(CActorObject* actor) { actor_ = actor; }
    ::ActorType ActorType() const;
    std::int64_t MaxHp() const;
    std::int64_t CurHp() const;
    float HPProgress() const;  // 0 to 1

    void Update(float elapsed);            // each frame of the actor
    void ShowHPBar(float duration);        // for so many seconds, or as long as the actor is the player's target
    void OnCreateHPBar(int bossNormalHP);  // 1: a boss gets the ordinary bar over its head, too
    void OnRemoveHPBar(bool force);        // not while a bar that a hit brought is still to be seen, unless forced
    void OnDead() { OnRemoveHPBar(true); }
    void OnHPChange();
    void OnResetHP() { OnHPChange(); }
    void OnHPLevelChange() { OnCreateHPBar(0); }
    void OnLordChange() { OnCreateHPBar(0); }
    void OnPetLevelChange();
    void OnNodeChange(engine::SceneObject* go, const std::string& node);  // where the bar hangs
    void OnPKModeStatus();
    void OnHeroTitleChange(int titleId);
    void OnChangeFaction(int camp);
    void OnChangeBelong(int nBelongType, std::int64_t nBelongID);

    static void Describe(engine::Class<VRN_PlayerHP>& c);

private:
    template <class F>
    void Tell(GameEvent event, F&& fill);

    engine::Ref<CActorObject> actor_;
    float mHPBarHideCount = 0;  // seconds that a bar shown by a hit stays
};

int WornHeroTitle(const CActorObject& actor);
