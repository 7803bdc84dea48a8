#include "ui/panels/guide_element.h"

#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/rect_node.h"
#include "engine/services/text.h"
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

// A guide reads the position once, while the panel still pops up or slides in. So its animations take their last
// pose for the measurement.
engine::Vec3 GuideElement::GetPosition() {
    if (!Panel()) return engine::Vec3(0);
    auto animations = Panel()->object()->AllBelow<UIAnimationPopup>();
    std::erase_if(animations, [](const auto& animation) { return !animation->IsPlaying(); });
    for (const auto& animation : animations) animation->Evaluate(animation->mDuration);
    const engine::Vec3 place = Panel()->node()->ToLocal(node()->position());
    for (const auto& animation : animations) animation->Evaluate(animation->mElapsedTime);
    return place;
}
