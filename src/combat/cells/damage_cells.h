#pragma once
#include "combat/skill_cell.h"
#include "core/event_mgr.h"

// Cells that hit. What they do is show: the server tells the damage.

// Hits the cast's targets at a moment of the caster's clip, and again as often as its description says.
class VRN_DamageCell : public SkillCell<VRN_OneDamageInfo> {
public:
    void OnDeactivate() override;
    void ShowSkillScope() override;
    virtual void CalculateDamage();

protected:
    void OnPreload() override;
    void Repeat();  // schedules the next hit when one is due
    LuaTable SkillRow() const;

private:
    void StartStep() override;
    bool HitAll(const LuaTable& row);  // did it strike anybody?
    bool HitSelected(const LuaTable& row);
    void ShowRemain();
    void ShakeCamera(bool hasHit);

    int m_repeateKeep = 0;
};

// Strikes whom the caster runs into, each enemy once.
class VRN_CollideDamageCell : public SkillCell<VRN_CollideDamageDesc> {
public:
    void OnDeactivate() override;

private:
    void StartStep() override;
    void OnCollide(EventArg event);
    void EndCarryOff();
    Listeners events_;
    std::vector<ActorRef> struck_;  // by all uses of this object
};

// Walks a chain of rectangles, each turned against the last.
class VRN_CurveDamageCell : public SkillCell<VRN_CurveDamageCellDesc> {
    void StartStep() override;
    void CalculateDamage();
    std::size_t m_curIndex = 0;
};

// Lightning that leaps from monster to monster.
class VRN_LightningChainCell : public VRN_DamageCell {
public:
    void CalculateDamage() override;

private:
    void OnPreload() override;
};

// Draws the links of such a lightning one after the other, and strikes whom they reach.
class VRN_EffectLightningChain : public engine::Component, public PooledPart {
public:
    void Init(VRN_SkillBase& skill, const VRN_OneDamageInfo& info, const std::vector<ActorRef>& chain);
    void DetachObject();  // gives the links back
    void OnLateTick() override;
    void OnGivenBack() override { DetachObject(); }

private:
    struct LinePlayData {
        ActorRef frist, last;
        engine::Ref<engine::SceneObject> line;
        double startTime, endTime;
    };
    void Place(const LinePlayData& link);
    void Strike(CActorObject& target);

    std::vector<LinePlayData> listPlay;
    // The lightning outlives its cast.
    CastRef cast_;
    ActorRef caster_;
    int skillID_ = 0;
    VRN_OneDamageInfo info_;
};

// Pulls the enemies around a point together.
class VRN_FocusAttackCell : public SkillCell<VRN_OneDamageInfo> {
    void StartStep() override;
    void DoFocusAction();
};
