#pragma once
#include <set>
#include <string>

#include "engine/interface/pointer_events.h"
#include "engine/objects/object.h"

class GuideElement;

// Small components that panels put on their buttons and labels.

// Repeats its action while the element is held.
class OnButtonPressed : public engine::Component, public engine::PointerTarget {
public:
    float delay = 0.2f;  // seconds between two actions
    bool isDown = false;
    double lastIsDownTime = 0;  // time of the latest action
    engine::Delegate<void()> action;
    engine::Ref<GuideElement> mgw;  // reports the press to guides as a click

    void OnTick() override;
    bool Takes(engine::PointerPhase phase) const override;
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;

    static void Describe(engine::Class<OnButtonPressed>& c);

private:
    void Act();
    std::set<int> fingers_;  // ids of those that hold the element
};

// On a button: opens the dialog with the rules of a feature.
class ButtonRule : public engine::Component {
public:
    int m_RuleId = 0;

    void OnBegin() override;
    void OnRuleClick();

    static void Describe(engine::Class<ButtonRule>& c);
};

class VRN_UIClickSound : public engine::Component {
public:
    int soundID = 900000;

    void OnWake() override;
    void Play();

    static void Describe(engine::Class<VRN_UIClickSound>& c);
};

// On a label: sets its text from the interface's string table.
class UILocalize : public engine::Component {
public:
    std::string ID;  // key in the string table

    void OnWake() override;

    static void Describe(engine::Class<UILocalize>& c);
};
