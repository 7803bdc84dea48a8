#pragma once
#include <string>

#include "engine/objects/object.h"

class PanelBase;

// Marks a part of a panel that guides may point at. They hear when it is clicked, and when it comes and goes.
class GuideElement : public engine::Component {
public:
    std::string Name;  // empty: its object's

    PanelBase* Panel();
    void OnButtonClick();
    engine::Vec3 GetPosition();  // in the panel's space

    void OnWake() override;
    void OnActivate() override { Call<&GuideElement::OnEnableEvent>(0); }
    void OnDeactivate() override { Call<&GuideElement::OnDisableEvent>(0); }
    void OnEnableEvent() { TellPresence(1); }
    void OnDisableEvent() { TellPresence(0); }

    static void Describe(engine::Class<GuideElement>& c);

private:
    std::string FullName();  // "Bag,Sort"
    void TellPresence(int here);
    engine::Ref<PanelBase> m_Panel;
};
