#include "combat/cells/state_cells.h"

#include "actor/actor_object.h"

void VRN_ImmuneCell::OnInit() {
    if (!IsPreview()) Call<&VRN_ImmuneCell::StartImmune>(desc.startTime);
}
void VRN_ImmuneCell::StartImmune() {
    if (Caster()) Caster()->RecoverHealth(desc.keepTime);
}

void VRN_StealthCell::StartStep() {
    // The display limit, for example, hides the caster anyway. But another cast that hides it may end earlier.
    if (!Caster()->mVisiable && !Caster()->IsHiddenBy(HiddenBy::Cast)) return;
    if (desc.startTime > 0)
        Call<&VRN_StealthCell::EnterStealth>(desc.startTime);
    else
        EnterStealth();
}

void VRN_StealthCell::EnterStealth() {
    CActorObject* caster = Caster();
    if (!caster) return;
    hides_ = true;
    caster->SetHidden(HiddenBy::Cast, true);
    if (desc.durationTime > 0)
        Call<&VRN_StealthCell::ExitStealth>(desc.durationTime);
    else
        ExitStealth();
}

void VRN_StealthCell::ExitStealth() {
    CActorObject* caster = Caster();
    if (!std::exchange(hides_, false) || !caster) return;
    const bool isStillHidden = engine::FindComponent([caster](engine::Component& component) {
        const auto* other = dynamic_cast<VRN_StealthCell*>(&component);
        return other && other->hides_ && other->Caster() == caster;
    });
    caster->SetHidden(HiddenBy::Cast, isStillHidden);
}
