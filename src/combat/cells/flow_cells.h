#pragma once
#include "combat/skill_cell.h"
#include "core/event_mgr.h"

// Cells that control a cast: they play further clips, break it off, or cast further skills.

// Plays a further clip of the caster with sounds and an effect, and marks the ground where it will hit.
class VRN_ActionCell : public SkillCell<VRN_ActionCellDesc> {
public:
    void OnEvent(SkilCellActionType eventType) override;
    void OnDeactivate() override;
    void DoAction();

private:
    void StartStep() override;
    void OnPreload() override;
    void ShowWarning();
    void ShowEffect();

    engine::Ref<engine::SceneObject> m_WarningefxObj;
    engine::Ref<VRN_EffectAttachPool> m_actionEfx;
};

// Breaks off the prepare stage when the caster has taken enough damage. A bar may show how much is still missing.
class VRN_BreakPrepareCell : public SkillCell<VRN_BreakPrepareDesc> {
public:
    void OnDeactivate() override { HideBar(); }

private:
    void StartStep() override;
    void OnDamage(EventArg event);
    void UpdateShowTime();
    bool HasBar() const;
    void ShowBar() const;
    void ShowTime() const;
    void ShowMissing() const;
    void HideBar();

    Listeners events_;
    std::int64_t m_hadDamageValue = 0;
    int seconds_ = 0;  // since the preparation began
    // The running preparations with a bar, the oldest first. The interface shows only the bar of the last.
    static inline std::vector<engine::Ref<VRN_BreakPrepareCell>> bars_;
};

// Casts further skills of the same caster while this cast goes on.
class VRN_CompositedSkillCell : public SkillCell<VRN_CompositedSkillCellDesc> {
public:
    bool Lists(int skillId) const;  // true when this skill is still to be cast
    void OnTick() override;

private:
    void OnPreload() override;
    void CastSub(int skillId);
    float timer = 0;
};
