#include "ui/panels/guide_element.h"

#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/rect_node.h"
#include "engine/services/text.h"
#include "ui/animation/transform_animation.h"
#include "ui/animation/ui_animation.h"
#include "ui/panels/panel_base.h"

void GuideElement::OnWake() {
    if (Name.empty()) Name = object()->name;
}

PanelBase* GuideElement::Panel() {
    if (!m_Panel && node()->AsRect()) m_Panel = object()->GetAbove<PanelBase>(true);
    return m_Panel.Get();
}

std::string GuideElement::FullName() { return engine::Format("{0},{1}", Panel()->PanelName(), Name); }

void GuideElement::OnButtonClick() {
    if (Panel()) Fire(GE_UI_GUIDE_CLICK, FullName());
}

void GuideElement::TellPresence(int here) {
    if (here) m_Panel = nullptr;  // an entry of a list may have been in another panel before
    if (!Panel()) return;
    Fire(GE_UI_GUIDE_ENABLE_CHANGE,
         [&](EventParameter& p) { p.stringParameter = FullName(), p.intParameter = here; });
}

// A guide reads the position once, while the panel or a part of it still pops up or slides in. So the animations
// take their last pose for the measurement.
engine::Vec3 GuideElement::GetPosition() {
    if (!Panel()) return engine::Vec3(0);
    const auto popups = Panel()->object()->AllBelow<UIAnimationPopup>();
    const auto movements = Panel()->object()->AllBelow<TransformAnimation>();
    const auto pose = [&](bool last) {
        for (const auto& popup : popups)
            if (popup->IsPlaying()) popup->Evaluate(last ? popup->mDuration : popup->mElapsedTime);
        for (const auto& movement : movements)
            if (movement->IsPlaying()) movement->Evaluate(last ? movement->Duration() : movement->Time());
    };
    pose(true);
    const engine::Vec3 place = Panel()->node()->ToLocal(node()->position());
    pose(false);
    return place;
}
