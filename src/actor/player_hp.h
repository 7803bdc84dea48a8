#pragma once
#include "core/actor_type.h"
#include "engine/objects/object.h"

enum GameEvent : int;
class CActorObject;
class EventParameter;

// Controls the head bar of one actor. Its calls fire events that the bars listen to, with this object as
// `objParameter`.
class VRN_PlayerHP : public engine::Shared, public std::enable_shared_from_this<VRN_PlayerHP> {
public:
    explicit VRN_PlayerHP(CActorObject* actor);
    CActorObject* Actor() const { return actor_.Get(); }
    void SetActor(CActorObject* actor) { actor_ = actor; }
    ::ActorType ActorType() const;
    std::int64_t MaxHp() const;
    std::int64_t CurHp() const;
    float HPProgress() const;  // 0 to 1

    void Update(float elapsed);      // called in each frame while the actor is alive
    void ShowHPBar(float duration);  // for `duration` seconds, and as long as the actor is the player's target
    void OnCreateHPBar(int bossNormalHP);  // 1: gives a boss an ordinary bar over its head, not the large one
    void Refresh();                        // shows the actor's present name, level and health
    void OnRemoveHPBar(bool force);        // unless forced, keeps a bar that a hit has just brought up
    void OnDead() { OnRemoveHPBar(true); }
    void OnHPChange();
    void OnResetHP() { OnHPChange(); }
    void OnHPLevelChange() { OnCreateHPBar(0); }
    void OnLordChange() { OnCreateHPBar(0); }
    void OnPetLevelChange();
    void OnNodeChange(engine::SceneObject* go, const std::string& node);  // moves the bar to another node
    void OnPKModeStatus();
    void OnHeroTitleChange(int titleId);
    void OnChangeFaction(int camp);
    void OnChangeBelong(int nBelongType, std::int64_t nBelongID);

    static void Describe(engine::Class<VRN_PlayerHP>& c);

private:
    // Bars of monsters appear for a while when they are hit or selected. All other actors always have one.
    bool ComesAndGoes() const { return ActorType() == AT_MONSTER || ActorType() == AT_BOSS; }
    template <class F>
    void Tell(GameEvent event, F&& fill);

    engine::Ref<CActorObject> actor_;
    float mHPBarHideCount = 0;  // seconds left for a bar that a hit has brought up
};

int WornHeroTitle(const CActorObject& actor);
