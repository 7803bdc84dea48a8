#pragma once
#include <string>

#include "engine/interface/widgets.h"
#include "engine/objects/object.h"

class SpriteAnimation;
class UIGradient;

// Gives a toggle's label, mark and background the looks of its state, and tells of its changes.
class ToggleText : public engine::Component {
public:
    engine::Ref<engine::SceneObject> MarkObj;  // shown while on
    engine::Color SelectOutLin{0, 0, 0, 0}, SelectColor{0, 0, 0, 0};
    engine::Color SelectTopColor{0, 0, 0, 0}, SelectBottomColor{0, 0, 0, 0};
    int SelectFontSize = 20;
    engine::Color DefaultOutLin{0, 0, 0, 0}, DefaultColor{0, 0, 0, 0};
    engine::Color DefaultTopColor{0, 0, 0, 0}, DefaultBottomColor{0, 0, 0, 0};
    int DefaultFontSize = 18;
    engine::Ref<engine::Graphic> mCheckEffect;  // shown while on

    int Index = 0;
    engine::Delegate<void(int index, bool on)> action;
    int soundID = 900003;      // of switching it on
    bool bClickSound = false;  // not at once: the states that a panel opens with make no sound

    // What it works on, found at first use.
    engine::Ref<engine::Text> mText;
    engine::Ref<engine::Outline> mTextOutLine;
    engine::Ref<UIGradient> mGradient;
    engine::Ref<engine::Toggle> mToggle;
    engine::Ref<SpriteAnimation> mEffectAni;

    void SetText(const std::string& txt);
    void OnToggleClick(bool b);
    void DelayClickSound() { bClickSound = true; }

    void OnWake() override;
    void OnActivate() override;

    static void Describe(engine::Class<ToggleText>& c);

private:
    void GetText();
    void ShowEffect(bool on);
    void StyleLabel(bool on);
};
