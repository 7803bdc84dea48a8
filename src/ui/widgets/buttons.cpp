/*
 * Gives buttons and labels small extra behaviours. A press runs the action at once, and OnTick
 * repeats it while isDown holds; both go through Act, which restarts the delay. The other
 * components look up a button or a text on their own object when they start, and do nothing if
 * there is none.
 */
#include "ui/widgets/buttons.h"

#include "core/core_entry.h"
#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"
#include "engine/services/string_table.h"
#include "sound/sound_mgr.h"
#include "ui/panels/guide_element.h"
#include "ui/panels/panel_mgr.h"

using engine::PointerPhase;

// ---- OnButtonPressed

bool OnButtonPressed::Takes(PointerPhase phase) const {
    return phase == PointerPhase::Down || phase == PointerPhase::Up || phase == PointerPhase::Exit;
}

void OnButtonPressed::OnPointer(PointerPhase phase, const engine::PointerEvent& event) {
    if (phase != PointerPhase::Down) {
        // An Exit after an Up finds the id already gone, which does no harm. The hold ends with
        // the last finger.
        fingers_.erase(event.pointer);
        if (fingers_.empty()) isDown = false;
        return;
    }
    fingers_.insert(event.pointer);
    isDown = true;
    Act();
    if (mgw) mgw->OnButtonClick();
}

void OnButtonPressed::OnTick() {
    if (isDown && engine::Clock::Now() - lastIsDownTime > delay) Act();
}

void OnButtonPressed::Act() {
    // Set before the action runs, so its duration doesn't add to the delay: pressed at 5.0 with a
    // delay of 0.2, it repeats on the first tick after 5.2.
    lastIsDownTime = engine::Clock::Now();
    if (action.Alive()) action();
}

// ---- ButtonRule

void ButtonRule::OnBegin() {
    if (auto* button = Get<engine::Button>()) button->onClick.Add({this, &ButtonRule::OnRuleClick});
}

void ButtonRule::OnRuleClick() {
    if (PanelBase* rules = MainPanelMgr::Instance()->ShowDialog("UIRule", true, 0)) rules->ShowInfo(m_RuleId);
}

// ---- VRN_UIClickSound

void VRN_UIClickSound::OnWake() {
    if (auto* button = Get<engine::Button>()) button->onClick.Add({this, &VRN_UIClickSound::Play});
}

void VRN_UIClickSound::Play() { SoundMgr::PlayOneShot(soundID); }

// ---- UILocalize

void UILocalize::OnWake() {
    if (auto* text = Get<engine::Text>()) text->text = engine::InterfaceText(ID);
}
