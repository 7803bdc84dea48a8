#pragma once
#include "combat/skill_cell.h"

// Cells that change what the caster is for a while.

// No damage.
class VRN_ImmuneCell : public SkillCell<VRN_ImmuneCellDesc> {
    void OnInit() override;
    void StartImmune();
};

// No model.
class VRN_StealthCell : public SkillCell<VRN_StealthCellDesc> {
public:
    void OnDeactivate() override;

private:
    void StartStep() override;
    void EnterStealth();
    void ExitStealth();
    bool hides_ = false;
};

// Buffs come from the server only: the cell has nothing to give.
class VRN_BuffFactoryCell : public SkillCell<VRN_BuffFactoryCellDesc> {};
