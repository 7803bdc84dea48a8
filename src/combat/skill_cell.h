#pragma once
#include "combat/skill_base.h"
#include "core/log_mgr.h"
#include "script/gamedb/skill_desc.h"

// One step of a cast: a pooled object below the skill's object. It is already active when the cast passes it its
// description with `Init`. The step begins a moment later, when the caster's `m_TargetList` is filled:
//
//     class VRN_ThrowCell : public SkillCell<VRN_OneDamageInfo> {
//         void StartStep() override;      // `desc`, skill and caster are set; never called in a preview
//     };
//
// Whatever a cell has started it must end in `OnDeactivate`.
class VRN_ISkillCell : public engine::Component {
public:
    bool m_bIsAoe = true;  // the skill hits an area
    void SetAoeState(bool bIsAoe) { m_bIsAoe = bIsAoe; }

    virtual void Init(const VRN_ISkillCellData&, VRN_SkillBase*) {}
    virtual void Init(const VRN_ISkillCellData&, VRN_SkillBase*, CActorObject* /*struck*/) {}
    virtual void OnEvent(SkilCellActionType) {}
    // Marks the area that the step will hit, while the player aims. Returns the mark; null when it has none.
    virtual engine::SceneObject* ShowSkillScope() { return nullptr; }
    virtual void Preload(const VRN_ISkillCellData&, VRN_SkillBase*) {}
    // Called when the cast has come to its end, but not when it is broken off. True: the cell goes on without the
    // cast, and returns itself to its pool.
    virtual bool GoOnAlone() { return false; }

    void OnActivate() override;
    void Begin();

protected:
    virtual void StartStep() {}

    VRN_SkillBase* Skill() const { return m_skillBase.Get(); }  // null once the cast is over
    CActorObject* Caster() const { return Skill() ? Skill()->m_actor.Get() : nullptr; }
    bool IsPreview() const { return !Skill() || Skill()->m_onlyShowSkillScope; }
    float Speed() const { return Skill()->m_speed; }
    // Seconds until the caster's clip reaches `moment`; 0 when it has passed it.
    float TimeUntil(float moment) const { return std::max(0.0f, moment - Skill()->GetCurActionTime()); }

    engine::Ref<VRN_SkillBase> m_skillBase;
};

template <class Desc>
class SkillCell : public VRN_ISkillCell {
public:
    using VRN_ISkillCell::Init;
    void Init(const VRN_ISkillCellData& cellData, VRN_SkillBase* skillBase) override {
        if (Take(cellData, skillBase)) OnInit();
    }
    void Preload(const VRN_ISkillCellData& cellData, VRN_SkillBase* skillBase) override {
        if (Take(cellData, skillBase)) OnPreload();
    }

protected:
    virtual void OnInit() {}
    virtual void OnPreload() {}
    Desc desc;

private:
    bool Take(const VRN_ISkillCellData& cellData, VRN_SkillBase* skillBase) {
        const auto* own = dynamic_cast<const Desc*>(&cellData);
        m_skillBase = own ? skillBase : nullptr;
        if (own)
            desc = *own;
        else
            LogMgr::LogError("skill {0}: the cell {1} got the description of another kind of cell",
                             skillBase ? skillBase->m_skillID : 0, object()->name);
        return own;
    }
};

// Shows a hit on this client. The damage itself comes from the server, or in the arena from `ArenaMgr`.
void StrikeByClient(int skillID, CActorObject* attacker, CActorObject* target,
                    const VRN_OneDamageInfo* info = nullptr);
std::vector<ActorRef> LivingMonsters();  // a copy of the list, without dead bodies
// Returns `to`, or the last point before a wall in between.
engine::Vec3 PointBeforeWall(engine::Vec3 from, engine::Vec3 to);
// Returns the point `distance` ahead, at the height of `from`. When a wall is in the way, it returns a nearer
// point on the ground.
engine::Vec3 PointAhead(const engine::Node& from, float distance);
// Returns how much higher the ground is at the second point; 0 when one of them has none.
float GroundRise(engine::Vec3 from, engine::Vec3 to);
