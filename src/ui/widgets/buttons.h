#pragma once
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
    double lastIsDownTime = 0;  // of the latest action
    engine::Delegate<void()> action;
    engine::Ref<GuideElement> mgw;  // hears of the press

    void OnTick() override;
    bool Takes(engine::PointerPhase phase) const override;
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;

    static void Describe(engine::Class<OnButtonPressed>& c);

private:
    void Act();
};

// Opens the rules of a feature.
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

// Fills its text from the interface's own texts.
class UILocalize : public engine::Component {
public:
    std::string ID;  // the text's key

    void OnWake() override;

    static void Describe(engine::Class<UILocalize>& c);
};
