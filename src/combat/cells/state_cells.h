#pragma once
#include "combat/skill_cell.h"

// Cells that change the caster's state for a while.

// Makes the caster immune to damage.
class VRN_ImmuneCell : public SkillCell<VRN_ImmuneCellDesc> {
    void OnInit() override;
    void StartImmune();
};

// Hides the caster.
class VRN_StealthCell : public SkillCell<VRN_StealthCellDesc> {
public:
    void OnDeactivate() override { ExitStealth(); }

private:
    void StartStep() override;
    void EnterStealth();
    void ExitStealth();
    bool hides_ = false;
};

// Does nothing, because buffs come from the server only. Templates name this class.
class VRN_BuffFactoryCell : public SkillCell<VRN_BuffFactoryCellDesc> {};
