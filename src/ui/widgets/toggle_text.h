#pragma once
#include <string>

#include "core/panel_widget.h"
#include "engine/interface/widgets.h"

class SpriteAnimation;
class UIGradient;

// Styles the label, mark and background of a toggle by its state, and calls `action` on wake and when the state
// changes.
class ToggleText : public PanelWidget {
public:
    engine::Ref<engine::SceneObject> MarkObj;  // shown while the toggle is on
    engine::Color SelectOutLin{0, 0, 0, 0}, SelectColor{0, 0, 0, 0};
    engine::Color SelectTopColor{0, 0, 0, 0}, SelectBottomColor{0, 0, 0, 0};
    int SelectFontSize = 20;
    engine::Color DefaultOutLin{0, 0, 0, 0}, DefaultColor{0, 0, 0, 0};
    engine::Color DefaultTopColor{0, 0, 0, 0}, DefaultBottomColor{0, 0, 0, 0};
    int DefaultFontSize = 18;
    engine::Ref<engine::Graphic> mCheckEffect;  // shown while the toggle is on

    int Index = 0;
    engine::Delegate<void(int index, bool on)> action;
    int soundID = 900003;      // played when the toggle is switched on
    bool bClickSound = false;  // see `MuteForNow`

    // Parts of the toggle, found on first use.
    engine::Ref<engine::Text> mText;
    engine::Ref<engine::Outline> mTextOutLine;
    engine::Ref<UIGradient> mGradient;
    engine::Ref<engine::Toggle> mToggle;
    engine::Ref<SpriteAnimation> mEffectAni;

    void SetText(const std::string& txt);
    void OnToggleClick(bool b);
    void DelayClickSound() { bClickSound = true; }
    void MuteForNow();  // the state that a script sets next, when a panel opens or a list scrolls, makes no sound

    void OnWake() override;
    void OnShown() override { MuteForNow(); }

    static void Describe(engine::Class<ToggleText>& c);

private:
    void GetText();
    void ShowEffect(bool on);
    void StyleLabel(bool on);
};
