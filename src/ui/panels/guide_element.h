#pragma once
#include <string>

#include "core/panel_widget.h"

class PanelBase;

// Marks a part of a panel that guides (tutorials) can point at. Fires an event when the part is clicked, shown or
// hidden.
class GuideElement : public PanelWidget {
public:
    std::string Name;  // empty: the name of its object is used

    PanelBase* Panel();
    void OnButtonClick();
    engine::Vec3 GetPosition();  // in the panel's local space, when its animations have ended

    void OnWake() override;
    void OnShown() override { Call<&GuideElement::OnEnableEvent>(0); }
    void OnHidden() override { Call<&GuideElement::OnDisableEvent>(0); }
    void OnEnableEvent() { TellPresence(1); }
    void OnDisableEvent() { TellPresence(0); }

    static void Describe(engine::Class<GuideElement>& c);

private:
    std::string FullName();  // panel and element: "Bag,Sort"
    void TellPresence(int here);
    engine::Ref<PanelBase> m_Panel;
};
