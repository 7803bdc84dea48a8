#pragma once
#include "combat/skill_base.h"
#include "core/log_mgr.h"
#include "script/gamedb/skill_desc.h"

// One step of a cast: a pooled object below the skill's. It is handed out active, then gets its description, and
// begins a moment later, when the caster's `m_TargetList` tells whom the cast hits:
//
//     class VRN_ThrowCell : public SkillCell<VRN_OneDamageInfo> {
//         void StartStep() override;      // with `desc`, a skill and its caster; not in a preview
//     };
//
// What it started ends when it is switched off: its delayed calls do so by themselves.
class VRN_ISkillCell : public engine::Component {
public:
    bool m_bIsAoe = true;  // the skill hits an area
    void SetAoeState(bool bIsAoe) { m_bIsAoe = bIsAoe; }

    virtual void Init(const VRN_ISkillCellData&, VRN_SkillBase*) {}
    virtual void Init(const VRN_ISkillCellData&, VRN_SkillBase*, CActorObject* /*struck*/) {}
    virtual void OnEvent(SkilCellActionType) {}
    virtual void ShowSkillScope() {}
    virtual void Preload(const VRN_ISkillCellData&, VRN_SkillBase*) {}

    void OnActivate() override;
    void OnDeactivate() override { CancelCalls(); }
    void Begin();

protected:
    virtual void StartStep() {}

    VRN_SkillBase* Skill() const { return m_skillBase.Get(); }  // none once the cast is over
    CActorObject* Caster() const { return Skill() ? Skill()->m_actor.Get() : nullptr; }
    bool IsPreview() const { return !Skill() || Skill()->m_onlyShowSkillScope; }
    float Speed() const { return Skill()->m_speed; }
    // Seconds until the caster's action has come so far; 0 when it has.
    float TimeUntil(float moment) const { return std::max(0.0f, moment - Skill()->GetCurActionTime()); }

    CastRef m_skillBase;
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
            LogMgr::LogError("skill {0}: the cell {1} was given the description of another one",
                             skillBase ? skillBase->m_skillID : 0, object()->name);
        return own;
    }
};

// A hit that this client shows. The damage comes from the server by itself.
void StrikeByClient(int skillID, CActorObject* attacker, CActorObject* target,
                    const VRN_OneDamageInfo* info = nullptr);
// A point so far ahead, on the ground and before the walls.
engine::Vec3 PointAhead(const engine::Node& from, float distance);
