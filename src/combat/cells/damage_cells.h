#pragma once
#include "combat/skill_cell.h"
#include "core/event_mgr.h"

// Cells that hit. They only show the hits: the damage comes from the server, or in the arena from `ArenaMgr`.

// Hits the cast's targets when the caster's clip reaches `hitTime`, and repeats that if its description says so.
class VRN_DamageCell : public SkillCell<VRN_OneDamageInfo> {
public:
    void OnDeactivate() override;
    engine::SceneObject* ShowSkillScope() override;
    void CalculateDamage();

protected:
    void OnPreload() override;
    virtual void Strike(const LuaTable& skill);

private:
    void StartStep() override;
    bool HitAll(const LuaTable& row);  // true when it has hit somebody
    bool HitSelected(const LuaTable& row);
    void ShowRemain();
    void ShakeCamera(bool hasHit);

    int m_repeateKeep = 0;  // repeats still to come
    double next_ = 0;       // when the next hit is due
};

// Hits each enemy that the caster runs into, once. Nothing fires its event, `GE_MOVE_COLLIDE_TARGET`, yet.
class VRN_CollideDamageCell : public SkillCell<VRN_CollideDamageDesc> {
    void StartStep() override;
    void OnCollide(EventArg event);
    void EndCarryOff();
    Listeners events_;
    std::vector<ActorRef> struck_;
};

// Hits the actors in a chain of rectangles, one rectangle after the other. Each is turned relative to the last.
// The hits may go on after the end of the cast.
class VRN_CurveDamageCell : public SkillCell<VRN_CurveDamageCellDesc> {
public:
    bool GoOnAlone() override { return isAlone_ = IsCallPending<&VRN_CurveDamageCell::CalculateDamage>(); }

private:
    void StartStep() override;
    void CalculateDamage();
    void Strike(const VRN_OneCurveDamageInfo& segment);

    std::size_t m_curIndex = 0;
    // Copied from the cast, because the cell may outlive it.
    ActorRef caster_;
    int skillID_ = 0;
    bool isAlone_ = false;
};

// Lightning that leaps from monster to monster.
class VRN_LightningChainCell : public VRN_DamageCell {
    void Strike(const LuaTable& skill) override;
    void OnPreload() override;
};

// Shows the links of a lightning chain one after the other, and hits the actor at the end of each.
class VRN_EffectLightningChain : public engine::Component {
public:
    void Init(VRN_SkillBase& skill, const VRN_OneDamageInfo& info, const std::vector<ActorRef>& chain);
    void DetachObject();  // returns the links to the pool
    void OnLateTick() override;
    void OnRemove() override { DetachObject(); }

private:
    struct LinePlayData {
        ActorRef frist, last;
        engine::Ref<engine::SceneObject> line;
        double startTime, endTime;
    };
    void Place(const LinePlayData& link);
    void Strike(CActorObject& target);

    std::vector<LinePlayData> listPlay;
    // Copied from the cast, because the lightning outlives it.
    engine::Ref<VRN_SkillBase> cast_;
    ActorRef caster_;
    int skillID_ = 0;
    VRN_OneDamageInfo info_;
};

// Pulls the enemies around a point together.
class VRN_FocusAttackCell : public SkillCell<VRN_OneDamageInfo> {
    void StartStep() override;
    void DoFocusAction();
};
